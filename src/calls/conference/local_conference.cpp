#include "calls/conference/local_conference.h"

#include "calls/conference/conference_members.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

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
Result mix_and_resume(Operation& operation, bool join_main_call) {
    const uint32_t joining = operation.main_call;
    if (join_main_call)
        if (const uint32_t result = for_call<add_to_local_conference>(joining)) return result;
    if (const uint32_t result = resume_members(operation.holding)) return result;
    if (operation.holding.empty()) {
        destroy_operation(&operation);
        set_local_conference_state(CALL_E_EVT_LCONF_JOIN_SUCCESS, joining);
    }
    return 0;
}

const Call* member_in(CallState state) {
    return first_call([=](const Call& call) { return is_in_local_conference(call) && call.state == state; });
}

// The client was told that the call had joined, as soon as it asked.
void take_join_back(Operation& operation) {
    const uint32_t joining = operation.main_call;
    destroy_operation(&operation);
    Call* call = find_call(joining);
    if (!call || !call->in_local_conference) local_conference().remove(joining);
    tell_conference(events::local_conference_join_failed, joining);
    // Who has come in the place of a member doesn't talk beside the others.
    const Call* member = member_in(CallState::live);
    if (call && member && has_to_wait(*call, member->id)) logged(hold_silently(*call));
}

void finish(Operation& operation, uint32_t event, uint32_t call_id) {
    destroy_operation(&operation);
    set_local_conference_state(event, call_id);
}

void tell_join_success(uint32_t call_id) { tell_conference(events::local_conference_join_success, call_id); }

bool belongs_to_conference(const Call& call) {
    // The call that it was made for is only listed while nobody has joined yet.
    return is_in_local_conference(call) || call.joins_local_conference || local_conference().find(call.id);
}

// The user talks with the conference now: others with whom he talks have to wait, and nobody else is called any more.
Result hold_outsiders(Operation& operation) {
    for (Call& call : all_calls()) {
        if (call.id == operation.main_call || belongs_to_conference(call)) continue;
        if (call.state == CallState::outgoing && !call.emergency)
            logged(end_call(call));
        else if (has_to_wait(call, no_id))
            if (const uint32_t result = hold_live_call(call, operation.holding, HoldType::hold)) return result;
    }
    return 0;
}

Result put_outsiders_aside(uint32_t joining_call) {
    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(putting_aside, &operation)) return result;
    operation->main_call = joining_call;
    const Result result = hold_outsiders(*operation);
    if (operation->holding.empty()) destroy_operation(operation);
    return result;
}

Result begin_join(Operation& operation) {
    if (const uint32_t result = put_outsiders_aside(operation.main_call)) return result;
    if (const uint32_t result = renegotiate_members(operation.main_call, operation.modifying)) return result;
    return operation.modifying.empty() ? mix_and_resume(operation, true) : 0;
}

void renegotiated(Operation& operation, uint32_t call_id) {
    remove_call(operation.modifying, call_id);
    const uint32_t operation_id = operation.id;
    uint32_t result = for_call<add_to_local_conference>(call_id);
    if (result == 0 && operation.modifying.empty()) result = mix_and_resume(operation, true);
    if (Operation* left = find_operation(operation_id); left && result) take_join_back(*left);
}

void member_left(Operation& operation, uint32_t call_id) {
    remove_call(operation.modifying, call_id);
    if (!operation.modifying.empty()) return;
    const uint32_t operation_id = operation.id;
    const uint32_t result = mix_and_resume(operation, call_id != operation.main_call);
    if (Operation* left = find_operation(operation_id); left && result) take_join_back(*left);
}

void renegotiation_failed(Operation& operation, uint32_t) { take_join_back(operation); }

void join_done(Operation& operation, uint32_t) {
    finish(operation, CALL_E_EVT_LCONF_JOIN_SUCCESS, operation.main_call);
}

void joined_back(Operation& operation, uint32_t call_id) {
    logged(for_call<add_to_local_conference>(call_id));
    if (operation.holding.empty()) join_done(operation, call_id);
}

// The conference goes on with those who are there; the others can be called back later.
void join_failed(Operation& operation, uint32_t call_id) {
    join_done(operation, call_id);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_FAILED, call_id);
}

void all_held(Operation& operation, uint32_t) {
    // Nobody was back yet: the state doesn't change, but the client waits for an answer.
    if (local_conference().state == CALL_E_LOCAL_CONF_STATE_HOLD)
        tell_conference(events::local_conference_hold_success);
    finish(operation, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
}
void holding_failed(Operation& operation, uint32_t) { finish(operation, CALL_E_EVT_LCONF_HOLD_FAILED, no_id); }

void all_resumed(Operation& operation, uint32_t) {
    // Only some members were held: the state doesn't change, but the client waits for an answer.
    if (local_conference().state == CALL_E_LOCAL_CONF_STATE_CONFING)
        tell_conference(events::local_conference_resume_success);
    finish(operation, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
}

void member_answered(Operation& operation, uint32_t call_id) {
    if (!operation.holding.empty()) return;
    if (!member_in(CallState::held)) return all_resumed(operation, call_id);
    finish(operation, CALL_E_EVT_LCONF_UNHOLD_FAILED, 0);
    // Whoever is back talks, and can be held again.
    if (member_in(CallState::live)) set_local_conference_state(CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
}

void resumed(Operation& operation, uint32_t call_id) {
    logged(for_call<add_to_local_conference>(call_id));
    member_answered(operation, call_id);
}

constexpr OperationRow join_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::changing, member_left},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, join_done},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, joined_back},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, join_failed},
    {CALL_E_EVT_CALL_MODIFY_SUCCESS, Party::changing, renegotiated},
    {CALL_E_EVT_CALL_MODIFY_FAILED, Party::changing, renegotiation_failed},
};

constexpr OperationRow hold_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, holding_failed},
};

constexpr OperationRow resume_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::held, member_answered},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, resumed},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, member_answered},
};

constexpr OperationKind joining{.number = 9, .rows = join_conference_rows};
constexpr OperationKind holding_conference{.number = 10, .rows = hold_conference_rows, .lets_others_start = true};
constexpr OperationKind resuming_conference{.number = 11, .rows = resume_conference_rows};

// Whoever is still asked for another codec, or to come back, waits with the others now.
void stop_fetching_members() {
    for (Operation& operation : all_operations())
        if (operation.in_use && operation.kind == &joining) join_done(operation, no_id);
}

constexpr FirstHold outsiders{"Special", hold_outsiders};

Result call_members_back(const OperationTarget&) {
    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(resuming_conference, &operation)) return result;
    if (const uint32_t result = resume_members(operation->holding)) {
        LOG_ERROR("Unhold Conference Service Error=0x%x", result);
        destroy_operation(operation);
        return result;
    }
    if (operation->holding.empty()) finish(*operation, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
    return 0;
}

void tell_resume_failed(const OperationTarget&, uint32_t) {
    set_local_conference_state(CALL_E_EVT_LCONF_UNHOLD_FAILED, 0);
}

constexpr OperationRow outsiders_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};
constexpr OperationKind returning_to_conference{.number = 11,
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
    if (const uint32_t refused = refuse_while_operation_runs()) return refused;
    if (const uint32_t refused = refuse_joining(call)) return refused;

    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(joining, &operation)) return result;
    operation->main_call = call_id;
    const uint32_t operation_id = operation->id;
    if (const uint32_t result = begin_join(*operation)) {
        LOG_ERROR("Join Conference Error=0x%x", result);
        destroy_operation(find_operation(operation_id));
        return result;
    }
    logged(local_conference().add(call_id));
    tell_join_success(call_id);
    return 0;
}

Result drop_local_conferee(Call& call) { return end_call(call); }

Result hold_local_conference() {
    stop_fetching_members();
    if (const uint32_t refused = refuse_while_operation_runs()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(holding_conference, &operation)) return result;
    if (const uint32_t result = hold_members(operation->holding)) {
        LOG_ERROR("hold Conference Service Error=0x%x", result);
        destroy_operation(operation);
        return result;
    }
    if (!operation->holding.empty()) return 0;
    finish(*operation, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
    return CALL_E_ERR_CONF_STATE_ERROR;
}

Result resume_local_conference() {
    if (const uint32_t refused = refuse_while_operation_runs()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    return run_operation(returning_to_conference, {});
}

void end_local_conference() {
    // Who has only been asked to come belongs to it, too. The call that it was prepared for goes on without others.
    std::vector<uint32_t> members = local_conference().call_ids();
    const std::vector prepared_for{local_conference().creator_call};
    if (members == prepared_for && local_conference().state == CALL_E_LOCAL_CONF_STATE_CREATED) members.clear();
    for (const Call& call : all_calls())
        if (call.joins_local_conference) members.push_back(call.id);
    set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    for (const uint32_t call_id : members)
        if (Call* call = find_call(call_id)) logged(end_call(*call));
}

}  // namespace zan
