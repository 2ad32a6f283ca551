#include "calls/hold/hold.h"

#include "calls/call_refusals.h"
#include "calls/ending/end_many.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/hold/hold_result.h"
#include "calls/outgoing/call_setup.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "calls/transfer/transfer_result.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

Result resume(const OperationTarget& target) { return for_call<resume_call>(target.main_call, target.hold_type); }

// Whatever was asked: after others had to be held, the call comes back plainly.
void resume_plainly(Operation& operation, uint32_t call_id) {
    operation.hold_type = HoldType::resume;
    all_others_held(operation, call_id);
}

// Another call, or this side, was the obstacle: the call stays held and can be resumed later.
void tell_resume_failed(const OperationTarget& target, uint32_t) {
    for_call<tell_resume_result>(target.main_call, still_held);
}

constexpr OperationRow unheld_call_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, resume_plainly},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, resume_plainly},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::main_call, end_operation},
};

}  // namespace

constinit const OperationKind resuming{.number = 3,
                                       .first = &all_others,
                                       .step = resume,
                                       .ends_with_step = false,
                                       .give_up = tell_resume_failed,
                                       .rows = unheld_call_rows};

Result services::hold(Call& call, HoldType type) {
    if (const uint32_t refused = finish_running_operation()) return refused;
    if (!talks_soon(call) && !call.was_just_answered()) return 0;
    return hold_call(call, type);  // nobody has to wait until the far end has answered
}

Result services::resume(Call& call, HoldType type) {
    const uint32_t call_id = call.id;
    give_up_unplaced_calls();
    if (const uint32_t refused = finish_running_operation()) return refused;
    // One that still rings isn't hung up for that.
    if (!call.connected() && !call.was_just_answered()) return refuse_in_state(call);
    end_idle_calls();
    end_outgoing_calls();
    for_call<stop_following_transfer>(call_id);
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (!waits(call)) return 0;
    return run_operation(resuming, {.main_call = call_id, .hold_type = type});
}

}  // namespace zan
