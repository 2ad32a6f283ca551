// The whole local conference waits, and the user comes back to it.

#include "calls/conference/conference_members.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

void finish(Operation& operation, uint32_t event, uint32_t call_id) {
    destroy_operation(&operation);
    set_local_conference_state(event, call_id);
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

constexpr OperationKind holding_conference{.number = 10, .rows = hold_conference_rows, .lets_others_start = true};
constexpr OperationKind resuming_conference{.number = 11, .rows = resume_conference_rows};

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

// Its members may be held because the user talks with somebody else, and come back one by one.
void follow_member(Call& member, uint32_t failed) {
    const bool is_held = member.state == CallState::held;
    if (failed || member_in(is_held ? CallState::live : CallState::held)) return;
    set_local_conference_state(is_held ? CALL_E_EVT_LCONF_HOLD_SUCESS : CALL_E_EVT_LCONF_UNHOLD_SUCESS, member.id);
}

// The conference was put on hold while he was still being called. A telephone that refuses to wait is held here alone.
void wait_with_others(Call& member) {
    Operation* operation = nullptr;
    if (member.is_incoming || member.hold.next != Pending::hold) return;
    if (create_operation(putting_aside, &operation) == 0) add_call(operation->holding, member.id);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::connected, is_in_local_conference, in_stage<wait_with_others>, next},
    {CallStage::hold_result, is_in_local_conference, in_stage<follow_member>, next},
    {CallStage::resume_result, is_in_local_conference, in_stage<follow_member>, next},
};

}  // namespace

constinit const StageTable local_conference_stages = rows;

Result hold_local_conference() {
    stop_fetching_members();
    if (const uint32_t refused = finish_running_operation()) return refused;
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
    if (const uint32_t refused = finish_running_operation()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    return run_operation(returning_to_conference, {});
}

}  // namespace zan
