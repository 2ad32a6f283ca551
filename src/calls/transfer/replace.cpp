#include "calls/transfer/replace.h"

#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/ending/hang_up.h"
#include "calls/find_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/media/picture_requests.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "config/config_readers.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace service_rows;

uint32_t place(const ServiceTarget& target) { return for_call<CallBasicStartCall>(target.ulSecondCallID); }
uint32_t answer(const ServiceTarget& target) { return for_call<CallBasicAcceptCall>(target.ulSecondCallID); }
void drop_replacing_call(const ServiceTarget& target, uint32_t) {
    CallServiceInternalHangupCall(target.ulSecondCallID);
}

void replaced_call_ended(CALL_S_CALL_SERVICE& service, uint32_t) { service.ulMainCallID = no_id; }

void replacing_call_ended(CALL_S_CALL_SERVICE& service, uint32_t) {
    service.ulSecondCallID = no_id;
    CallServiceDestroyService(&service);
}

void replaced(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    const ServiceTarget target = service;
    if (target.replaces_conferee) for_call<CallBasicDropLocalConfree>(target.ulMainCallID);
    CallServiceInternalHangupCall(target.ulMainCallID);
    CallServiceDestroyService(&service);
    if (!target.replaces_conferee) return;
    if (const uint32_t result = for_call<CallServiceJoinLocalConf>(call_id))
        LOG_ERROR("join local conf error callid(0x%x) Error=0x%x", call_id, result);
}

constexpr ServiceRow replacing_call_rows[] = {
    {CALL_E_EVT_CALL_CONNECTED, Party::second_call, replaced},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, replaced_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::second_call, replacing_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

}  // namespace

constinit const ServiceKind replacing{.number = 6,
                                      .first = &all_others,
                                      .step = place,
                                      .ends_with_step = false,
                                      .give_up = drop_replacing_call,
                                      .rows = replacing_call_rows};
constinit const ServiceKind accepting_replacement{.number = 7,
                                                  .first = &all_others,
                                                  .step = answer,
                                                  .ends_with_step = false,
                                                  .give_up = drop_replacing_call,
                                                  .rows = replacing_call_rows};

uint32_t services::place_replacing_call(uint32_t replaced_call, uint32_t replacing_call) {
    // With automatic BYE the transferred call has gone already.
    if (!CallConfigGetIsReferAutoBye(0))
        if (const FoundCall replaced = look_up(replaced_call); !replaced) return replaced.error;
    if (const FoundCall replacing = look_up(replacing_call); !replacing) return replacing.error;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCallExclude(replacing_call);
    CallBasicEndAllAswInStateCall();
    CallBasicEndOutgoingCalls();

    const CALL_S_BASIC_CALL* replaced = find_call(replaced_call);
    constexpr uint8_t cover_picture = 10;
    if (replaced) CallBasicForceCtrlVideo(*replaced, cover_picture);
    const bool in_conference = replaced && CallBasicCallIsInLConf(*replaced);
    if (in_conference) CallBasicLocalConfPendingReplace(replaced_call, replacing_call);
    return run_service(replacing, {.ulMainCallID = replaced_call,
                                   .ulSecondCallID = replacing_call,
                                   .holds_nobody = in_conference,
                                   .replaces_conferee = in_conference});
}

uint32_t services::accept_replacing_call(const CALL_S_BASIC_CALL& replaced, const CALL_S_BASIC_CALL& incoming) {
    const uint32_t replaced_call = replaced.ulCallID, replacing_call = incoming.ulCallID;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCall();
    CallBasicEndAllAswInStateCallExclude(replacing_call);
    CallBasicEndOutgoingCalls();
    if (!find_call(replaced_call)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    for_call<CallBasicSaveCallAcceptInfo>(replacing_call, replaced.line.ulSCALineID, replaced.is_video());
    return run_service(accepting_replacement, {.ulMainCallID = replaced_call, .ulSecondCallID = replacing_call});
}

}  // namespace zan
