// Somebody talks while a new call is placed: the others are held first, and it leaves when all of them wait.

#include <algorithm>

#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/start_call.h"
#include "calls/steps/operation_kinds.h"
#include "events/calls.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

Result place_call(const OperationTarget& target) { return for_call<call_out>(target.main_call); }

// The client has heard that it was on its way.
void drop_main_call(const OperationTarget& target, uint32_t result) {
    tell(events::call_start_result, target.main_call, result);
    hang_up_later(target.main_call);
}

constexpr OperationRow new_call_rows[] = {
    {CALL_E_EVT_CALL_OUTGOING, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_CONNECTED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

}  // namespace

constinit const OperationKind calling{
    .number = 0, .first = &all_others, .step = place_call, .give_up = drop_main_call, .rows = new_call_rows};

Result start_call_after_hold(const Call& call) { return run_operation(calling, {.main_call = call.id}); }

bool is_placed_soon(const Call& call) {
    return std::ranges::any_of(all_operations(), [&](const Operation& operation) {
        return operation.in_use && operation.kind == &calling && operation.main_call == call.id;
    });
}

void give_up_unplaced_calls() {
    for (Operation& operation : all_operations())
        if (operation.in_use && operation.kind == &calling) give_up(operation, failed);
}

}  // namespace zan
