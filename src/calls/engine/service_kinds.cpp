/*
 * Runs the services of a call as small state machines kept in tables. run_service creates a
 * service, copies in its target and asks for the holds its kind needs; with nobody left to wait
 * for it takes the kind's step at once. Otherwise react feeds it later events, and the row for the
 * last held call takes the step. stHoldingList carries the wait between the two: asking whether an
 * event concerns a held call also strikes that call off. A step or a destroy can end the service,
 * so the functions copy ids and targets out of it beforehand.
 */
#include "calls/engine/service_kinds.h"

#include "calls/basic/answer_call.h"
#include "calls/basic/call_lookup.h"
#include "calls/basic/hold_call.h"
#include "calls/basic/start_call.h"
#include "calls/basic/transfer_call.h"
#include "calls/local_conference/local_conference.h"
#include "calls/reactions/request_results.h"
#include "calls/services/code_series.h"
#include "calls/services/ending.h"
#include "common/log.h"
#include "linkage/linkage.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t failed = 1;
constexpr uint32_t still_held = 491;  // a failure that doesn't end the held call

void end_service(CALL_S_CALL_SERVICE& service, uint32_t) { CallServiceDestroyService(&service); }

// The target and the function to tell are copied out first, because the service is gone before
// anybody is told. Whoever is told therefore no longer meets this service. Kinds without a give_up
// function just end silently.
void give_up(CALL_S_CALL_SERVICE& service, uint32_t result) {
    const ServiceTarget target = service;
    const auto tell = service_kinds[service.enServiceType].give_up;
    CallServiceDestroyService(&service);
    if (tell) tell(target, result);
}

void hold_failed(CALL_S_CALL_SERVICE& service, uint32_t) { give_up(service, failed); }

// The service may end while its step runs: the step itself causes events.
uint32_t take_step(CALL_S_CALL_SERVICE& service) {
    // The id outlives the service, the reference may not: after the step the service is looked up
    // again instead of being used.
    const uint32_t service_id = service.ulServiceID;
    const ServiceKind& kind = service_kinds[service.enServiceType];
    const ServiceTarget target = service;
    const uint32_t result = kind.step ? kind.step(target) : 0;
    // Kinds that end with their step don't wait for its outcome. A plain hold has no step at all,
    // so with nobody to wait for it counts as done and ends here.
    if (result == 0 && kind.ends_with_step) CallServiceDestroyService(find_service(service_id));
    return result;
}

// Takes the step that run_service had to put off. By now the caller of run_service has long had
// its 0, so a failure can only be reported through give_up, and only if the step hasn't already
// ended the service.
void all_others_held(CALL_S_CALL_SERVICE& service, uint32_t) {
    const uint32_t service_id = service.ulServiceID, type = service.enServiceType;
    const uint32_t result = take_step(service);
    if (result == 0) return;
    LOG_ERROR("service %u failed after the holds, error 0x%x", type, result);
    if (CALL_S_CALL_SERVICE* left = find_service(service_id)) give_up(*left, result);
}

// A party that has already gone is marked with no_id, see replaced_call_ended; nothing is hung up
// for it.
void hang_up(uint32_t call_id) {
    if (call_id != no_id) CallServiceInternalHangupCall(call_id);
}

// ---- Who waits meanwhile

uint32_t hold_others(CALL_S_CALL_SERVICE& service) {
    // The main call is left out, as it is the one the service is for. The list receives the calls
    // whose hold is still awaited.
    return CallBasicHoldAllActiveCallExclude(service.ulMainCallID, &service.stHoldingList);
}

uint32_t hold_main_call(CALL_S_CALL_SERVICE& service) {
    return for_call<CallBasicHoldSpecialLiveCall>(service.ulMainCallID, &service.stHoldingList, CALL_E_HOLD_HOLD);
}

// Both holds share one list, so the transfer goes out only when neither call is awaited any more.
// If the first hold fails, the second call isn't touched.
uint32_t hold_both_calls(CALL_S_CALL_SERVICE& service) {
    if (const uint32_t result = hold_main_call(service)) return result;
    return for_call<CallBasicHoldSpecialLiveCall>(service.ulSecondCallID, &service.stHoldingList, CALL_E_HOLD_HOLD);
}

// Unlike the transfers, this passes on the kind of hold that the client chose.
uint32_t hold_as_asked(CALL_S_CALL_SERVICE& service) {
    return for_call<CallBasicHoldSpecialLiveCall>(service.ulMainCallID, &service.stHoldingList, service.hold_type);
}

// The names serve only the log line in run_service. Three of these hold the same calls and differ
// in nothing but that name.
constexpr FirstHold all_others{"All", hold_others}, all_but_replaced{"Other", hold_others},
    all_but_extended{"Special", hold_others}, transferred{"Special", hold_main_call},
    both_transferred{"Special", hold_both_calls}, itself{"Special", hold_as_asked};

// ---- A new call, or an answered one

uint32_t place_call(const ServiceTarget& target) { return for_call<CallBasicStartCall>(target.ulMainCallID); }
uint32_t answer_call(const ServiceTarget& target) { return for_call<CallBasicAcceptCall>(target.ulMainCallID); }
// Used when a hold has failed: the new call was never placed and would otherwise be left over.
void drop_main_call(const ServiceTarget& target, uint32_t) { hang_up(target.ulMainCallID); }

// The conference state is set whether or not the step succeeded, and it needs nothing from the
// service, which may be gone by then. If the last awaited call ends instead of being held, the row
// above goes straight to all_others_held and the state isn't set.
void all_held_for_new_call(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    all_others_held(service, call_id);
    CallBasicSetLocalConfState(CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
}

// The rows for the main call matter only while holds are pending or the step is running, since
// this kind ends with its step.
const ServiceRow new_call_rows[] = {
    {CALL_E_EVT_CALL_OUTGOING, Party::main_call, end_service},
    {CALL_E_EVT_CALL_CONNECTED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_held_for_new_call},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

// When a hold fails, the incoming call keeps ringing.
const ServiceRow answered_call_rows[] = {
    {CALL_E_EVT_CALL_CONNECTED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

// ---- Hold and unhold

const ServiceRow held_call_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, end_service},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, end_service},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, end_service},
};

// The service stays after this step, until the call reports that the unhold succeeded or failed.
uint32_t resume_call(const ServiceTarget& target) {
    return for_call<CallBasicUnholdCall>(target.ulMainCallID, target.hold_type);
}

// Whatever was asked: after others had to be held, the call comes back plainly.
void resume_plainly(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    // Must be written before the step is taken: take_step copies the target from the service, and
    // resume_call reads the hold type from that copy.
    service.hold_type = CALL_E_HOLD_UNHOLD;
    all_others_held(service, call_id);
}

// Another call, or this side, was the obstacle: the call stays held and can be resumed later.
void tell_unhold_failed(const ServiceTarget& target, uint32_t) {
    // The result that came in is dropped; whatever stopped the service, the client sees 491.
    CallServiceOnUnholdCallResult(target.ulMainCallID, still_held);
}

// The main call's end is asked about first, so it ends the service even while other calls are
// still being held.
const ServiceRow unheld_call_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, resume_plainly},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, resume_plainly},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::main_call, end_service},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::main_call, end_service},
};

// ---- Transfers

uint32_t send_blind_transfer(const ServiceTarget& target) {
    const uint32_t result = for_call<CallBasicBldTransferCall>(target.ulMainCallID, target.acServiceNumber.c_str());
    // Hides, within this function, the FirstHold of the same name.
    constexpr uint32_t transferred = 9;
    // Told only once the request has gone out; a refused request is reported through the result
    // alone.
    if (result == 0)
        CallLinkageJointStateNotify(target.ulMainCallID, transferred, target.acServiceNumber.c_str(), nullptr);
    return result;
}

// The call is looked up anew after the client has been told, since it may no longer exist. It
// stops counting as parked, because the transfer that would have parked it didn't happen.
void tell_blind_transfer_failed(const ServiceTarget& target, uint32_t result) {
    CallServiceOnBldTransferCallResult(target.ulMainCallID, result);
    if (CALL_S_BASIC_CALL* call = find_call(target.ulMainCallID)) call->parked = false;
}

// The far end has hung up and never said that it reached anybody.
void transferred_call_ended(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    // An empty list means that the hold is over and the transfer was sent, so a hang-up by the far
    // end counts as failure. The main call's end doesn't strike it off the list, so if it ends
    // while its own hold is pending, the list isn't empty and the service ends without a word.
    if (service.stHoldingList.empty() && call && call->end.by_peer) return give_up(service, failed);
    CallServiceDestroyService(&service);
}

// The service goes first, so that the end of the call, caused here, finds no transfer left to
// judge.
void blind_transfer_done(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    CallServiceDestroyService(&service);
    hang_up(call_id);
}

// No row asks for a last held call that ends: only the main call is held here, and its end belongs
// to the first row.
const ServiceRow blind_transfer_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, transferred_call_ended},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, Party::main_call, blind_transfer_done},
    {CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, Party::main_call, end_service},
};

uint32_t send_attended_transfer(const ServiceTarget& target) {
    return for_call<CallBasicAtdTransferCall>(target.ulMainCallID, target.ulSecondCallID);
}

void tell_attended_transfer_failed(const ServiceTarget& target, uint32_t result) {
    CallServiceOnAtdTransferCallResult(target.ulMainCallID, result);
}

void transfer_target_ended(CALL_S_CALL_SERVICE& service, uint32_t) {
    // Once the transfer has been sent, its result tells the rest.
    if (!service.stHoldingList.empty()) give_up(service, failed);
}

// With main call 3 and second call 4, a success reported for 4 hangs up 4 alone, while one
// reported for 3 hangs up 4 and then 3. The ids come from the copy, as the service is destroyed
// before either hang-up.
void end_transferred_calls(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const ServiceTarget target = service;
    CallServiceDestroyService(&service);
    hang_up(target.ulSecondCallID);
    if (call_id == target.ulMainCallID) hang_up(target.ulMainCallID);
}

// The two calls of the transfer are also the two being held, so their ends are handled by role and
// never as a last held call.
const ServiceRow attended_transfer_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, transferred_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::second_call, transfer_target_ended},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, Party::main_call, end_transferred_calls},
    {CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, Party::second_call, end_transferred_calls},
    {CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, Party::main_call, end_transferred_calls},
};

uint32_t extend_to_mobile(const ServiceTarget& target) {
    return for_call<CallBasicMobileExtendCall>(target.ulMainCallID, target.acServiceNumber.c_str());
}

void tell_mobile_extend_failed(const ServiceTarget& target, uint32_t result) {
    CallServiceOnMobileExtendlResult(target.ulMainCallID, result);
}

// The main call isn't held, so the list contains other calls only, and the end of the last of them
// lets the step go ahead just as its hold does.
const ServiceRow mobile_extend_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_service},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, Party::main_call, end_service},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED, Party::main_call, end_service},
};

// ---- One call takes the place of another

uint32_t place_replacing_call(const ServiceTarget& target) {
    // In a replacement the second call is the new one and the main call the one that gives way.
    // hold_others spares the main call, so the old conversation goes on until the new call is
    // connected.
    return for_call<CallBasicStartCall>(target.ulSecondCallID);
}
uint32_t answer_replacing_call(const ServiceTarget& target) {
    return for_call<CallBasicAcceptCall>(target.ulSecondCallID);
}
void drop_replacing_call(const ServiceTarget& target, uint32_t) { hang_up(target.ulSecondCallID); }

// The old call may end by itself before the new one is connected. The service goes on without it,
// and the cleared id keeps replaced from hanging up a call that is gone.
void replaced_call_ended(CALL_S_CALL_SERVICE& service, uint32_t) { service.ulMainCallID = no_id; }

void replacing_call_ended(CALL_S_CALL_SERVICE& service, uint32_t) {
    service.ulSecondCallID = no_id;
    CallServiceDestroyService(&service);
}

void replaced(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const ServiceTarget target = service;
    // The old member leaves the local conference before it is hung up, and the new call joins only
    // after the service is destroyed. The copy is needed because the last two steps still read the
    // target.
    if (target.replaces_conferee) CallBasicDropLocalConfree(target.ulMainCallID);
    hang_up(target.ulMainCallID);
    CallServiceDestroyService(&service);
    if (!target.replaces_conferee) return;
    if (const uint32_t result = CallServiceJoinLocalConf(call_id))
        LOG_ERROR("join local conf error callid(0x%x) Error=0x%x", call_id, result);
}

const ServiceRow replacing_call_rows[] = {
    {CALL_E_EVT_CALL_CONNECTED, Party::second_call, replaced},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, replaced_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::second_call, replacing_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

// ---- Conferences

const ServiceRow join_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::changing, conference_steps::member_left},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, conference_steps::join_done},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, conference_steps::joined_back},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, conference_steps::join_failed},
    {CALL_E_EVT_CALL_MODIFY_SUCCESS, Party::changing, conference_steps::renegotiated},
    {CALL_E_EVT_CALL_MODIFY_FAILED, Party::changing, conference_steps::renegotiation_failed},
};

const ServiceRow hold_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, conference_steps::all_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, conference_steps::all_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, conference_steps::hold_failed},
};

// Here the list names calls still to be resumed. Each successful unhold is passed on, whether or
// not others are awaited, but a call that ends matters only if it was the last.
const ServiceRow resume_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, conference_steps::all_resumed},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, conference_steps::resumed},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, conference_steps::resume_failed},
};

// This kind has neither holds nor a step: the service only marks that a request is under way, and
// any of the three results ends it.
const ServiceRow server_conference_rows[] = {
    {CALL_E_EVT_SERVERCONF_CREATE_RESULT, Party::main_call, end_service},
    {CALL_E_EVT_SERVERCONF_CONNECT_RESULT, Party::main_call, end_service},
    {CALL_E_EVT_SERVERCONF_END_RESULT, Party::main_call, end_service},
};

// The main call id stands for the conference here, and the second call is the one being moved into
// it. Its end before a result arrives counts as failure.
void transfer_to_conference_ended(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const uint32_t conference = service.ulMainCallID;
    CallServiceDestroyService(&service);
    tell_transferred_to_conference(conference, call_id, failed);
}

// The result is a template argument because a row stores a plain function, which gets no result
// from the event.
template <uint32_t result>
void transferred_to_conference(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const ServiceTarget target = service;
    CallServiceDestroyService(&service);
    for_call<CallBasicSendTranferResult>(call_id, target.other_call, result);
    tell_transferred_to_conference(target.ulMainCallID, call_id, result);
    // The call is looked up again, as it may have ended during the lines above, and its state is
    // set before the hang-up so that this meets a held call.
    if (CALL_S_BASIC_CALL* call = find_call(call_id); call && result == 0) call->enCallState = CALL_E_CALL_STATE_HOLD;
    hang_up(call_id);
}

const ServiceRow transfer_to_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::second_call, transfer_to_conference_ended},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS, Party::second_call, transferred_to_conference<0>},
    {CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED, Party::second_call, transferred_to_conference<failed>},
};

// ---- Calls that dial the code of a feature

// Whatever the answer was, the next code follows when the call is gone.
const ServiceRow code_series_rows[] = {
    {CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, Party::main_call, code_accepted},
    {CALL_E_EVT_CALL_DESTROY, Party::main_call, code_call_gone},
};

// Not a mere question: for held parties it changes the list. With calls 5 and 7 awaited, the hold
// of 5 strikes it off but leaves 7, so last_held is false; the hold of 7 empties the list and is
// true. An id that isn't on the list never matches.
bool concerns(CALL_S_CALL_SERVICE& service, Party party, uint32_t id) {
    switch (party) {
        case Party::main_call:
            return service.ulMainCallID == id;
        case Party::second_call:
            return service.ulSecondCallID == id;
        case Party::held:
            return CallIDListRemove(&service.stHoldingList, id) == 0;
        case Party::last_held:
            return CallIDListRemove(&service.stHoldingList, id) == 0 && service.stHoldingList.empty();
        case Party::changing:
            // Only looks, unlike the held parties: the call stays on the list for the conference
            // step to deal with.
            return CallIDListExist(&service.stModifyList, id);
    }
    return false;
}

}  // namespace

// Indexed by service type, so the order must be that of CALL_E_SERVICE_TYPE. A missing entry would
// compile and shift the ones after it. Fields left out stay empty: no holds, no step, nobody to
// tell.
const ServiceKind service_kinds[service_type_count] = {
    {&all_others, place_call, true, drop_main_call, new_call_rows},
    {&all_others, answer_call, true, nullptr, answered_call_rows},
    {&itself, nullptr, true, nullptr, held_call_rows},
    {&all_others, resume_call, false, tell_unhold_failed, unheld_call_rows},
    {&transferred, send_blind_transfer, false, tell_blind_transfer_failed, blind_transfer_rows},
    {&both_transferred, send_attended_transfer, false, tell_attended_transfer_failed, attended_transfer_rows},
    {&all_but_replaced, place_replacing_call, false, drop_replacing_call, replacing_call_rows},
    {&all_but_replaced, answer_replacing_call, false, drop_replacing_call, replacing_call_rows},
    {&all_but_extended, extend_to_mobile, false, tell_mobile_extend_failed, mobile_extend_rows},
    {.rows = join_conference_rows},
    {.rows = hold_conference_rows},
    {.rows = resume_conference_rows},
    {.rows = server_conference_rows},
    {.rows = transfer_to_conference_rows},
    {.rows = code_series_rows},
    {.rows = code_series_rows},
};

void react(CALL_S_CALL_SERVICE& service, uint32_t event, uint32_t id) {
    // Parties that have gone are set to no_id, so an event without a call would otherwise match
    // them.
    if (id == no_id) return;
    for (const ServiceRow& row : service_kinds[service.enServiceType].rows) {
        // The event is compared first because concerns may strike the call off the list; an
        // unrelated event must not do that.
        if (row.event != event || !concerns(service, row.party, id)) continue;
        row.act(service, id);
        // Only the first matching row acts. The service may no longer exist after it, so it must
        // not be touched again.
        return;
    }
}

uint32_t run_service(CALL_E_SERVICE_TYPE type, const ServiceTarget& target) {
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(type, &service)) return result;
    // Assigns just the target part; the id and the lists that the new service was given stay as
    // they are.
    static_cast<ServiceTarget&>(*service) = target;
    const uint32_t service_id = service->ulServiceID;
    uint32_t result = 0;
    if (const FirstHold* first = service_kinds[type].first; first && !target.holds_nobody)
        if ((result = first->hold(*service))) LOG_ERROR("Hold %s Call Error=0x%x", first->name, result);
    // If calls are still awaited, the step is left to react, and the 0 returned then says only
    // that the holds are under way.
    if (result == 0 && service->stHoldingList.empty()) result = take_step(*service);
    // Destroyed without give_up: the caller learns of the failure from the return value, and
    // telling it too would report it twice.
    if (result) CallServiceDestroyService(find_service(service_id));
    return result;
}

void expire_service(CALL_S_CALL_SERVICE& service) {
    if (service.series) return end_code_series(service);
    CallServiceDestroyService(&service);
}

}  // namespace zan
