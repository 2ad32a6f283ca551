/*
 * Asks the server to start or stop recording a call, with at most one request open for a call.
 * While an answer is outstanding, a contrary wish waits in the call's recording state;
 * on_record_result clears that state, tells the outcome and then sends the waiting wish.
 */
#include "calls/recording.h"

#include <utility>

#include "accounts/account_rights.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/far_end.h"
#include "common/service_right.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"

namespace zan {

namespace {

Result ask_for_recording(Call& call, RecordingWish wish) {
    const bool stop = wish == RecordingWish::off;
    // A call that is held is still recorded, until somebody stops that.
    if (stop && !call.connected()) return 0;
    if (!stop && call.state != CallState::live) return 1;
    ServerRecording& recording = call.recording;
    // Only a plain repeat of the open request is an error; if a contrary wish is waiting, the
    // repeat cancels it below.
    if (recording.asked == wish && recording.next == RecordingWish::none) {
        LOG_ERROR("the server is being asked for it already, callID:0x%x", call.id);
        return CALL_E_ERR_OPERATION_ERROR;
    }
    if (recording.asked != RecordingWish::none) {
        // With on being asked, off is put in next; another on then empties next again, as the open
        // request already does what is wanted.
        recording.next = recording.asked == wish ? RecordingWish::none : wish;
        return 0;
    }
    const uint32_t result = signalling::record_connection(call.connection, call.protocol, stop);
    if (result)
        LOG_ERROR("Record %s Fail, protocol:%u, callID:0x%x, ret:0x%x!", stop ? "off" : "on", as_number(call.protocol),
                  call.id, result);
    else
        recording.asked = wish;
    return result;
}

void tell_result(const Call& call, RecordingWish wish, uint32_t result) {
    const auto event = wish == RecordingWish::on ? (result ? events::record_failed : events::record_success)
                                                 : (result ? events::unrecord_failed : events::unrecord_success);
    const uint32_t conference = call.conference.id;
    // In a conference the outcome is told under the conference's id, marked with 1.
    tell(event, conference ? conference : call.id, conference ? 1 : 0);
}

}  // namespace

Result record_on(Call& call) { return ask_for_recording(call, RecordingWish::on); }
Result record_off(Call& call) { return ask_for_recording(call, RecordingWish::off); }

void on_record_result(Call& call, uint32_t result) {
    if (refuse_unless(call.connected(), call)) return;
    // Emptied before the waiting wish is sent, or ask_for_recording would take the answered
    // request for one still open.
    const ServerRecording recording = std::exchange(call.recording, {});
    if (recording.asked == RecordingWish::none) return;
    tell_result(call, recording.asked, result);
    if (recording.next == RecordingWish::none) return;
    // A request that couldn't be sent gets no answer from the server, so its failure is told here.
    if (const uint32_t refused = ask_for_recording(call, recording.next)) tell_result(call, recording.next, refused);
}

void on_recorded(Call& call, CallRecording state) {
    call_s_service_info service{};
    logged(get_service_right(call.account, ServiceRight::recording, &service));
    // If the system asks for no right, recording is allowed whatever the lookup gave.
    const bool may_record = service.right || !config::telephone_system(call.account).recording_needs_right;
    tell(events::call_recorded, call.id, 0, {as_number(state), may_record});
}

}  // namespace zan
