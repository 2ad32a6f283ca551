#include "calls/request_results.h"

#include "calls/call_info.h"
#include "calls/call_record.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/hang_up.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "events/conference_control.h"
#include "events/conferences.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan::services {

namespace {

uint32_t tell_state(Call& call, StateOfCall event, uint32_t reason = 0) {
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = reason;
    return tell(event, call.id, info);
}

uint32_t tell_and_dispatch(Call& call, StateOfCall event, uint32_t reason = 0) {
    const uint32_t result = tell_state(call, event, reason);
    tell_services(event.id, call.id);
    return result;
}

using ConferenceResult = decltype(events::server_conference_hold_success);

// The client knows these calls by their conference; a conference control beside it knows the call.
uint32_t tell_of_conference_call(Call& call, uint32_t result, conference_control::Notice notice,
                                 ConferenceResult success, ConferenceResult failure) {
    if (conference_control_is_on() && !config::phone_joint_is_on(call.account))
        return conference_control::tell(notice, call.id, result);
    return tell(result ? failure : success, call.service.server_conference, result);
}

uint32_t tell_recorded(Call& call, decltype(events::record_success) event) {
    const uint32_t conference = call.service.server_conference;
    return conference ? tell(event, conference, 1) : tell(event, call.id, 0);
}

}  // namespace

Result on_hold_result(Call& call, uint32_t result) {
    const StateOfCall event = result ? events::call_hold_failed : events::call_hold_success;
    if (!is_server_conference_call(call)) return tell_and_dispatch(call, event);
    tell_services(event.id, call.id);
    return tell_of_conference_call(call, result, conference_control::Notice::hold_result,
                                   events::server_conference_hold_success, events::server_conference_hold_failed);
}

Result on_unhold_result(Call& call, uint32_t result) {
    const StateOfCall event = result ? events::call_unhold_failed : events::call_unhold_success;
    if (is_server_conference_call(call)) {
        tell_services(event.id, call.id);
        return tell_of_conference_call(call, result, conference_control::Notice::unhold_result,
                                       events::server_conference_unhold_success,
                                       events::server_conference_unhold_failed);
    }
    const uint32_t told = tell_and_dispatch(call, event);
    // Both sides asked at once: it can be tried again.
    constexpr uint32_t request_pending = 491;
    if (result != 0 && result != request_pending) hang_up_later(call.id);
    return told;
}

uint32_t on_blind_transfer_result(Call& call, uint32_t result) {
    uint32_t told = 0;
    if (call.service.one_key_to_voicemail)
        told = tell_state(call, result ? events::one_key_to_voicemail_failed : events::one_key_to_voicemail_success);
    else if (!call.parked)
        told = tell_state(call, result ? events::blind_transfer_failed : events::blind_transfer_success);
    else if (result)
        told = tell_state(call, events::call_park_failed);
    tell_services(result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, call.id);
    return result ? told : 0;
}

uint32_t on_blind_transfer_accepted(Call& call) { return tell_state(call, events::blind_transfer_accepted); }

uint32_t on_attended_transfer_result(Call& call, uint32_t result) {
    return tell_and_dispatch(call, result ? events::attended_transfer_failed : events::attended_transfer_success);
}

uint32_t on_mobile_extend_result(Call& call, uint32_t result) {
    return tell_and_dispatch(call, result ? events::mobile_extend_failed : events::mobile_extend_success, result);
}

uint32_t on_transfer_to_conference_result(Call& call, uint32_t result) {
    tell_services(result ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS,
                  call.id);
    return 0;
}

uint32_t tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result) {
    return tell(result ? events::transfer_to_conference_failed : events::transfer_to_conference_success, conference,
                call_id, {conference, call_id, result});
}

uint32_t on_record_result(Call& call, uint32_t result) {
    return tell_recorded(call, result ? events::record_failed : events::record_success);
}

uint32_t on_unrecord_result(Call& call, uint32_t result) {
    return tell_recorded(call, result ? events::unrecord_failed : events::unrecord_success);
}

}  // namespace zan::services
