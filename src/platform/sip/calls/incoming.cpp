// Calls that others place to this telephone.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/forwarding.h"
#include "platform/sip/calls/modification.h"
#include "platform/sip/calls/remarks.h"
#include "platform/sip/calls/session_timer.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr size_t most_calls = 100;
// The pauses double up to the longest: repetitions come after 500, 1500, 3500 and 7500 ms, then
// every 4000 ms until 31500. The next round would reach 35500, which is past patience, so it gives
// up then, after ten repetitions.
constexpr milliseconds first_repetition{500}, longest_pause{4000};
constexpr milliseconds patience{32000};  // until the far end must have confirmed

// Gives the first extension the caller insists on that isn't known here, or nothing. "timer, foo"
// gives "foo", which on_invite names in its 420.
std::string unsupported_extension(const Message& invite) {
    for (const std::string_view list : invite.all("Require"))
        for (std::string_view rest = list; !rest.empty();) {
            const std::string_view extension = trimmed(cut(rest, ','));
            if (!same(extension, "100rel") && !same(extension, "replaces") && !same(extension, "timer"))
                return std::string(extension);
        }
    return {};
}

// A new call has one answer to take, or one to give: `description` or none in it. An unreadable one is refused.
bool has_unreadable_body(const Message& invite, const std::optional<Description>& offer) {
    return invite.body && !offer;
}

// In the accepted state hang_up only notes that a BYE is owed, to be sent after the ACK. None will
// come, so it is sent here, after the end was reported, because send_owed_bye also lets go of the
// call.
void end_unconfirmed_call(Call& call) {
    LOG_WARNING("the caller of call %u never confirmed our answer", call.id);
    hang_up(call);
    report_end(call, 408);
    send_owed_bye(call);
}

// The call is still unanswered here, so it ends with a refusal and not with a BYE.
void end_unconfirmed_ringing(Call& call) {
    refuse(call, 504, "Server Time-out");
    report_end(call, 408);
}

// Each round starts call.repeat again with the next pause, so one stop of that timer ends the
// whole chain. waited is the sum of the pauses before this one.
void repeat_again(Call& call, uint64_t request, milliseconds pause, milliseconds waited, void (*give_up)(Call&)) {
    call.repeat.start(pause, [&call, request, pause, waited, give_up] {
        if (waited + pause >= patience) return give_up(call);
        repeat_answer(request);
        repeat_again(call, request, std::min(pause * 2, longest_pause), waited + pause, give_up);
    });
}

}  // namespace

// Serves a ringing that must be confirmed as well as the final answer. Both use the call's one
// timer; give_up decides how the call ends if nobody confirms.
void repeat_until_confirmed(Call& call, uint64_t request, void (*give_up)(Call&)) {
    repeat_again(call, request, first_repetition, {}, give_up);
}

// A request of 0 means that nothing is left to answer. on_invite looks at it so as not to refuse a
// second time.
void refuse(Call& call, uint32_t status, const char* reason, const Headers& headers) {
    answer_request(call.request, status, reason, headers);
    call.request = 0;
}

// Whatever can be rejected from the message alone is rejected before new_call, so there is no call
// to forget on those ways out.
void on_invite(Line& line, uint64_t id, const MessagePtr& message) {
    const auto reject = [id](uint32_t status, const char* reason, const Headers& headers = {}) {
        answer_request(id, status, reason, headers);
    };
    if (live_calls() >= most_calls) return reject(486, "Busy Here");
    if (const std::string unknown = unsupported_extension(*message); !unknown.empty())
        return reject(420, "Bad Extension", {{"Unsupported", unknown}});
    if (is_session_too_short(*message)) return refuse_short_session(id);
    const auto offer = description_in(*message);
    if (has_unreadable_body(*message, offer))
        return reject(415, "Unsupported Media Type", {{"Accept", "application/sdp"}});
    CallPtr replaced;
    if (const std::string_view replaces = message->header("Replaces"); !replaces.empty())
        if (replaced = call_replaced_by(replaces); !replaced) return reject(481, "Call/Transaction Does Not Exist");
    // Who picks up a call that rings comes too late for one that was answered.
    if (replaced && replaced->state != CallState::calling && has_parameter(message->header("Replaces"), "early-only"))
        return reject(486, "Busy Here");

    // The call must be complete before call control hears of it, since that may ring, answer or
    // refuse it before incoming_call returns.
    const CallPtr call = new_call(line);
    call->incoming = true;
    call->state = CallState::offered;
    call->request = id;
    call->message = message;
    call->dialog = std::make_shared<Dialog>(line.id, *message);
    call->offer = offer;
    call->media.over_tls = message->source.transport == sip_tls;
    call->media.address = own_address_for(message->source);
    learn_product(*call, *message);

    ConnectionInfo info = connection_info(*call, *message);
    if (replaced) {
        info.is_replacing = true;
        info.replaced_call = replaced->app();
    }
    // Anything but 0 means that call control doesn't want the call. It is refused here only if its
    // request is still open and it isn't over already.
    if (call_control.incoming_call(info) != 0 && call->request && !call->is_over()) {
        refuse(*call, 486, "Busy Here");
        return forget(*call);
    }
    if (info.is_forwarded && !call->is_over()) tell_forwarding(*call, *message);
    tell_portrait(*call, *message);
}

// Several may be given, each in the words of another network.
static bool was_answered_elsewhere(const Message& cancel) {
    // cut takes the protocol off and leaves the parameters in reason, so it has to come first.
    // "SIP;cause=200" counts; "SIP;cause=486" doesn't, nor does any cause given under another
    // protocol.
    return std::ranges::any_of(cancel.all("Reason"), [](std::string_view reason) {
        return same(trimmed(cut(reason, ';')), "SIP") && parameter(reason, "cause") == "200";
    });
}

void on_invite_cancelled(uint64_t id, const MessagePtr& cancel) {
    // The id may belong to a change within a call or to the call's first invitation. The copied
    // list holds the call while its end is reported.
    for (const CallPtr& call : std::vector(all_calls())) {
        if (call->peer_change && call->peer_change->request == id) {
            if (call->peer_change->was_accepted) return;  // the answer is on its way, and counts
            answer_request(id, 487, "Request Terminated");
            // The change is gone before call control hears of it, and only then may a change of
            // our own that had to wait be sent.
            call->peer_change.reset();
            call_control.change_withdrawn(call->app());
            return send_waiting_change(*call);
        }
        // A call that was already accepted is passed over: the cancellation came too late for it.
        if (call->request != id || call->state != CallState::offered) continue;
        refuse(*call, 487, "Request Terminated");
        if (was_answered_elsewhere(*cancel)) call_control.answered_elsewhere(call->app());
        report_end(*call, 487);
        return;
    }
}

// The caller may take his time to confirm it, and is to hear the first word. Whose call is replaced talks until then.
static bool flows_with_answer(const Call& call) { return call.offer && call.message->header("Replaces").empty(); }

void on_confirmed(Call& call, const Message& ack) {
    // This side hung up between its answer and this ACK. Now the BYE may go, and nothing is
    // connected any more.
    if (call.owes_bye) return send_owed_bye(call);
    // The far end sends its ACK again when our answer reaches it twice. Only the first finds the
    // call accepted.
    if (call.state != CallState::accepted) return;
    call.repeat.stop();
    release_request(call.request);
    call.request = 0;
    // Must be set before the answer is looked at: if that doesn't fit, hang_up sends a BYE only to
    // a call that is talking. In the accepted state it would wait for the ACK that is being read
    // here.
    call.state = CallState::talking;
    if (!call.offer) {  // ours was the offer
        const auto answer = description_in(ack);
        const bool fits = answer && take_answer(call.media, *answer) == done;
        // Call control may have hung up while the answer was taken, and has then nothing more to
        // hear.
        if (call.is_over()) return;
        if (!fits) {
            hang_up(call);
            return report_end(call, 488);
        }
        call.media.offered.reset();
    }
    const ConnectionInfo info = connection_info(call, *call.message);
    // Where media may flow with the answer, answer_connection has already allowed the channels,
    // and they are now brought in line with the agreement. Otherwise this is the first time they
    // may open.
    flows_with_answer(call) ? follow_agreement(call) : call_control.may_open_channels(call.app());
    if (!call.is_over()) call_control.connected(call.app(), info);
    tell_recording(call);
    // The call that this one takes the place of has nothing more to say.
    if (const std::string_view replaces = call.message->header("Replaces"); !replaces.empty())
        if (const CallPtr replaced = call_replaced_by(replaces)) call_control.replaced(replaced->app());
}

Result alert_connection(uint32_t connection, uint32_t call_id, bool queued, const char* text) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (call->state != CallState::offered) return wrong_state;
    call->media.call = call_id;
    Headers headers = abilities(*call);
    headers.add("Contact", '<' + call->line->contact(call->message->source) + '>');
    if (text && *text) headers.add("Subject", text);
    // Only the first ringing asks to be confirmed. Once our_reliable has a number, later ones are
    // sent without.
    const bool must_be_confirmed = call->message->lists("Require", "100rel") && call->our_reliable == 0;
    if (must_be_confirmed) {
        // From 1 to 10000, because 0 stands for no number given. on_prack compares it with the
        // first number in RAck.
        call->our_reliable = 1 + random_number() % 10000;
        headers.add("Require", "100rel").add("RSeq", std::to_string(call->our_reliable));
    }
    const bool says_queued = queued && !settings.never_says_queued;
    answer_request(call->request, says_queued ? 182 : 180, says_queued ? "Queued" : "Ringing", headers);
    if (must_be_confirmed) repeat_until_confirmed(*call, call->request, end_unconfirmed_ringing);
    return done;
}

// With an offer in the invitation this sends the answer to it, and both sides agree at once.
// Without one it sends an offer of its own, and the far end's answer comes with the ACK, in
// on_confirmed.
Result answer_connection(uint32_t connection, uint32_t call_id) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (call->state != CallState::offered) return wrong_state;
    call->media.call = call_id;

    if (call->offer) {
        Agreement answer;
        // On an error nothing has been sent and the call is still offered, so it can yet be
        // refused or diverted.
        if (const uint32_t error = make_answer(call->media, *call->offer, answer)) return error;
        if (call->is_over()) return wrong_state;  // call control has hung up meanwhile
        call->media.agreed = std::move(answer);
    } else if (!make_offer(call->media)) {
        return no_common_media;
    }
    const Description& ours = call->offer ? call->media.agreed.own : call->media.offered->own;
    Headers headers = abilities(*call);
    headers.add("Contact", '<' + call->line->contact(call->message->source) + '>');
    headers.add(answer_session_timer(*call, *call->message));
    answer_request(call->request, 200, "OK", headers, sdp_body(ours));
    // From here until the ACK comes, hang_up only notes that a BYE is owed.
    call->state = CallState::accepted;
    repeat_until_confirmed(*call, call->request, end_unconfirmed_call);
    // A call that replaces another waits for the ACK, as does one whose offer is ours and has no
    // answer yet.
    if (flows_with_answer(*call)) call_control.may_open_channels(call->app());
    return done;
}

Result divert_connection(uint32_t connection, const char* number, DivertReason why) {
    const CallPtr call = find_call(connection);
    if (!call) return no_connection;
    if (call->state != CallState::offered) return wrong_state;
    HostPort parts;
    // Only what can be read as an address, and not as a name, is called directly. All else is
    // taken as a number to dial.
    const bool is_telephone = parse_host_port(number, &parts) == done && parts.type != HostPort::name;
    const auto target =
        destination_of(*call->line, text_or_empty(number), is_telephone ? CallAim::ip_address : CallAim::normal);
    // A number leads nowhere without a server that knows it.
    if (!target || !Uri::parse(target->uri).valid()) return bad_text;
    // In the order of DivertReason, whose value is the index: 1 gives "user-busy". A new reason
    // there needs its word here.
    constexpr const char* reasons[] = {"unconditional", "user-busy", "no-answer", "deflection"};
    refuse(*call, 302, "Moved Temporarily",
           {{"Contact", '<' + target->uri + '>'},
            {"Diversion", '<' + call->line->uri() + ">;reason=" + reasons[as_number(why)]}});
    forget(*call);
    return done;
}

}  // namespace zan::sip
