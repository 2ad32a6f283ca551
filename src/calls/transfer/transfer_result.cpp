/*
 * Takes the outcome of a transfer and passes it to the client and to the waiting operations.
 * on_transfer_result finds the open request in the answers table, restores the one before it and
 * calls the function that tells the result. Afterwards it catches up on what had to wait, such as
 * a modification or the end of parking. stop_following_transfer takes the same path with a failure
 * of its own making.
 */
#include "calls/transfer/transfer_result.h"

#include <utility>

#include "calls/call_info.h"
#include "calls/call_progress.h"
#include "calls/call_refusals.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/notices/system_notices.h"
#include "calls/steps/tell_operations.h"
#include "events/calls.h"
#include "events/conference_control.h"
#include "events/conferences.h"
#include "events/telephone_services.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

// The operation that moves the call tells the client.
void tell_moving_operation(Call& call, uint32_t result) {
    tell_operations(result ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS,
                    call.id);
}

struct Answer {
    Pending request;
    void (*take)(Call& call, uint32_t result);
};
// The table also defines which pending requests are transfers at all: stop_following_transfer does
// nothing for a request that isn't listed.
constexpr Answer answers[] = {
    {Pending::blind_transfer, tell_blind_transfer_result},
    {Pending::attended_transfer, tell_attended_transfer_result},
    {Pending::mobile_extend, tell_mobile_extend_result},
    {Pending::transfer_to_conference, tell_moving_operation},
    {Pending::join_conference, [](Call& call, uint32_t result) { tell_transferred_to_conference(0, call.id, result); }},
};

}  // namespace

void on_transfer_result(Call& call, uint32_t result) {
    if (refuse_unless(call.connected(), call)) return;
    // Kept because telling the result may end the call; afterwards it is touched only if its id
    // can still be found.
    const uint32_t call_id = call.id;
    const bool parked = call.parked;
    const auto answer = std::ranges::find(answers, call.pending, &Answer::request);
    if (answer != std::end(answers)) {
        // Restored before the result is told, so whoever reacts to it no longer finds the transfer
        // pending.
        call.pending = std::exchange(call.asked_before, Pending::none);
        answer->take(call, result);
    }
    if (!find_call(call_id)) return;
    send_waiting_modification(call);
    if (!parked) return;
    call.parked = false;
    if (!result) on_parked(call);
}

void stop_following_transfer(Call& call) {
    constexpr uint32_t given_up = 487;
    if (std::ranges::find(answers, call.pending, &Answer::request) == std::end(answers)) return;
    // The signalling drops the transfer before the failure is told. Any result but 0 counts as a
    // failure, so an open blind transfer ends with the event for a failed one.
    if (call.protocol == Protocol::sip) logged(sip::forget_transfer(call.connection));
    on_transfer_result(call, given_up);
}

void on_transfer_accepted(Call& call) {
    if (refuse_unless(call.connected(), call) || call.pending != Pending::blind_transfer) return;
    if (conference_control_is_on() && is_call_to_conference(call.id))
        conference_control::tell(conference_control::Notice::transfer_result, call.id);
    else
        tell_state(call, events::blind_transfer_accepted);
}

void tell_blind_transfer_result(Call& call, uint32_t result) {
    const uint32_t call_id = call.id;
    if (result) keep_call_out_of_conference(call);
    // Voicemail goes before parking. A successful parking tells the client nothing here, since
    // on_transfer_result calls on_parked for it afterwards; only its failure has an event of its
    // own.
    if (call.one_key_to_voicemail)
        tell_state(call, result ? events::one_key_to_voicemail_failed : events::one_key_to_voicemail_success, result);
    else if (!call.parked)
        tell_state(call, result ? events::blind_transfer_failed : events::blind_transfer_success, result);
    else if (result)
        tell_state(call, events::call_park_failed, result);
    // Comes last and uses the saved id, because the operation may react by having the call hung
    // up.
    tell_operations(result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, call_id);
}

void tell_attended_transfer_result(Call& call, uint32_t result) {
    tell_state_to_all(call, result ? events::attended_transfer_failed : events::attended_transfer_success, result);
}

void tell_mobile_extend_result(Call& call, uint32_t result) {
    tell_state_to_all(call, result ? events::mobile_extend_failed : events::mobile_extend_success, result);
}

void tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result) {
    tell(result ? events::transfer_to_conference_failed : events::transfer_to_conference_success, conference, call_id,
         {conference, call_id, result});
}

}  // namespace zan
