// One more call joins the local conference: it and the members may need another codec, and who waits is called back.

#include "calls/conference/conference_members.h"
#include "calls/conference/local_conference.h"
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

void join_done(Operation& operation, uint32_t) {
    const uint32_t joined = operation.main_call;
    destroy_operation(&operation);
    set_local_conference_state(CALL_E_EVT_LCONF_JOIN_SUCCESS, joined);
}

// The joining call is mixed with those members that are live; the held ones are called back.
Result mix_and_resume(Operation& operation, bool join_main_call) {
    const uint32_t joining = operation.main_call;
    if (join_main_call)
        if (const uint32_t result = for_call<add_to_local_conference>(joining)) return result;
    if (const uint32_t result = resume_members(operation.holding)) return result;
    if (operation.holding.empty()) join_done(operation, joining);
    return 0;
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

void tell_join_success(uint32_t call_id) { tell_conference(events::local_conference_join_success, call_id); }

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

void joined_back(Operation& operation, uint32_t call_id) {
    logged(for_call<add_to_local_conference>(call_id));
    if (operation.holding.empty()) join_done(operation, call_id);
}

// The conference goes on with those who are there; the others can be called back later.
void join_failed(Operation& operation, uint32_t call_id) {
    join_done(operation, call_id);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_FAILED, call_id);
}

constexpr OperationRow join_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::changing, member_left},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, join_done},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, joined_back},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, join_failed},
    {CALL_E_EVT_CALL_MODIFY_SUCCESS, Party::changing, renegotiated},
    {CALL_E_EVT_CALL_MODIFY_FAILED, Party::changing, renegotiation_failed},
};

constexpr OperationKind joining{.number = 9, .rows = join_conference_rows};

}  // namespace

Result join_local_conference(Call& call) {
    const uint32_t call_id = call.id;
    if (is_in_local_conference(call)) return 0;
    if (const uint32_t refused = finish_running_operation()) return refused;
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

void stop_fetching_members() {
    for (Operation& operation : all_operations())
        if (operation.in_use && operation.kind == &joining) join_done(operation, no_id);
}

}  // namespace zan
