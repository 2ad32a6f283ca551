// Changes of a running call: hold and resume, more or less media, from either side.

#include "platform/sip/calls/modification.h"

#include <algorithm>
#include <utility>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/conference_focus.h"
#include "platform/sip/calls/remarks.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/calls/transfer.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

// ---- What this side wants

// Both sides say that something else has to be over first, each in its own words (RFC 3261, 14.2), and a server that it
// has too much to do.
uint32_t refusal_in(const Answer& answer, bool was_given_up) {
    constexpr uint32_t pending = 491, answer_got_lost = 504;
    if (was_given_up) return pending;                  // who waits on hold goes on waiting
    if (answer.status == 408) return answer_got_lost;  // for call control a 408 is the end
    const bool is_busy = answer.status == 500 || answer.status == 503;
    const bool may_ask_again = is_busy && answer.message && !answer.message->header("Retry-After").empty();
    return may_ask_again ? pending : answer.status;
}

void tell_result(Call& call, uint32_t result) {
    call.asks_until = {};
    call_control.change_result(call.app(), result, true);
}

// Both sides have asked at once, and have refused each other: neither user has to press once more for that.
bool asks_again(Call& call, const Answer& refusal) {
    constexpr seconds longest{10};
    if (refusal.status != 491) return false;
    const milliseconds pause = pause_after_crossing(call), now = timers::now();
    if (call.has_crossed && !call.asks_until.count()) call.asks_until = now + longest;
    if (now + pause > call.asks_until) return false;
    call.change_waits = true;
    call.patience.start(pause, [&call] { send_waiting_change(call); });
    return true;
}

// Call control knows one result at a time: when it wanted something else meanwhile, it waits for the answer to that.
void end_own_change(Call& call, uint32_t result) {
    call.change_waits ? send_waiting_change(call) : tell_result(call, result);
}

// Whoever still held the call wouldn't take our sound.
bool talks_both_ways(const Agreement& agreement) {
    return std::ranges::any_of(agreement.streams, [](const Stream& stream) {
        return stream.agreed && stream.kind == media::audio && stream.direction == send_and_receive;
    });
}

void on_answer(Call& call, CallChange change, const Answer& answer) {
    if (!call.own_change) return;
    if (!answer.is_final()) return limit_own_change(call);
    if (answer.accepted()) call.dialog->acknowledge(*call.own_change);
    const bool was_given_up = call.own_change->is_cancelled;
    call.own_change.reset();
    if (call.is_over()) return;
    if (!answer.accepted()) {
        call.media.offered.reset();  // what was agreed before goes on
        // When a server has waited in vain the far end may still be there. While it is heard, it is.
        const bool is_unanswered = answer.status == 408 && !answer.message && !was_given_up;
        const bool is_silent = is_unanswered && !call_control.hears_far_end(call.app());
        if (answer.status != 481 && !is_silent) {
            if (was_given_up || !asks_again(call, answer)) end_own_change(call, refusal_in(answer, was_given_up));
            return;
        }
        // The far end has forgotten the call, or is gone.
        tell_result(call, answer.status);
        hang_up(call);
        return report_end(call, answer.status);
    }
    call.dialog->learn_target(*answer.message);
    start_session_timer(call, *answer.message);
    const auto description = description_in(*answer.message);
    const bool fits = description && take_answer(call.media, *description) == done;
    if (call.is_over()) return;
    call.media.offered.reset();
    if (!fits) return end_own_change(call, 488);
    if (change == CallChange::resume && talks_both_ways(call.media.agreed)) call.held_by_peer = false;
    // Call control looks at what it asked for while it hears of the channels, so the result comes last.
    follow_agreement(call);
    if (!call.is_over()) end_own_change(call, 0);
    tell_recording(call);
}

Result send_change(Call& call) {
    // The far end would take the same version for a sign of life, and not ask its user again.
    call.media.renew_version();
    if (!make_offer(call.media, true)) return no_common_media;
    call.has_crossed = false;
    Headers headers = abilities(call).add(place_of(call));
    add_session_timer(call, headers);
    call.own_change =
        call.dialog->send("INVITE", headers, sdp_body(call.media.offered->own),
                          [weak = call.weak_from_this(), change = call.wanted_change](const Answer& answer) {
                              if (const CallPtr call = weak.lock()) on_answer(*call, change, answer);
                          });
    return done;
}

// ---- What the far end wants

bool wants_no_sound_from_us(const Description& description) {
    for (const MediaLine& line : description.media)
        if (line.kind == "audio" && line.port) return line.has_no_address() || !receives(line.direction);
    return false;
}

bool speaks(const Description& description) {
    return std::ranges::any_of(description.media, [](const MediaLine& line) {
        return line.kind == "audio" && line.port && sends(line.direction);
    });
}

CallChange wish_of(const Call& call, const std::optional<Description>& offer) {
    if (!offer) return CallChange::unknown;
    const auto& described = call.media.agreed.peer;
    const bool held_before = call.held_by_peer.value_or(described && wants_no_sound_from_us(*described));
    const bool held = wants_no_sound_from_us(*offer);
    if (held && !held_before) return CallChange::held_by_peer;
    if (!held && held_before) return CallChange::resumed_by_peer;
    if (call.start.aim == CallAim::intercom && described && !speaks(*described) && speaks(*offer))
        return CallChange::picked_up_by_peer;
    const bool picture_before = call.media.agreed.has(media::main_video);
    // Some offer a picture whenever they say something, also while they hold the call.
    if (offer->has_picture() && !picture_before) return held ? CallChange::of_media : CallChange::add_video;
    if (!offer->has_picture() && picture_before) return CallChange::remove_video;
    return CallChange::of_media;
}

// Nothing new: the far end only shows that it is still there.
bool only_refreshes(const Call& call, const std::optional<Description>& offer) {
    const auto& before = call.media.agreed.peer;
    return offer && before && offer->text() == before->text();
}

Headers answer_headers(Call& call, const Message& request) {
    Headers headers = abilities(call);
    headers.add("Contact", '<' + call.line->contact(call.dialog->hop) + '>');
    return headers.add(answer_session_timer(call, request));
}

// It is as the far end wants it.
void settle_peer_change(Call& call, const PeerChange& change) {
    if (change.offer) call.media.agreed = change.answer;
    const bool was_held = call.held_by_peer.value_or(false);
    call.held_by_peer = wants_no_sound_from_us(*call.media.agreed.peer);
    if (was_held && !*call.held_by_peer) returns_from_transfer(call);
    follow_agreement(call);
    if (!call.is_over()) call_control.change_result(call.app(), 0, false);
    if (!call.is_over()) tell_new_conference(call, *change.message);
    tell_recording(call);
    tell_portrait(call, *change.message);
}

void finish_peer_change(Call& call) {
    const PeerChange change = *std::exchange(call.peer_change, std::nullopt);
    call.repeat.stop();
    release_request(change.request);
    if (!change.is_settled) settle_peer_change(call, change);
}

// Whoever takes the user back listens already, and his ACK may get lost. Other changes wait for it: the far end sends
// in the old way until it has our answer.
void return_with_answer(Call& call) {
    PeerChange& change = *call.peer_change;
    const bool is_answered = change.was_accepted && change.offer && !change.is_settled;
    if (!is_answered || !call.held_by_peer.value_or(false) || wants_no_sound_from_us(*change.offer)) return;
    change.is_settled = true;
    settle_peer_change(call, PeerChange(change));
}

// Whoever asks for a change more has our last answer, though some servers bring its ACK later (RFC 5407).
void take_as_confirmation(Call& call, const Message& request) {
    if (call.state == CallState::accepted && call.offer) on_confirmed(call, request);
    const auto& change = call.peer_change;
    if (!change || !change->was_accepted || !change->offer || change->message->method != "INVITE") return;
    finish_peer_change(call);
    // What has waited for the ACK follows the answer to this request, or the change that it begins.
    call_thread::post([weak = call.weak_from_this()] {
        if (const CallPtr call = weak.lock()) send_waiting_change(*call);
    });
}

void end_unconfirmed_change(Call& call) {
    hang_up(call);
    report_end(call, 408);
}

}  // namespace

void limit_own_change(Call& call) {
    const auto& offer = call.media.offered;
    const bool user_decides = offer && offer->own.has_picture() && !call.media.agreed.has(media::main_video);
    call.patience.start(seconds(user_decides ? 60 : 16), [&call, change = call.own_change] {
        if (call.own_change == change) change->cancel();
    });
}

void send_waiting_change(Call& call) {
    if (!call.change_waits || call.is_over() || call.own_change || call.peer_change) return;
    call.change_waits = false;
    if (!call.asks_until.count()) {
        if (logged(send_change(call))) tell_result(call, 488);
        return;
    }
    // The far end may have changed the call itself meanwhile: what was to be asked needn't fit any more.
    call_control.may_ask_again(call.app());
    if (!call.own_change) call.asks_until = {};
}

milliseconds pause_after_crossing(const Call& call) {
    return milliseconds(call.incoming ? 10 * (random_number() % 201) : 2100 + 10 * (random_number() % 191));
}

void ask_again_later(uint64_t id) {
    answer_request(id, 500, "Server Internal Error", {{"Retry-After", std::to_string(1 + random_number() % 10)}});
}

void on_peer_change(Call& call, uint64_t id, const MessagePtr& message) {
    const bool is_update = message->method == "UPDATE";
    if (is_session_too_short(*message)) return refuse_short_session(id);
    const auto offer = description_in(*message);
    if (message->body && !offer)
        return answer_request(id, 415, "Unsupported Media Type", {{"Accept", "application/sdp"}});
    take_as_confirmation(call, *message);
    if (call.is_over()) return answer_request(id, 481, "Call/Transaction Does Not Exist");
    if (is_update && call.state != CallState::talking) return on_early_update(call, id, *message, offer);
    if (is_update && !offer) {
        call.dialog->learn_target(*message);
        tell_new_party(call, *message);
        if (call.is_over()) return answer_request(id, 481, "Call/Transaction Does Not Exist");
        return answer_request(id, 200, "OK", answer_headers(call, *message));
    }
    if (call.own_change || call.media.offered) {
        call.has_crossed = true;
        return answer_request(id, 491, "Request Pending");
    }
    if (call.peer_change || call.state != CallState::talking) return ask_again_later(id);
    call.dialog->learn_target(*message);
    tell_new_party(call, *message);
    if (call.is_over()) return answer_request(id, 481, "Call/Transaction Does Not Exist");

    call.peer_change.emplace(PeerChange{id, message, offer, false, {}, false});
    const ConferenceFocus from = focus_of(call, *message);
    if (only_refreshes(call, offer) && !moves_call(call, from)) {
        write_answer(call.media, call.media.agreed);
        call.peer_change->was_accepted = true;
        answer_request(id, 200, "OK", answer_headers(call, *message), sdp_body(call.media.agreed.own));
        if (is_update) {
            call.peer_change.reset();
            return;
        }
        call.peer_change->is_settled = true;
        return repeat_until_confirmed(call, id, end_unconfirmed_change);
    }

    const uint32_t result = call_control.change_request(call.app(), wish_of(call, offer), &from);
    // An INVITE can wait for the user; an UPDATE, and one that call control doesn't want, can't.
    const bool still_open = call.peer_change && call.peer_change->request == id && !call.peer_change->was_accepted;
    if (still_open && (result != 0 || is_update)) {
        answer_request(id, is_update && result == 0 ? 504 : 488,
                       is_update && result == 0 ? "Server Time-out" : "Not Acceptable Here");
        call.peer_change.reset();
        send_waiting_change(call);
    }
}

void on_peer_change_confirmed(Call& call, const Message& ack) {
    if (!call.peer_change || !call.peer_change->was_accepted) return;
    if (ack.cseq < call.peer_change->message->cseq) return;  // an earlier one, that was sent again
    if (!call.peer_change->offer) {                          // ours was the offer: the answer comes now
        const auto answer = description_in(ack);
        const bool fits = answer && take_answer(call.media, *answer) == done;
        if (call.is_over() || !call.peer_change) return;
        call.media.offered.reset();
        if (!fits) {
            hang_up(call);
            return report_end(call, 488);
        }
    }
    finish_peer_change(call);
    send_waiting_change(call);
}

Result modify_connection(uint32_t connection, CallChange change) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (call->state != CallState::talking) return wrong_state;
    if (call->peer_change && !call->peer_change->was_accepted) return wrong_state;  // the user has to answer it first
    call->wanted_change = change;
    const bool is_of_media =
        change == CallChange::of_media || change == CallChange::add_video || change == CallChange::remove_video;
    if (!is_of_media) call->is_held_privately = change == CallChange::hold_privately;
    call->change_waits = call->own_change || call->peer_change;
    if (!call->change_waits) return send_change(*call);
    return done;
}

Result accept_modification(uint32_t connection) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (!call->peer_change || call->peer_change->was_accepted) return wrong_state;
    PeerChange& change = *call->peer_change;
    const uint32_t error = change.offer              ? make_answer(call->media, *change.offer, change.answer)
                           : make_offer(call->media) ? done
                                                     : no_common_media;
    if (call->is_over()) return no_connection;
    if (error) {
        answer_request(change.request, 488, "Not Acceptable Here");
        call->peer_change.reset();
        send_waiting_change(*call);
        return error;
    }
    const Description& ours = change.offer ? change.answer.own : call->media.offered->own;
    answer_request(change.request, 200, "OK", answer_headers(*call, *change.message), sdp_body(ours));
    change.was_accepted = true;
    const bool is_confirmed = change.message->method == "UPDATE";
    if (!is_confirmed) repeat_until_confirmed(*call, change.request, end_unconfirmed_change);
    call_thread::post([weak = std::weak_ptr(call), is_confirmed] {
        const CallPtr call = weak.lock();
        if (!call || !call->peer_change || call->is_over()) return;
        if (!is_confirmed) return return_with_answer(*call);
        finish_peer_change(*call);
        send_waiting_change(*call);
    });
    return done;
}

Result reject_modification(uint32_t connection, uint32_t reason) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (!call->peer_change || call->peer_change->was_accepted) return wrong_state;
    constexpr uint32_t declined = 5;
    const uint64_t request = call->peer_change->request;
    if (reason == declined)
        answer_request(request, 603, "Decline");
    else if (call->asks_until.count())
        answer_request(request, 491, "Request Pending");  // ours comes first, and now
    else
        answer_request(request, 488, "Not Acceptable Here");
    call->peer_change.reset();
    send_waiting_change(*call);
    return done;
}

Result set_offered_capabilities(uint32_t connection, const MediaOffer& offer, bool new_srtp_key) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (offer.streams.size() < call->media.local->streams.size()) return no_record;  // each keeps its place
    call->media.local = std::make_shared<MediaOffer>(offer);
    if (new_srtp_key) call->media.renew_keys();
    if (call->state != CallState::offered || !call->offer) return done;
    // Call control learns what kind of call it is before the user does.
    Agreement preview;
    return compare(call->media, *call->offer, true, preview);
}

}  // namespace zan::sip
