/*
 * Keeps watch over the session of each talking call with one timer, `call.timer.next`.
 * `start_session_timer` and `answer_session_timer` settle the interval and who refreshes, and
 * `run` then sets the timer either to `refresh` or to `give_up`. The answer to a refresh comes to
 * `on_refreshed`, which starts the session afresh, asks again in another way, tries later by
 * `refresh_soon` or ends the call. An interval of 0 means that there is no session.
 */
#include "platform/sip/calls/session_timer.h"

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/modification.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

// In seconds. It is the floor for what we ask for and for how an agreed interval is run, and the
// least that we accept from others.
constexpr uint32_t shortest_session = 90;

uint32_t wanted_interval(const Call& call) {
    if (!settings.session_timer.is_on) return 0;
    // The largest wins: with 60 set and 120 demanded by the far end earlier, 120 is asked for;
    // with neither above 90, 90.
    return std::max({settings.session_timer.expires, call.timer.shortest.seconds, shortest_session});
}

void refresh(Call& call);

void end_session(Call& call) {
    hang_up(call);
    report_end(call, 408);
}

void give_up(Call& call) {
    // Both may still hear each other, though a server between them is down. Those who help aren't left in any case.
    if (call.start.is_for_help || call_control.hears_far_end(call.app()))
        return call.timer.next.start(seconds(shortest_session / 3), [&call] { refresh(call); });
    LOG_WARNING("nothing was heard from the far end of call %u for too long", call.id);
    end_session(call);
}

// A refusal says at least that the far end is there, so the call goes on; but its session isn't any longer for it. One
// that can't be reached may be back before it is over.
void refresh_soon(Call& call, const Answer& refusal) {
    const milliseconds left = call.timer.over_at - timers::now();
    const bool has_run_out = left <= left.zero();
    // Without an interval `over_at` is the time that `tell_new_contact` has allowed for its
    // message; after it nothing is tried any more, and the call stays.
    if (has_run_out && !call.timer.interval) return;  // there is no session: the far end was only told where we are
    if (refusal.reached_nobody() && has_run_out) return give_up(call);
    const seconds interval(std::max(call.timer.interval, shortest_session));
    const seconds wish = refusal.retry_after();
    // With an interval of 1800 the next try is after 225 seconds, or after what the far end
    // wishes, but after 450 at the latest: a wish for 600 becomes 450.
    milliseconds pause = std::min(wish.count() ? wish : interval / 8, interval / 4);
    if (refusal.status == 491) pause = pause_after_crossing(call);
    // Not beyond the end of the session, so that the last try falls there and a further silence
    // leads to `give_up`.
    if (refusal.reached_nobody()) pause = std::min(pause, left);
    call.timer.next.start(pause, [&call] { refresh(call); });
}

void run(Call& call) {
    // A shorter agreed interval, say 60, is run as 90; 0 stays 0 and stops the timer.
    const uint32_t interval = call.timer.interval ? std::max(call.timer.interval, shortest_session) : 0;
    if (!interval) return call.timer.next.stop();
    call.timer.over_at = timers::now() + seconds(interval);
    // With 1800 we refresh after 900 seconds, which leaves time for more tries. If it is the far
    // end's turn, we wait until 32 seconds before the end, 1768; with 90 a third is less, and it
    // is 60.
    if (call.timer.we_refresh)
        call.timer.next.start(seconds(interval / 2), [&call] { refresh(call); });
    else
        call.timer.next.start(seconds(interval - std::min(interval / 3, 32u)), [&call] { give_up(call); });
}

void on_refreshed(Call& call, const Answer& answer) {
    // The call may have ended, or left `talking`, while the answer was on its way.
    if (!answer.is_final() || call.state != CallState::talking) return;
    if (answer.accepted()) return start_session_timer(call, *answer.message);
    if (answer.status == 422 && wants_longer_session(call, *answer.message)) return refresh(call);
    // A far end that doesn't know UPDATE gets a re-INVITE at once. Since `by_update` is off then,
    // the same refusal can't lead here again.
    if (call.timer.by_update && (answer.status == 405 || answer.status == 501)) {
        call.timer.by_update = false;
        return refresh(call);
    }
    // The far end no longer knows the dialog, so there is nothing left to refresh.
    if (answer.status == 481) return end_session(call);
    refresh_soon(call, answer);
}

// The far end may use the occasion to change something itself.
void take_news(Call& call, const Message& answer) {
    const auto description = description_in(answer);
    // Kept because `take_answer` changes the agreement: only the old streams show whether anything
    // has to follow.
    const Agreement before = call.media.agreed;
    const bool is_new = description && before.peer && description->text() != before.peer->text();
    if (is_new && take_answer(call.media, *description) == done && call.media.agreed.streams != before.streams)
        follow_agreement(call);
}

// The same description again says that nothing changes.
void refresh(Call& call) {
    // Two changes at the same time would cross. It is treated as if the far end had refused with
    // 491, and tried again after that pause.
    if (call.own_change || call.peer_change) return refresh_soon(call, {491, nullptr});
    Headers headers = abilities(call).add(place_of(call));
    add_session_timer(call, headers);
    const auto on_answer = [weak = call.weak_from_this()](const Answer& answer) {
        if (const CallPtr call = weak.lock()) on_refreshed(*call, answer);
    };
    // The UPDATE carries no description, so it needs neither `offered` nor `own_change`, and no
    // ACK.
    if (call.timer.by_update) {
        call.dialog->send("UPDATE", headers, {}, on_answer);
        return;
    }
    // A re-INVITE is a new offer, though it repeats what is agreed, and the answer to it is
    // measured against this.
    call.media.offered = call.media.agreed;
    call.own_change = call.dialog->send("INVITE", headers, sdp_body(call.media.agreed.own),
                                        [weak = call.weak_from_this()](const Answer& answer) {
                                            const CallPtr call = weak.lock();
                                            if (!call || !call->own_change) return;
                                            if (!answer.is_final()) return limit_own_change(*call);
                                            // The ACK and the look at `is_cancelled` both need the
                                            // request, so they come before `own_change` is reset.
                                            if (answer.accepted()) call->dialog->acknowledge(*call->own_change);
                                            const bool was_given_up = call->own_change->is_cancelled;
                                            call->own_change.reset();
                                            if (answer.accepted() && !call->is_over())
                                                take_news(*call, *answer.message);
                                            // Cleared like `own_change` before `on_refreshed`,
                                            // which may send the next refresh at once: with a
                                            // change still open that would only be put off.
                                            call->media.offered.reset();
                                            // Its end is also told by a server behind which nobody is left.
                                            const bool is_silent = was_given_up && !answer.accepted();
                                            on_refreshed(*call, is_silent ? Answer{408, nullptr} : answer);
                                            // Changes that had to wait for this one get their turn
                                            // last.
                                            send_waiting_change(*call);
                                        });
}

// By re-INVITE when it was set so, else as the far end allows.
void learn_way_to_refresh(Call& call, const Message& message) {
    constexpr uint32_t always_by_invite = 1;
    // A message without Allow leaves what was learnt before.
    if (!message.header("Allow").empty())
        call.timer.by_update =
            settings.session_timer.update_mode != always_by_invite && message.lists("Allow", "UPDATE");
}

// Without a far end that knows timers we ask all the same, so that a dead one is noticed.
bool asks_without_timer() { return settings.session_timer.is_on && !settings.lenient_session_timer; }

}  // namespace

void add_session_timer(const Call& call, Headers& headers) {
    const uint32_t interval = wanted_interval(call);
    if (!interval) return;
    // In the first request the far end may choose who refreshes. Later the present roles are
    // named, seen from this request, in which we are the "uac": "1800;refresher=uac" when we
    // refresh.
    const bool running = call.timer.interval != 0;
    headers.add("Session-Expires", std::to_string(interval) +
                                       (running ? call.timer.we_refresh ? ";refresher=uac" : ";refresher=uas" : ""));
    headers.add("Min-SE", std::to_string(std::max(call.timer.shortest.seconds, shortest_session)));
}

void start_session_timer(Call& call, const Message& answer) {
    const std::string_view agreed = answer.header("Session-Expires");
    call.timer.interval = first_number(agreed);
    // The request was ours, so "uas" is the far end. If nobody is named, we refresh.
    call.timer.we_refresh = !same(parameter(agreed, "refresher"), "uas");
    learn_way_to_refresh(call, answer);
    // The far end agreed on no session, so we run one by ourselves and have to do the asking.
    if (!call.timer.interval && asks_without_timer()) {
        call.timer.interval = wanted_interval(call);
        call.timer.we_refresh = true;
    }
    run(call);
}

Headers answer_session_timer(Call& call, const Message& request) {
    const std::string_view wish = request.header("Session-Expires");
    const bool far_end_knows = request.lists("Supported", "timer");
    learn_way_to_refresh(call, request);
    // Who says nothing of it during the call wants nothing changed.
    if (!wish.empty() || !call.timer.interval) {
        call.timer.interval = first_number(wish);
        // Our own interval steps in when the far end names none but knows timers, or when we ask
        // in any case. With timers switched off it is 0, and there is no session.
        if (!call.timer.interval && (far_end_knows || asks_without_timer()))
            call.timer.interval = wanted_interval(call);
        // Here the request was the far end's, so the roles are the other way round: "uas" is us.
        call.timer.we_refresh = same(parameter(wish, "refresher"), "uas");
    }
    // Who doesn't know timers won't refresh, whatever was kept from before.
    if (!far_end_knows) call.timer.we_refresh = true;
    run(call);
    if (!call.timer.interval) return {};
    Headers headers{{"Session-Expires", std::to_string(call.timer.interval) +
                                            (call.timer.we_refresh ? ";refresher=uas" : ";refresher=uac")}};
    // Demanded only of a far end that has said it supports timers; another couldn't meet it.
    if (far_end_knows) headers.add("Require", "timer");
    return headers;
}

void tell_new_contact(const Line& line) {
    // Goes through a copy, so that the list may change while its calls are being refreshed.
    for (const CallPtr& call : std::vector(all_calls())) {
        if (call->line != &line || call->state != CallState::talking) continue;
        // By UDP there is no connection to lose, and a direct call doesn't use the one to the
        // server.
        if (!call->dialog->is_through_server() || call->dialog->hop.transport == sip_udp) continue;
        // A call without a session gets 90 seconds in which `refresh_soon` may repeat the message;
        // one with a session keeps its own end.
        if (!call->timer.interval) call->timer.over_at = timers::now() + seconds(shortest_session);
        refresh(*call);
    }
}

bool is_session_too_short(const Message& request) {
    const std::string_view wish = request.header("Session-Expires");
    // 89 is refused and 90 accepted. Without the header nothing was asked for, so nothing is too
    // short.
    return !wish.empty() && first_number(wish) < shortest_session;
}

void refuse_short_session(uint64_t id) {
    answer_request(id, 422, "Session Interval Too Small", {{"Min-SE", std::to_string(shortest_session)}});
}

bool wants_longer_session(Call& call, const Message& answer) {
    // What is kept in `shortest` goes into both Session-Expires and Min-SE of the next request, so
    // the repeated one asks for enough.
    return call.timer.shortest.raise(first_number(answer.header("Min-SE")));
}

}  // namespace zan::sip
