#include "calls/conference/local_conference.h"

#include "calls/conference/conference_members.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace service_rows;

// There is nothing to mix of a call whose sound is at another telephone.
Result refuse_sound_elsewhere(const Call& call) {
    if (!call.busy() || call.connection != no_id) return 0;
    LOG_ERROR("the sound of call 0x%x isn't here", call.id);
    return CALL_E_ERR_OPERATION_ERROR;
}

Result refuse_joining(const Call& call) {
    if (const uint32_t refused = refuse_without_conference()) return refused;
    if (const uint32_t refused = refuse_sound_elsewhere(call)) return refused;
    const LocalConference& conference = local_conference();
    const size_t places = std::min<size_t>(conference.most_members, config::max_local_conference_calls(call.account));
    if (conference.members.size() >= places) {
        LOG_ERROR("MaxConfLine Error CallID=0x%x", call.id);
        return CALL_E_ERR_LOCALCONF_EXISTS;
    }
    if (conference.account != call.account) {
        LOG_ERROR("AccountNotMatch Error CallId=0x%x", call.id);
        return CALL_E_ERR_CONF_ACCOUNT_MISMATCH;
    }
    return 0;
}

// The joining call is mixed with those members that are live; the held ones are called back.
Result mix_and_resume(CallService& service, bool join_main_call) {
    const uint32_t joining = service.main_call;
    if (join_main_call)
        if (const uint32_t result = for_call<add_to_local_conference>(joining)) return result;
    if (const uint32_t result = unhold_local_conference_calls(&service.holding)) return result;
    if (service.holding.empty()) {
        destroy_service(&service);
        set_local_conference_state(CALL_E_EVT_LCONF_JOIN_SUCCESS, joining);
    }
    return 0;
}

// The client was told that the call had joined, as soon as it asked.
void take_join_back(CallService& service) {
    const uint32_t joining = service.main_call;
    destroy_service(&service);
    const Call* call = find_call(joining);
    if (!call || !call->in_local_conference) local_conference().remove(joining);
    tell_conference(events::local_conference_join_failed, joining);
}

void finish(CallService& service, uint32_t event, uint32_t call_id) {
    destroy_service(&service);
    set_local_conference_state(event, call_id);
}

void tell_join_success(uint32_t call_id) { tell_conference(events::local_conference_join_success, call_id); }

Result begin_join(CallService& service) {
    if (const uint32_t result = renegotiate_members(service.main_call, &service.modifying)) return result;
    return service.modifying.empty() ? mix_and_resume(service, true) : 0;
}

void renegotiated(CallService& service, uint32_t call_id) {
    logged(remove_call(&service.modifying, call_id));
    const uint32_t service_id = service.id;
    uint32_t result = for_call<add_to_local_conference>(call_id);
    if (result == 0 && service.modifying.empty()) result = mix_and_resume(service, true);
    if (CallService* left = find_service(service_id); left && result) take_join_back(*left);
}

void member_left(CallService& service, uint32_t call_id) {
    logged(remove_call(&service.modifying, call_id));
    if (!service.modifying.empty()) return;
    const uint32_t service_id = service.id;
    const uint32_t result = mix_and_resume(service, call_id != service.main_call);
    if (CallService* left = find_service(service_id); left && result) take_join_back(*left);
}

void renegotiation_failed(CallService& service, uint32_t) { take_join_back(service); }

void join_done(CallService& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_JOIN_SUCCESS, service.main_call); }

void joined_back(CallService& service, uint32_t call_id) {
    logged(for_call<add_to_local_conference>(call_id));
    if (service.holding.empty()) join_done(service, call_id);
}

// The conference goes on with those who are there; the others can be called back later.
void join_failed(CallService& service, uint32_t call_id) {
    join_done(service, call_id);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_FAILED, call_id);
}

void all_held(CallService& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id); }
void holding_failed(CallService& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_HOLD_FAILED, no_id); }

void all_resumed(CallService& service, uint32_t) {
    // Only some members were held: the state doesn't change, but the client waits for an answer.
    if (local_conference().state == CALL_E_LOCAL_CONF_STATE_CONFING)
        tell_conference(events::local_conference_unhold_success);
    finish(service, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
}

bool has_member_in(CallState state) {
    return first_call([=](const Call& call) { return is_in_local_conference(call) && call.state == state; });
}

void member_answered(CallService& service, uint32_t call_id) {
    if (!service.holding.empty()) return;
    if (!has_member_in(CallState::held)) return all_resumed(service, call_id);
    // Whoever is back talks, and can be held again.
    if (has_member_in(CallState::live)) local_conference().state = CALL_E_LOCAL_CONF_STATE_CONFING;
    finish(service, CALL_E_EVT_LCONF_UNHOLD_FAILED, 0);
}

void resumed(CallService& service, uint32_t call_id) {
    logged(for_call<add_to_local_conference>(call_id));
    member_answered(service, call_id);
}

constexpr ServiceRow join_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::changing, member_left},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, join_done},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, joined_back},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, join_failed},
    {CALL_E_EVT_CALL_MODIFY_SUCCESS, Party::changing, renegotiated},
    {CALL_E_EVT_CALL_MODIFY_FAILED, Party::changing, renegotiation_failed},
};

constexpr ServiceRow hold_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, holding_failed},
};

constexpr ServiceRow resume_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::held, member_answered},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, resumed},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, member_answered},
};

constexpr ServiceKind joining{.number = 9, .rows = join_conference_rows};
constexpr ServiceKind holding_conference{.number = 10, .rows = hold_conference_rows};
constexpr ServiceKind resuming_conference{.number = 11, .rows = resume_conference_rows};

Result hold_outsiders(CallService& service) {
    for (Call& call : all_calls())
        if (has_to_wait(call, no_id) && !is_in_local_conference(call))
            if (const uint32_t result = hold_live_call(call, &service.holding, HoldType::hold)) return result;
    return 0;
}
constexpr FirstHold outsiders{"Special", hold_outsiders};

Result call_members_back(const ServiceTarget&) {
    CallService* service = nullptr;
    if (const uint32_t result = create_service(resuming_conference, &service)) return result;
    if (const uint32_t result = unhold_local_conference_calls(&service->holding)) {
        LOG_ERROR("Unhold Conference Service Error=0x%x", result);
        destroy_service(service);
        return result;
    }
    if (service->holding.empty()) finish(*service, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
    return 0;
}

void tell_resume_failed(const ServiceTarget&, uint32_t) {
    set_local_conference_state(CALL_E_EVT_LCONF_UNHOLD_FAILED, 0);
}

constexpr ServiceRow outsiders_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};
constexpr ServiceKind returning_to_conference{.number = 11,
                                              .first = &outsiders,
                                              .step = call_members_back,
                                              .give_up = tell_resume_failed,
                                              .rows = outsiders_rows};

}  // namespace

Result create_local_conference(Call& call) {
    if (const uint32_t refused = refuse_sound_elsewhere(call)) return refused;
    LocalConference& conference = local_conference();
    if (conference.state == CALL_E_LOCAL_CONF_STATE_CREATED)
        set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    if (conference.created) {
        LOG_ERROR("Local conf has been created !");
        return CALL_E_ERR_LOCALCONF_EXISTS;
    }
    if (!config::sip_account(call.account)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    uint32_t type = 0;
    if (const uint32_t result = config::get_local_conference_type(&type)) return result;
    constexpr uint32_t by_desk_phone = 2;
    conference = {.created = true,
                  .type = type == by_desk_phone ? 0 : type,
                  .account = call.account,
                  .creator_call = call.id,
                  .creator_line = call.line.id,
                  .state = CALL_E_LOCAL_CONF_STATE_CREATED};
    return conference.add(call.id);
}

Result join_local_conference(Call& call) {
    const uint32_t call_id = call.id;
    if (is_in_local_conference(call)) return 0;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = refuse_joining(call)) return refused;

    CallService* service = nullptr;
    if (const uint32_t result = create_service(joining, &service)) return result;
    service->main_call = call_id;
    const uint32_t service_id = service->id;
    if (const uint32_t result = begin_join(*service)) {
        LOG_ERROR("Join Conference Error=0x%x", result);
        destroy_service(find_service(service_id));
        return result;
    }
    logged(local_conference().add(call_id));
    tell_join_success(call_id);
    return 0;
}

Result drop_local_conferee(Call& call) { return end_call(call); }

Result hold_local_conference() {
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    CallService* service = nullptr;
    if (const uint32_t result = create_service(holding_conference, &service)) return result;
    if (const uint32_t result = hold_members(&service->holding)) {
        LOG_ERROR("hold Conference Service Error=0x%x", result);
        destroy_service(service);
        return result;
    }
    if (!service->holding.empty()) return 0;
    finish(*service, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
    return CALL_E_ERR_CONF_STATE_ERROR;
}

Result unhold_local_conference() {
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    return run_service(returning_to_conference, {});
}

void end_local_conference() {
    set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    for (Call& call : all_calls()) {
        if (!call.in_local_conference) continue;
        logged(media::set_audio_mixing(call.media_session, false));
        logged(end_call(call));
    }
}

}  // namespace zan
