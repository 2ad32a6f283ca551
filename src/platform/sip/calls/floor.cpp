/*
 * Keeps the right to present in step with what a call has agreed, and lets the far end's slides be
 * seen while that right is there. follow_floor compares the last agreement with the terms in use
 * and starts, restarts or clears the floor; leave_floor takes it down when the call ends. Call
 * control's wishes go to floor->right, whose decisions come back through the listeners set up in
 * start. Listeners may end the call, so the code looks at is_over before it touches the floor
 * again.
 */
#include "platform/sip/calls/floor.h"

#include <utility>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/sdp/channels.h"

namespace zan::sip {

namespace {

constexpr uint8_t no_label = 0xFF;

// For a listener: the call may have ended since.
template <typename Tell>
auto while_in(Call& call, Tell tell) {
    // The floor and its links belong to the call and keep these listeners, so a strong pointer
    // here would keep the call alive for ever. The locked one holds it until tell returns.
    return [weak = call.weak_from_this(), tell](const auto&... news) {
        if (const CallPtr call = weak.lock(); call && !call->is_over()) tell(*call, news...);
    };
}

// What the far end shows is seen as long as it has the right.
void follow_slides(Call& call) {
    // Reads right without a check: it needs a floor that start has already filled.
    call.media.slides_arrive = call.media.floor->right->is_far_ends();
    report_presentation(call.media);
}

void send_to_far_end(Call& call, const std::string& message) {
    const CallFloor& floor = *call.media.floor;
    // The link is chosen by the terms in use. Without terms there is none, and the message is
    // dropped.
    if (floor.terms) floor.links.at(floor.terms->transport)->send(message);
}

void on_answered(Call& call, bool granted) {
    follow_slides(call);
    if (!call.is_over()) call_control.presentation_answered(call.app(), granted ? 0 : 1, no_label, no_label);
}

// The request lives on this stack, so its pointer is good only during the call to call control.
void on_wanted(Call& call, bool has_priority) {
    const PresentationRequest request{.has_priority = has_priority};
    call_control.presentation_requested(call.app(), &request);
    if (!call.is_over()) follow_slides(call);
}

void on_released(Call& call, bool was_ours) {
    follow_slides(call);
    const PresentationRequest release{.is_own = was_ours};
    if (!call.is_over()) call_control.presentation_released(call.app(), &release);
}

void on_conference_control(Call& call, const std::string& message) {
    call_control.conference_control_data(call.app(), std::as_bytes(std::span(message)));
}

void on_conference_control_understood(Call& call) { call_control.conference_control_possible(call.app(), true); }

// The call may end while its far end's message is read.
void on_message(Call& call, const std::string& message) {
    // leave_floor may reset call.media.floor while take is running. This copy keeps the floor, and
    // the right inside it, until take returns.
    const auto floor = call.media.floor;
    floor->right->take(message);
}

void on_connection(Call& call) { call.media.floor->right->start(); }

void on_broken_connection(Call& call) {
    const auto floor = call.media.floor;
    floor->right->lose();
}

// Needs floor.terms. The right is made before the link meets the far end, because the link's
// handlers use it at once.
void start(Call& call, CallFloor& floor) {
    const FloorTerms& terms = *floor.terms;
    floor.right = std::make_unique<bfcp::Floor>(
        terms.roles, terms.transport == FloorOffer::datagrams, while_in(call, send_to_far_end),
        bfcp::Floor::Listener{while_in(call, on_answered), while_in(call, on_wanted), while_in(call, on_released),
                              while_in(call, on_conference_control), while_in(call, on_conference_control_understood)});
    floor.links.at(terms.transport)
        ->meet(terms.far_end,
               {while_in(call, on_connection), while_in(call, on_message), while_in(call, on_broken_connection)});
}

}  // namespace

void follow_floor(Call& call) {
    const auto floor = call.media.floor;
    // Equal terms leave a running floor alone. From none to some it starts; from some to others it
    // loses the right, starts anew and reports a restart; from some to none the links go and right
    // stays behind unused.
    if (!floor || floor->terms == call.media.agreed.floor) return;
    const bool starts_again = floor->terms && call.media.agreed.floor;
    // Comes before the new terms are set, so that whatever is still sent goes over the old link.
    if (floor->right) floor->right->lose();
    if (call.is_over()) return;
    floor->terms = call.media.agreed.floor;
    floor->terms ? start(call, *floor) : floor->links.clear();
    if (starts_again) call_control.floor_control_restarted(call.app(), true);
}

// The right leaves while its links still exist. The empty job posted at the end holds the floor
// until the call thread has finished what it is doing now.
void leave_floor(Call& call) {
    const auto floor = call.media.floor;
    if (!floor) return;
    if (floor->right) floor->right->leave();
    floor->links.clear();
    call.media.floor.reset();
    // What is being read right now may have ended the call.
    call_thread::post([floor] {});
}

// ---- What call control wants

namespace {

// Where nobody passes the right, nobody can have it.
CallPtr call_with_floor(uint32_t connection) {
    // An unknown connection and a call without terms both give null, so callers answer wrong_state
    // to either.
    const CallPtr call = find_call(connection);
    return call && call->media.floor && call->media.floor->terms ? call : nullptr;
}

}  // namespace

Result request_presentation_token(uint32_t connection) {
    const CallPtr call = call_with_floor(connection);
    if (!call) return wrong_state;
    call->media.floor->right->ask();
    return done;
}

Result release_presentation_token(uint32_t connection) {
    const CallPtr call = call_with_floor(connection);
    if (!call) return wrong_state;
    call->media.floor->right->give_back();
    return done;
}

Result answer_presentation_request(uint32_t connection, bool granted) {
    const CallPtr call = call_with_floor(connection);
    if (!call) return wrong_state;
    call->media.floor->right->answer(granted);
    // A client that hides what was presented when it ends must not hide what comes next.
    if (granted) logged(close_presentation_channel(connection));
    // The steps above may have ended the call and taken its floor, which follow_slides would read.
    if (!call->is_over()) follow_slides(*call);
    return done;
}

Result open_presentation_channel(uint32_t connection, uint32_t bandwidth) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    call->media.slides_sent = bandwidth;
    return report_presentation(call->media) ? done : wrong_state;
}

// Zero bandwidth stands for sending no slides. This needs no floor, and closing what was never
// open is done as well.
Result close_presentation_channel(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    call->media.slides_sent = 0;
    report_presentation(call->media);
    return done;
}

Result send_conference_control(uint32_t connection, std::span<const std::byte> message) {
    const CallPtr call = call_with_floor(connection);
    if (!call) return wrong_state;
    std::string bytes(reinterpret_cast<const char*>(message.data()), message.size());
    return call->media.floor->right->send_conference_control(std::move(bytes)) ? done : wrong_state;
}

}  // namespace zan::sip
