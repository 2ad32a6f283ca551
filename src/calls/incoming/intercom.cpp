/*
 * Lets the user speak in an intercom call. Picking up runs an operation that starts with all other
 * calls and then modifies this one; if it is given up on the way, stay_silent reports that.
 * Otherwise the outcome arrives later in on_intercom_modified, and both ways end in tell_result,
 * which tells the client.
 */
#include "calls/incoming/intercom.h"

#include "calls/call_info.h"
#include "calls/changes/modify_call.h"
#include "calls/find_call.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "events/telephone_services.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

void tell_result(Call& call, uint32_t result) {
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = result;
    // Once it is a person's call, a further pick-up goes straight to modify_call, and
    // on_intercom_modified no longer reports on it.
    if (result == 0) call.uri_type = UriType::person;  // from now on it waits when the user talks to somebody else
    tell(result ? events::intercom_pickup_failed : events::intercom_pickup_success, call.id, info);
}

Result speak(const OperationTarget& target) { return for_call<modify_call>(target.main_call); }

void stay_silent(const OperationTarget& target, uint32_t result) {
    if (Call* call = find_call(target.main_call)) tell_result(*call, result);
}

constexpr OperationRow rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};
constexpr OperationKind picking_up{
    .number = 6, .first = &all_others, .step = speak, .give_up = stay_silent, .rows = rows};

}  // namespace

Result services::pick_up_intercom(Call& call) {
    if (call.uri_type != UriType::intercom) return modify_call(call);
    // An operation that is still running has to be finished first; if it can't be, its refusal is
    // the answer and nothing is started.
    if (const uint32_t refused = finish_running_operation()) return refused;
    return run_operation(picking_up, {.main_call = call.id});
}

void on_intercom_modified(Call& call, uint32_t result) {
    // Only a change that asked for sound both ways is the answer to a pick-up; others pass without
    // a word to the client.
    if (call.uri_type != UriType::intercom || call.hold.directions.audio != send_and_receive) return;
    // Nothing that the far end offers later opens the microphone.
    if (result) call.hold.directions = MediaDirections::all(receive_only);
    tell_result(call, result);
}

void on_intercom_picked_up(Call& call) { tell(events::intercom_picked_up, call.id, info_of(call)); }

}  // namespace zan
