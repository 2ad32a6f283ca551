// The life of a call, as the H.323 stack tells it.

#include "common/text.h"
#include "platform/h323/calls.h"
#include "platform/h323/conversions.h"
#include "platform/h323/listeners.h"
#include "platform/h323/stack.h"

namespace zan::h323 {

namespace {

// The stack lets go of the call by itself.
void tell_end(uint32_t id, const CallEndInfo& why) {
    // Forgotten before call control hears of it, so whatever that does in response no longer finds
    // the call. An end is passed on even when no call is known under this id.
    if (const Call* call = find_call(id)) forget_call(call->connection);
    call_control.ended(id, why);
}

ConnectionInfo info_of(const IncomingCall& incoming) {
    ConnectionInfo info;
    info.protocol = Protocol::h323;
    info.connection = incoming.connection;
    info.remote_address = from_stack(incoming.remote_address);
    info.local_address = from_stack(incoming.local_address);
    info.remote_port = incoming.remote_port;
    info.bandwidth = from_stack_rate(incoming.bandwidth);
    // The names shift by one here: the stack's alias becomes the number, its call_id the display
    // name, and its display name the remote alias.
    copy_text(info.number, text_of(incoming.alias));
    copy_text(info.display_name, text_of(incoming.call_id));
    copy_text(info.remote_alias, text_of(incoming.display_name));
    copy_text(info.remote_product, text_of(incoming.product));
    copy_text(info.remote_version, text_of(incoming.version));
    copy_text(info.local_alias, text_of(incoming.local_alias));
    info.uses_h235 = incoming.uses_h235;
    info.line_type = incoming.line_type;
    info.is_video = incoming.line_type == over_ip;
    // A single flag of the stack answers all three questions.
    info.through_server = info.by_server = info.may_be_conference = incoming.from_gatekeeper;
    return info;
}

void on_incoming_call(const IncomingCall* incoming) {
    if (!incoming) return;
    ConnectionInfo info = info_of(*incoming);
    // Must come before call control is told: it may answer or end the call while still inside
    // incoming_call, and the check below relies on the record.
    new_call(incoming->connection, 0, CallState::offered);
    const Result refused = call_control.incoming_call(info);
    // Unless call control has ended it with its own answer.
    if (refused && find_connection(incoming->connection)) {
        // Any result but 0 refuses the call. The stack is told first, then the record goes.
        logged(stack.H323C_RejectCall(incoming->connection, 0));
        forget_call(incoming->connection);
    }
}

void on_alerting(uint32_t id, uint32_t without_tone) {
    // The stack's flag says the opposite of ours: 0 means that there is a tone.
    const RingbackInfo ring{.ringing_with_sdp = without_tone == 0};
    call_control.ringing(id, ring, nullptr);
}

// Both sides know now what the other can do, and who decides when they want the same.
void on_connected(uint32_t id, const ConnectedCall* connected) {
    Call* call = find_call(id);
    // The call may have been forgotten in the meantime; then there is nobody to tell.
    if (!call || !connected) return;
    call->state = CallState::talking;
    ConnectionInfo info;
    info.protocol = Protocol::h323;
    info.bandwidth = from_stack_rate(connected->bandwidth);
    info.capability_result = connected->capability_result;
    info.master_slave_result = connected->master_slave_result;
    info.uses_h235 = connected->uses_h235;
    info.from_pstn = connected->from_pstn;
    // A call from the telephone network has no picture, whatever the abilities said. For others
    // both_have_picture must be settled before this event comes.
    info.is_video = !connected->from_pstn && call->both_have_picture;
    copy_text(info.display_name, text_of(connected->remote_name));
    copy_text(info.remote_product, text_of(connected->remote_product));
    copy_text(info.remote_version, text_of(connected->remote_version));
    call_control.connected(id, info);
}

// Success needs no answer here, as later events tell how the call goes on. A failure ends it at
// once with a reason of our own.
void on_start_result(uint32_t id, uint32_t, const StackAddress*, uint32_t failed) {
    constexpr uint32_t cant_start = 12;
    if (failed) tell_end(id, {0, 0, cant_start});
}

// Failing and disconnecting count their reasons separately, so each has its own conversion; the
// same number can't be passed to the other.
void on_failed(uint32_t id, uint32_t, uint32_t reason) { tell_end(id, why_call_failed(reason)); }

void on_disconnected(uint32_t id, uint32_t reason, uint32_t) { tell_end(id, why_call_ended(reason)); }

void on_remote_product(uint32_t id, uint32_t rate, const char* display_name, const char* product, const char* version) {
    // Needs no record of the call: only the rate is converted, and the texts are handed on as they
    // came.
    call_control.remote_product(id, from_stack_rate(rate), display_name, product, version);
}

}  // namespace

// Sets just the entries for the life of a call and leaves the rest of the table as it is.
void listen_to_calls(StackEvents& events) {
    events.start_result = on_start_result;
    events.incoming_call = on_incoming_call;
    events.alerting = on_alerting;
    events.failed = on_failed;
    events.connected = on_connected;
    events.disconnected = on_disconnected;
    events.remote_product = on_remote_product;
}

}  // namespace zan::h323
