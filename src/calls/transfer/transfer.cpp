/*
 * Runs the three ways of passing a call on as operations that outlive the request. Each entry
 * point checks its input, finishes what is running and hands a kind and a target to run_operation.
 * The kind names the calls to hold first, the step that sends the request, the rows that react to
 * later events and the function that reports a failure. While operation.holding has entries the
 * step is still to come; once it is empty, the result of the transfer decides how the operation
 * ends.
 */
#include "calls/transfer/transfer.h"

#include "calls/call_refusals.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/notices/system_notices.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "calls/transfer/transfer_call.h"
#include "calls/transfer/transfer_result.h"
#include "common/log.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

constexpr size_t longest_number = 255;

// The pointer is tested before it is read, so null, like an empty text, is refused. The length
// counts bytes: 255 pass, 256 don't.
Result refuse_number(const char* number) {
    if (number && *number && std::string_view(number).size() <= longest_number) return 0;
    LOG_ERROR("no number to transfer to, or one that is too long");
    return CALL_E_ERR_PARAM_ERROR;
}

Result hold_main_call(Operation& operation) {
    const Call* call = find_call(operation.main_call);
    // A call whose hold is just changing is let through to hold_live_call, though can_be_sent_on
    // may say no to it. Any other request that is still open, such as an earlier transfer, refuses
    // this one before anything is held.
    if (call && !is_changing_hold(*call) && !can_be_sent_on(*call)) return refuse_while_waiting(*call);
    return for_call<hold_live_call>(operation.main_call, operation.holding, HoldType::hold);
}

Result hold_both_calls(Operation& operation) {
    // The main call goes first, and a refusal there leaves the second one untouched. Both are
    // given the same holding list, so the step waits until the last of them has answered.
    if (const uint32_t result = hold_main_call(operation)) return result;
    return for_call<hold_live_call>(operation.second_call, operation.holding, HoldType::hold);
}

constexpr FirstHold transferred{"Special", hold_main_call}, both_transferred{"Special", hold_both_calls};

Result send_blind_transfer(const OperationTarget& target) {
    return for_call<blind_transfer_call>(target.main_call, target.number.c_str());
}

void tell_blind_transfer_failed(const OperationTarget& target, uint32_t result) {
    // The result is told while parked is still set, because tell_blind_transfer_result picks
    // call_park_failed over blind_transfer_failed by that flag. The call is then looked up again,
    // as it may have gone in the meantime, and is no longer parked.
    for_call<tell_blind_transfer_result>(target.main_call, result);
    if (Call* call = find_call(target.main_call)) call->parked = false;
}

// Once it has been sent on, the signalling has told a failure already. Who hangs up without one calls the other by
// himself.
void transferred_call_ended(Operation& operation, uint32_t call_id) {
    // An entry in holding means that the transfer was never sent, so the failure has to be told
    // here. Otherwise the operation just goes, and a parked call that the far end has hung up
    // counts as parked successfully.
    if (!operation.holding.empty()) return give_up(operation, failed);
    destroy_operation(&operation);
    Call* call = find_call(call_id);
    if (call && call->parked && call->end.by_peer) on_parked(*call);
}

void blind_transfer_done(Operation& operation, uint32_t call_id) {
    // The operation goes first, so the end of the call that follows doesn't reach
    // transferred_call_ended.
    destroy_operation(&operation);
    hang_up_later(call_id);
}

constexpr OperationRow blind_transfer_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, transferred_call_ended},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, Party::main_call, blind_transfer_done},
    {CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, Party::main_call, end_operation},
};

Result send_attended_transfer(const OperationTarget& target) {
    return for_call<attended_transfer_call>(target.main_call, target.second_call);
}

void tell_attended_transfer_failed(const OperationTarget& target, uint32_t result) {
    for_call<tell_attended_transfer_result>(target.main_call, result);
}

// After the step the target may well end by itself: attended_transfer_call hangs it up when it was
// still ringing. That mustn't stop the operation, which waits for the result of the transfer.
void transfer_target_ended(Operation& operation, uint32_t) {
    // Once the transfer has been sent, its result tells the rest.
    if (!operation.holding.empty()) give_up(operation, failed);
}

void end_transferred_calls(Operation& operation, uint32_t call_id) {
    // Copied because the operation is destroyed before the ids are used. Success may be told for
    // either call: for the main one both are hung up, for the second one only the second.
    const OperationTarget target = operation;
    destroy_operation(&operation);
    hang_up_later(target.second_call);
    if (call_id == target.main_call) hang_up_later(target.main_call);
}

// After a failure both calls wait, and the user can go back to either.
constexpr OperationRow attended_transfer_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, transferred_call_ended},
    {CALL_E_EVT_CALL_ENDED, Party::second_call, transfer_target_ended},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, Party::main_call, end_transferred_calls},
    {CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, Party::second_call, end_transferred_calls},
    {CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, Party::main_call, end_operation},
};

Result extend_to_mobile(const OperationTarget& target) {
    return for_call<extend_call_to_mobile>(target.main_call, target.number.c_str());
}

void tell_mobile_extend_failed(const OperationTarget& target, uint32_t result) {
    for_call<tell_mobile_extend_result>(target.main_call, result);
}

// Here the calls in the holding list are the others, not the main one. If one of them ends it
// needs no hold any more, so its end counts like a successful hold and the last one lets the step
// go ahead.
constexpr OperationRow mobile_extend_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED, Party::main_call, end_operation},
};

// Asked for once more, it goes on as it is. Another one would be told as done when this one is.
const Operation* transfer_under_way(const Call& call) {
    // Matches only the call that is being sent on. A call that is merely the target of somebody
    // else's attended transfer isn't found here.
    for (const Operation& operation : all_operations())
        if (operation.in_use && operation.main_call == call.id &&
            (operation.kind == &blind_transferring || operation.kind == &attended_transferring))
            return &operation;
    return nullptr;
}

}  // namespace

// The step only sends the request, so the operation has to stay until a success or failure event
// finds its row. With ends_with_step left at true nobody would be there to hang up the call after
// a success.
constinit const OperationKind blind_transferring{.number = 4,
                                                 .first = &transferred,
                                                 .step = send_blind_transfer,
                                                 .ends_with_step = false,
                                                 .give_up = tell_blind_transfer_failed,
                                                 .rows = blind_transfer_rows,
                                                 .lets_others_start = true};
constinit const OperationKind attended_transferring{.number = 5,
                                                    .first = &both_transferred,
                                                    .step = send_attended_transfer,
                                                    .ends_with_step = false,
                                                    .give_up = tell_attended_transfer_failed,
                                                    .rows = attended_transfer_rows,
                                                    .lets_others_start = true};
constinit const OperationKind extending_to_mobile{.number = 8,
                                                  .first = &all_others,
                                                  .step = extend_to_mobile,
                                                  .ends_with_step = false,
                                                  .give_up = tell_mobile_extend_failed,
                                                  .rows = mobile_extend_rows};

Result services::blind_transfer(Call& call, const char* number, bool to_voicemail) {
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = finish_running_operation()) return refused;
    // While a call is on its way to 100, asking for 100 again returns success and sends nothing,
    // whereas asking for 200 is refused. A running attended transfer has to name the same number
    // too, and so refuses as a rule.
    if (const Operation* running = transfer_under_way(call))
        return running->number == number ? Result() : refuse_while_waiting(call);
    // Set before anything is sent, because tell_blind_transfer_result reads it to choose between
    // the voicemail events and the ordinary ones. A repeated request has returned above and leaves
    // it as it was.
    call.one_key_to_voicemail = to_voicemail;
    const OperationTarget target{.main_call = call.id, .number = number};
    // The paired phone holds its calls itself.
    if (call.on_phone.id != 0 || !call.needs_hold) return send_blind_transfer(target);
    return run_operation(blind_transferring, target);
}

Result services::attended_transfer(Call& call, const Call& target) {
    if (call.id == target.id) {
        LOG_ERROR("a call can't be connected to itself");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t refused = finish_running_operation()) return refused;
    // The same target again is a success without a new request, another target is refused. Two
    // transfers of one call would share its single pending request, and the result couldn't be
    // told apart.
    if (const Operation* running = transfer_under_way(call))
        return running->second_call == target.id ? Result() : refuse_while_waiting(call);
    return run_operation(attended_transferring, {.main_call = call.id, .second_call = target.id});
}

Result services::extend_to_mobile(Call& call, const char* number) {
    // This limits the number alone. extend_call_to_mobile puts a configured prefix in front and
    // checks the length of the whole once more.
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = finish_running_operation()) return refused;
    if (!call.connected()) return CALL_E_ERR_CALL_STATE_ERROR;
    return run_operation(extending_to_mobile, {.main_call = call.id, .number = number});
}

}  // namespace zan
