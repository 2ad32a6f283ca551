/*
 * Leads an operation from its holds to its step and its outcome. run_operation creates the record,
 * lets the kind hold other calls and takes the step at once if nobody is left to wait for.
 * Otherwise events from tell_operations are matched with the rows of the kind, or a timer goes on
 * without the answers. Steps and rows may end the operation they work for, so ids and copies are
 * taken beforehand and the record is looked up again afterwards.
 */
#include "calls/steps/operation_kinds.h"

#include <algorithm>

#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/feature_codes/code_series.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/tell_operations.h"
#include "common/log.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr std::chrono::seconds patience_with_holds{2};

// The operation may end while its step runs: the step itself causes events.
Result take_step(Operation& operation) {
    const uint32_t operation_id = operation.id;
    const OperationKind& kind = *operation.kind;
    // A copy, because ending the operation clears the record while the step may still be reading
    // its target.
    const OperationTarget target = operation;
    const uint32_t result = kind.step ? kind.step(target) : 0;
    // An operation that ended meanwhile gives null here, which destroy_operation accepts. One that
    // has since taken the same place has another id and isn't touched.
    if (result == 0 && kind.ends_with_step) destroy_operation(find_operation(operation_id));
    return result;
}

Result hold_others(Operation& operation) { return hold_active_calls_except(operation.main_call, operation.holding); }

bool concerns(Operation& operation, Party party, uint32_t id) {
    switch (party) {
        case Party::main_call:
            return operation.main_call == id;
        case Party::second_call:
            return operation.second_call == id;
        case Party::held:
            return remove_call(operation.holding, id);
        case Party::last_held:
            // The call leaves the list even when the answer is false. With 4 and 9 in the list, an
            // event about 4 removes it and nothing acts; the one about 9 empties the list and the
            // row acts.
            return remove_call(operation.holding, id) && operation.holding.empty();
        case Party::changing:
            return contains_call(operation.modifying, id);
    }
    return false;
}

void react(Operation& operation, uint32_t event, uint32_t call_id) {
    for (const OperationRow& row : operation.kind->rows) {
        if (row.event != event || !concerns(operation, row.party, call_id)) continue;
        row.act(operation, call_id);
        // Only the first row that fits acts. Asking further rows could remove calls from the list,
        // and the operation may be gone by now.
        return;
    }
}

// They hear nothing any more, whenever their telephones may answer that they are on hold. Only the call that the step
// is about has to have answered.
template <typename Condition>
void stop_waiting_for(Operation& operation, Condition condition) {
    // Those who stay are moved to the front, in their old order. With 3, 5 and 8 in the list, 5 as
    // the main call and a condition that is true for everyone, 5 stays and 3 and 8 are the others.
    // Ids without a call go with the others.
    const auto others = std::ranges::stable_partition(operation.holding, [&](uint32_t call_id) {
        const Call* call = find_call(call_id);
        return call_id == operation.main_call || (call && !condition(*call));
    });
    if (others.empty()) return;
    Operation* aside = nullptr;
    // The new operation takes another place of the same array, so the reference to this one stays
    // valid. The ids are copied before the erase below, and they leave this list even if no place
    // was free.
    if (create_operation(putting_aside, &aside) == 0) aside->holding.assign(others.begin(), others.end());
    operation.holding.erase(others.begin(), others.end());
}

void go_on_without_answers(uint32_t operation_id) {
    Operation* operation = find_operation(operation_id);
    // The timer may come long after the operation ended or took its step; an empty list means that
    // there is nothing to hurry.
    if (!operation || operation->holding.empty()) return;
    if (!operation->kind->step) return destroy_operation(operation);
    stop_waiting_for(*operation, [](const Call&) { return true; });
    // Only the main call can be left now. Its answer is still needed, so the step waits for its
    // event.
    if (!operation->holding.empty()) return;
    LOG_WARNING("operation %u doesn't wait any longer for calls that are put on hold", operation->kind->number);
    // The same way as when the last hold is answered, so a failing step is told to the one who
    // asked.
    operation_rows::all_others_held(*operation, no_id);
}

void all_wait(Operation& operation, uint32_t call_id) {
    destroy_operation(&operation);
    set_local_conference_state(CALL_E_EVT_LCONF_HOLD_SUCESS, call_id);
}

void put_aside(Operation& operation, uint32_t call_id) {
    Call* call = find_call(call_id);
    // The row has already taken the call off the list. It comes back only if the silent hold was
    // accepted; otherwise the operation ends once nobody else is left.
    if (call && !is_taken_back(*call) && hold_silently(*call) == 0)
        add_call(operation.holding, call_id);
    else if (operation.holding.empty())
        destroy_operation(&operation);
}

constexpr OperationRow aside_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, operation_rows::end_operation},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_wait},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, put_aside},
};

}  // namespace

constinit const OperationKind putting_aside{.number = 2, .rows = aside_rows, .lets_others_start = true};

Result run_operation(const OperationKind& kind, const OperationTarget& target) {
    Operation* operation = nullptr;
    if (const uint32_t result = create_operation(kind, &operation)) return result;
    // Overwrites only the part that says what the operation is about; id, kind and in_use, set by
    // create_operation, stay.
    static_cast<OperationTarget&>(*operation) = target;
    const uint32_t operation_id = operation->id;
    uint32_t result = 0;
    if (kind.first && !target.holds_nobody)
        if ((result = kind.first->hold(*operation))) LOG_ERROR("Hold %s Call Error=0x%x", kind.first->name, result);
    // Who is only being taken back waits already.
    if (result == 0 && kind.step)
        stop_waiting_for(*operation, [](const Call& call) { return call.state == CallState::held; });
    // With nobody to wait for, the step's result goes straight to the caller. Otherwise 0 only
    // means that the operation waits, and the timer keeps the id instead of the pointer, as the
    // place may belong to another operation in two seconds.
    if (result == 0 && operation->holding.empty())
        result = take_step(*operation);
    else if (result == 0)
        call_thread::after(patience_with_holds, [operation_id] { go_on_without_answers(operation_id); });
    // The caller learns of the failure from the result, so give_up of the kind isn't called.
    if (result) destroy_operation(find_operation(operation_id));
    return result;
}

void tell_operations(uint32_t event, uint32_t call_id) {
    if (event == 0 || event > CALL_E_EVT_CONF_LIST_NOTIFY_INFO) {
        LOG_ERROR("unknown call evt while dispatch!");
        return;
    }
    // Targets that aren't set hold no_id as well, so such an event would concern operations that
    // have no second call.
    if (call_id == no_id) return;
    // in_use is read when each place is reached, because a reaction to this event may have ended a
    // later operation.
    for (Operation& operation : all_operations())
        if (operation.in_use) react(operation, event, call_id);
}

void stop_waiting_for_answers() {
    for (const Operation& operation : all_operations()) {
        if (operation.in_use && operation.kind->step && !operation.kind->lets_others_start)
            go_on_without_answers(operation.id);
        // Walks a copy, because the rows that hear the event may change the list or end the
        // operation and clear it.
        for (const uint32_t call_id : CallIdList(operation.modifying))
            tell_operations(CALL_E_EVT_CALL_MODIFY_SUCCESS, call_id);
    }
}

void stop_waiting_for_hold(uint32_t call_id) {
    for (const Operation& operation : all_operations()) {
        const bool is_about_it = operation.main_call == call_id || operation.second_call == call_id;
        // One unreachable call is enough to go on without all the other holds of that operation,
        // too. Unlike above, kinds that let others start are included.
        if (operation.in_use && operation.kind->step && !is_about_it && contains_call(operation.holding, call_id))
            go_on_without_answers(operation.id);
    }
}

void give_up_waiting_operations() {
    give_up_waiting_batches();
    for (Operation& operation : all_operations()) {
        if (operation.in_use && operation.series)
            expire_operation(operation);
        else if (operation.in_use && operation.kind->step && !operation.kind->lets_others_start &&
                 !operation.holding.empty())
            operation_rows::give_up(operation, operation_rows::failed);
        // If the operation was ended above, its list is empty and nothing is told. Otherwise one
        // failure, about the first call, stands for the whole list.
        if (!operation.modifying.empty()) tell_operations(CALL_E_EVT_CALL_MODIFY_FAILED, operation.modifying.front());
    }
}

void expire_operation(Operation& operation) {
    if (operation.series) {
        hang_up_later(operation.main_call);  // told as failed, its code isn't accepted later
        return end_code_series(operation);
    }
    // The kind's give_up isn't called on this way.
    destroy_operation(&operation);
}

namespace operation_rows {

constinit const FirstHold all_others{"All", hold_others};

void end_operation(Operation& operation, uint32_t) { destroy_operation(&operation); }

void give_up(Operation& operation, uint32_t result) {
    // Target and function are saved first, since destroying clears both. By the time the one who
    // asked is told, the place is free again.
    const OperationTarget target = operation;
    const auto tell = operation.kind->give_up;
    destroy_operation(&operation);
    if (tell) tell(target, result);
}

void hold_failed(Operation& operation, uint32_t) { give_up(operation, failed); }

void all_others_held(Operation& operation, uint32_t) {
    // Both are needed after the step, when the record may already be cleared.
    const uint32_t operation_id = operation.id, number = operation.kind->number;
    const uint32_t result = take_step(operation);
    if (result == 0) return;
    LOG_ERROR("operation %u failed after the holds, error 0x%x", number, result);
    // If the step ended the operation itself, there is nobody left to tell here.
    if (Operation* left = find_operation(operation_id)) give_up(*left, result);
}

}  // namespace operation_rows

}  // namespace zan
