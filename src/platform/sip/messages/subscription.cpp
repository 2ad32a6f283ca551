/*
 * Keeps a list of subscriptions and carries each through asking, refreshing, news and ending. A
 * public call finds or makes the entry, subscribe() sends the question, on_answer() sorts the
 * outcome into accepted, begun anew or refused, and a timer leads back to subscribe(). NOTIFYs
 * enter by on_notify(), which passes the news on and may end or restart an entry. Without a
 * dialog, the next question starts a new subscription at the server; with one, it refreshes the
 * old. Call control hears of outcomes through the table of packages.
 */
#include "platform/sip/messages/subscription.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "common/log.h"
#include "common/text.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/calls/sender.h"
#include "platform/sip/messages/colleague_list.h"
#include "platform/sip/messages/notices.h"
#include "platform/sip/messages/user_data.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"
#include "platform/sip/wire/text.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

using SubscriptionPtr = std::shared_ptr<Subscription>;

// Owns the subscriptions, oldest first. Timers and answers to subscribe() hold them weakly, so an
// entry taken out of here isn't asked for again. Only the farewell in unsubscribe() keeps its own
// alive.
std::vector<SubscriptionPtr> subscriptions;

constexpr uint32_t usual_time = 300;   // s
constexpr uint32_t seizing_time = 15;  // a line isn't kept from others for longer without a word
constexpr seconds pause_after_failure{60};

using Outcome = void (*)(const Subscription&, uint32_t result);

// These templates turn a member of SignallingEvents into a plain function of type Outcome, so that
// the table can hold members with different arguments side by side.
template <auto notice>
void tell(const Subscription& subscription, uint32_t result) {
    (call_control.*notice)(subscription.line->id, result);
}
template <auto notice>
void tell_line(const Subscription& subscription, uint32_t result) {
    (call_control.*notice)(subscription.line->id, subscription.shared_line, result);
}
template <auto notice>
void tell_number(const Subscription& subscription, uint32_t result) {
    (call_control.*notice)(subscription.line->id, subscription.number.c_str(), result);
}
// Fills the places in the table where nobody is told, so that callers needn't test for null.
void tell_nobody(const Subscription&, uint32_t) {}

struct Package {
    SubscribedEvent event;
    const char* name;
    const char* accepts;
    Outcome on_subscribed, on_unsubscribed;
};

// Looked up by event, not by name: two events share "dialog" and two share "presence", and they
// differ in whom they tell.
constexpr Package packages[] = {
    {event_presence, "presence", "application/pidf+xml", tell_nobody, tell_nobody},
    {event_message_summary, "message-summary", "application/simple-message-summary",
     tell<&SignallingEvents::messages_subscribed>, tell_nobody},
    {event_registration, "reg", "application/reginfo+xml", tell_nobody, tell_nobody},
    {event_service_rights, "service-right", "application/xml", tell<&SignallingEvents::service_rights_subscribed>,
     tell_nobody},
    {event_shared_lines, "call-info", "", tell<&SignallingEvents::shared_lines_subscribed>,
     tell<&SignallingEvents::shared_lines_unsubscribed>},
    {event_line_seize, "line-seize", "", tell_line<&SignallingEvents::line_seize_subscribed>,
     tell_line<&SignallingEvents::line_seize_unsubscribed>},
    {event_contact, "dialog", "application/dialog-info+xml", tell_number<&SignallingEvents::contact_subscribed>,
     tell_nobody},
    {event_contacts, "dialog", "application/dialog-info+xml", tell<&SignallingEvents::contacts_subscribed>,
     tell_nobody},
    {event_online, "presence", "application/pidf+xml", tell<&SignallingEvents::presence_subscribed>, tell_nobody},
    {event_directory, directory_package.data(), "application/xml", tell<&SignallingEvents::directory_subscribed>,
     tell_nobody},
    {event_authentication_type, "auth-type", "text/plain", tell_nobody, tell_nobody},
    {event_user_agent_profile, "ua-profile", "application/xml", tell<&SignallingEvents::user_agent_profile_subscribed>,
     tell_nobody},
    {event_check_sync, "check-sync", "", tell_nobody, tell_nobody},
    {event_call_completion, "call-completion", "application/call-completion",
     tell_number<&SignallingEvents::call_completion_subscribed>, tell_nobody},
};

// Null for an event that isn't in the table. The public subscribe() turns such events away before
// it makes an entry, which is why the others use the result without a test.
const Package* package_of(SubscribedEvent event) {
    const auto found = std::ranges::find(packages, event, &Package::event);
    return found == std::end(packages) ? nullptr : &*found;
}

// For these the number belongs to the identity: watching 2001 and 2002 makes two subscriptions.
bool is_about_a_number(SubscribedEvent event) {
    return event == event_presence || event == event_contact || event == event_call_completion;
}

// Whoever was told that it came to nothing doesn't expect it any more, and a seized line is kept from the others.
bool is_for_once(SubscribedEvent event) { return event == event_line_seize || event == event_call_completion; }

// What an event is about, besides the line.
struct Subject {
    uint32_t shared_line = 0;
    std::string number;
};

// Drops the number where it isn't part of the identity. event_contacts passes its list in that
// parameter, so a changed list still finds the subscription that exists.
Subject subject_of(SubscribedEvent event, const char* number, uint32_t shared_line) {
    return {shared_line, std::string(is_about_a_number(event) ? text_or_empty(number) : "")};
}

// The latest: an earlier one may still be ending.
SubscriptionPtr find(uint32_t line, SubscribedEvent event, const Subject& subject) {
    for (const SubscriptionPtr& subscription : subscriptions | std::views::reverse)
        if (subscription->line->id == line && subscription->event == event &&
            subscription->shared_line == subject.shared_line && subscription->number == subject.number)
            return subscription;
    return nullptr;
}

// Compares addresses, since an ending subscription and its successor may have the same subject.
// Whoever uses the subscription afterwards must hold a pointer of his own, as the list's may be
// the last.
void remove(const Subscription& subscription) {
    std::erase_if(subscriptions, [&](const SubscriptionPtr& other) { return other.get() == &subscription; });
}

// The time to ask for, in seconds. A seized line has its fixed 15; otherwise it's the account's
// time, or 300 where that is 0, but not less than the server demanded: 0 in the account and a
// demand of 600 give 600.
uint32_t wanted_time(const Subscription& subscription) {
    if (subscription.event == event_line_seize) return seizing_time;
    const uint32_t time = subscription.line->account.times.subscription_time;
    return std::max(time ? time : usual_time, subscription.shortest.seconds);
}

// For a 423, whose Min-Expires names the shortest time the server takes. If 300 was asked and 600
// is wanted, shortest is raised and the question can be put again. A wish no higher than what was
// asked gives false, and on_answer() then treats the 423 as a refusal instead of repeating the
// same question.
bool wants_longer_time(Subscription& subscription, const Message& answer) {
    const uint32_t wish = first_number(answer.header("Min-Expires"));
    return wish > wanted_time(subscription) && subscription.shortest.raise(wish);
}

void subscribe(const SubscriptionPtr& subscription);

void refresh_after(const SubscriptionPtr& subscription, seconds pause) {
    // Here a paused subscription is kept from being renewed, even if the answer to an earlier
    // question comes in after the pause.
    if (subscription->paused) return;
    // The timer is part of the subscription, so a strong pointer in its callback would keep the
    // subscription alive through itself.
    subscription->refresh.start(pause, [weak = std::weak_ptr(subscription)] {
        if (const SubscriptionPtr subscription = weak.lock()) subscribe(subscription);
    });
}

// One that lasted is wanted again at once. A server that ends each of them when it has begun is left in peace.
seconds pause_after_end(const Subscription& subscription) {
    // Needs state and since as they were while it lasted, so it must be called before the state is
    // changed. Ended 59 s after it was accepted, it waits 60 s; ended after an hour, 1 s.
    const bool has_lasted =
        subscription.state == registered && timers::now() - subscription.since >= pause_after_failure;
    return has_lasted ? seconds(1) : pause_after_failure;
}

// Serves both the first acceptance and each refresh; the state before the answer tells them apart.
void on_accepted(const SubscriptionPtr& subscription, const Answer& answer) {
    if (subscription->state != registered) {
        // Only the first answer names the server's side of the dialog. A refresh keeps since, so
        // that it counts from the beginning for pause_after_end().
        subscription->dialog->learn_from_answer(*answer.message);
        subscription->since = timers::now();
    } else {
        // Only a refresh within the same dialog clears the losses. A server that accepts new
        // subscriptions but forgets them each time thus lets the count grow, until
        // ask_whether_known() passes this one over.
        subscription->losses = 0;
    }
    subscription->state = registered;
    subscription->dialog->remote_cseq = 0;  // a server that has started again counts anew
    const seconds pause = answer.refresh_pause(wanted_time(*subscription));
    subscription->due = timers::now() + pause;
    refresh_after(subscription, pause);
    // Success is told once, and once more after a refusal was told. Ordinary refreshes stay
    // silent.
    const bool was_refused = std::exchange(subscription->told_refusal, false);
    if (!std::exchange(subscription->told, true) || was_refused)
        package_of(subscription->event)->on_subscribed(*subscription, 0);
}

// Who has started again without his registrations needn't look for a subscription: he has no such user.
bool has_forgotten_user(const Answer& refusal) {
    constexpr uint32_t unknown[] = {403, 404, 480};
    return std::ranges::count(unknown, refusal.status) != 0;
}

// Neither does it last, nor can it begin anew at once.
void on_refused(const SubscriptionPtr& subscription, const Answer& answer) {
    const Package& package = *package_of(subscription->event);
    const bool is_over = is_for_once(subscription->event);
    // The first refusal is told, later ones aren't. A subscription that isn't for once is tried
    // again, after 60 s or longer if the server says so, when its outcome was told before or when
    // the server failed. Otherwise it's removed, so a first 404 without server failure ends it.
    const bool was_told = std::exchange(subscription->told, true);
    if (!is_over && (was_told || answer.server_failed()))  // it worked before, or may work soon
        refresh_after(subscription, std::max(pause_after_failure, answer.retry_after()));
    else
        remove(*subscription);
    if (was_told && !is_over) return;
    // Lets on_accepted() tell a later success, although told is set already.
    subscription->told_refusal = true;
    LOG_INFO("line %u can't subscribe to %s: %u", subscription->line->id, package.name, answer.status);
    package.on_subscribed(*subscription, answer.status);
}

// Takes the dialog in which the question was asked, because the subscription may have dropped it
// or begun another by now. While it's being ended, unsubscribe() has an answer handler of its own,
// and this one keeps out.
void on_answer(const SubscriptionPtr& subscription, const DialogPtr& dialog, const Answer& answer) {
    if (!answer.is_final() || subscription->state == deregistering) return;
    if (subscription->dialog != dialog) {  // the server has ended it before its answer was here
        // on_notify() has dropped the dialog and settled what comes next, so the answer serves
        // only to tell an outcome that nobody has heard yet.
        if (!std::exchange(subscription->told, true))
            package_of(subscription->event)->on_subscribed(*subscription, answer.accepted() ? 0 : answer.status);
        return;
    }
    subscription->sent = nullptr;
    // Taken out before anything else happens, so that it's called once at most and doesn't stay
    // for the next question.
    const auto if_lost = std::exchange(subscription->if_lost, nullptr);
    if (answer.accepted()) return on_accepted(subscription, answer);
    if (answer.status == 423 && wants_longer_time(*subscription, *answer.message)) return subscribe(subscription);
    // Has to be worked out before the state changes below. A subscription that was never accepted
    // counts as due.
    const bool is_due = subscription->state != registered || timers::now() >= subscription->due;
    ++subscription->losses;
    // Without a message nobody has answered. As the server's time for it hasn't run out, the
    // subscription stays registered, keeps its dialog and is tried again in 60 s.
    if (!answer.message && subscription->told && !is_due) {  // it lasts on
        refresh_after(subscription, pause_after_failure);
        if (if_lost) if_lost(true);
        return;
    }
    // The password is proven only to the server itself: where a refresh goes further, it's a new subscription.
    const bool asks_for_password = answer.status == 401 || answer.status == 407;
    // A 481 to a refresh means that the server has lost it. Then, as with a password asked for
    // inside the dialog, the dialog is dropped and subscribe() builds a new one after a second or
    // more, without telling call control. The same answers to a first question are refusals.
    const bool begins_anew = subscription->state == registered &&
                             (answer.status == 481 || (asks_for_password && !dialog->remote_tag.empty()));
    subscription->state = unregistered;
    subscription->dialog = nullptr;
    if (begins_anew) {
        refresh_after(subscription, std::max(seconds(1), answer.retry_after()));
        if (if_lost && answer.status == 481) if_lost(false);
        return;
    }
    on_refused(subscription, answer);
    if (if_lost && has_forgotten_user(answer)) if_lost(false);
}

// Time 0 makes it a farewell; any other is a first question or a refresh.
Headers event_headers(const Subscription& subscription, uint32_t time) {
    const Package& package = *package_of(subscription.event);
    Headers headers{{"Event", package.name}, {"Expires", std::to_string(time)}};
    if (*package.accepts) headers.add("Accept", package.accepts);
    // A line is seized by its appearance, which the event's name alone doesn't say.
    if (subscription.event == event_line_seize)
        headers.add("Call-Info", subscription.line->appearance(subscription.shared_line));
    // Who unsubscribes sends no list.
    if (subscription.event == event_contacts) headers.add(headers_of_list(time ? subscription.colleagues : ""));
    return headers;
}

// What was asked before doesn't count any more. The server hasn't named that subscription yet, and would begin another
// one beside it: the first ends when nobody takes its news.
void forget_question(Subscription& subscription) {
    // Must run before subscribe() looks at the dialog, as it may drop it. A dialog with a remote
    // tag is known to the server and stays for the refresh.
    if (!subscription.sent) return;
    std::exchange(subscription.sent, nullptr)->abandon();
    if (subscription.dialog && subscription.dialog->remote_tag.empty()) subscription.dialog = nullptr;
}

// Asks for a new subscription or refreshes the old one, depending on whether there is a dialog. It
// can be called in the middle of either: the timer is stopped and an open question abandoned
// first, so that one question at most is under way.
void subscribe(const SubscriptionPtr& subscription) {
    Line& line = *subscription->line;
    subscription->is_suspended = false;
    subscription->refresh.stop();
    forget_question(*subscription);
    if (!subscription->dialog) {
        subscription->shortest.wishes = 1;
        subscription->is_new = true;
        subscription->dialog = std::make_shared<Dialog>(line.id);
        Dialog& dialog = *subscription->dialog;
        dialog.hop = line.server;
        dialog.route = line.service_route;
        // Without a number the line asks about itself, as for waiting messages; with one, about
        // that number.
        dialog.target = subscription->number.empty() ? line.uri() : uri_of_number(line.id, subscription->number);
        dialog.local = line.address();
        dialog.remote = '<' + dialog.target + '>';
    }
    // A refresh stays registered while it's under way. on_answer() and on_accepted() rely on this
    // to tell it from a first question.
    if (subscription->state != registered) subscription->state = registering;
    // The callback holds the dialog, to compare it with the one the subscription has when the
    // answer comes, but the subscription only weakly, so that an open question doesn't keep a
    // removed one alive.
    subscription->sent = subscription->dialog->send(
        "SUBSCRIBE", event_headers(*subscription, wanted_time(*subscription)),
        body_of_list(line, subscription->colleagues),
        [weak = std::weak_ptr(subscription), dialog = subscription->dialog](const Answer& answer) {
            if (const SubscriptionPtr subscription = weak.lock()) on_answer(subscription, dialog, answer);
        });
}

// With force the end is told as a success whatever the server says: a 500 is passed on as 500
// without it, as 0 with it.
void unsubscribe(const SubscriptionPtr& subscription, bool force) {
    subscription->refresh.stop();
    if (subscription->sent) subscription->sent->abandon();
    const Outcome tell_end = package_of(subscription->event)->on_unsubscribed;
    // The server has nothing to end, so nothing is sent. The end is posted, not told at once, so
    // that call control hears of it after its own call, as it would with an answer from the
    // server.
    if (!subscription->dialog || subscription->state == unregistered) {
        remove(*subscription);
        call_thread::post([subscription, tell_end] { tell_end(*subscription, 0); });
        return;
    }
    // The entry stays in the list until the final answer, so that on_notify() still knows the last
    // NOTIFY and answers it. find() may return it meanwhile, and the public subscribe() then makes
    // a new entry beside it.
    subscription->state = deregistering;
    subscription->is_suspended = false;
    subscription->dialog->send("SUBSCRIBE", event_headers(*subscription, 0), {},
                               [subscription, tell_end, force](const Answer& answer) {
                                   if (!answer.is_final()) return;
                                   subscription->state = unregistered;
                                   remove(*subscription);
                                   tell_end(*subscription, answer.accepted() || force ? 0 : answer.status);
                               });
}

}  // namespace

void forget_subscriptions() {
    // Abandons the open questions first. Nothing is sent to the servers and call control isn't
    // told.
    for (const SubscriptionPtr& subscription : subscriptions)
        if (subscription->sent) subscription->sent->abandon();
    subscriptions.clear();
}

void renew_suspended(const Line& line) {
    // Goes through a copy, so that a change to the list during sending can't upset the loop.
    // subscribe() clears is_suspended, so a second call doesn't ask again.
    for (const SubscriptionPtr& subscription : std::vector(subscriptions))
        if (subscription->line == &line && subscription->is_suspended) subscribe(subscription);
}

// Only marks them; state, dialog and timer stay. A timer that runs out first renews its
// subscription as usual and clears the mark. Paused ones aren't marked, as nobody wants them
// renewed.
void doubt_subscriptions(const Line& line) {
    for (const SubscriptionPtr& subscription : subscriptions)
        if (subscription->line == &line && subscription->state != deregistering)
            subscription->is_suspended = !subscription->paused;
}

static bool tells_whether_known(const Subscription& subscription, const Line& line) {
    constexpr SubscribedEvent events[] = {event_message_summary, event_presence, event_contact, event_online};
    return subscription.line == &line && subscription.state == registered &&
           std::ranges::count(events, subscription.event) != 0;
}

bool can_ask_whether_known(const Line& line) {
    return std::ranges::any_of(subscriptions, [&line](const SubscriptionPtr& subscription) {
        return tells_whether_known(*subscription, line);
    });
}

// Puts the question by renewing, ahead of time, the subscription that is due first: of two due in
// 40 s and 200 s, the one in 40 s. Those with an open question are left out, since subscribe()
// would abandon it. If none suits, nothing is sent and if_lost isn't called.
void ask_whether_known(const Line& line, OnLoss if_lost) {
    constexpr uint32_t most_losses = 3;  // else the server wants a new one each time
    SubscriptionPtr next;
    for (const SubscriptionPtr& subscription : subscriptions) {
        const bool suits =
            tells_whether_known(*subscription, line) && !subscription->sent && subscription->losses < most_losses;
        if (suits && (!next || subscription->due < next->due)) next = subscription;
    }
    if (!next) return;
    subscribe(next);
    // Marks the subscriptions before it tells of the loss, so that renew_suspended() finds them if
    // the line registers anew as a result.
    next->if_lost = [&line, tell = std::move(if_lost)](bool is_silent) {
        doubt_subscriptions(line);
        tell(is_silent);
    };
}

void print_subscriptions(TextPage& page) {
    for (const SubscriptionPtr& subscription : subscriptions)
        page.print("\r\nLine=%u, Event=%s, State=%u, Paused=%u", subscription->line->id,
                   package_of(subscription->event)->name, as_number(subscription->state),
                   uint32_t{subscription->paused});
}

// False leaves the NOTIFY unanswered for on_request() to deal with; true means that it has been
// answered here. The loop uses a copy, which keeps the subscription alive after remove().
bool on_notify(uint64_t id, const Message& message) {
    for (const SubscriptionPtr& subscription : std::vector(subscriptions)) {
        const DialogPtr dialog = subscription->dialog;
        if (!dialog || dialog->call_id != message.call_id || dialog->local_tag != message.to_tag) continue;
        if (!comes_the_way_of(*dialog, message)) return false;
        // Whom the server has brought us to speaks of what he was asked for, and of nothing else.
        const std::string_view event = message.header("Event");
        // Parameters after the semicolon don't count: "dialog;id=7" is compared as "dialog". The
        // server itself may send other events within a subscription, and they are passed on under
        // their own name.
        if (!same(trimmed(event.substr(0, event.find(';'))), package_of(subscription->event)->name) &&
            sender_of(*subscription->line, message) != Sender::server) {
            answer_request(id, 489, "Bad Event");
            return true;
        }
        answer_request(id, 200, "OK");
        if (dialog->remote_tag.empty()) dialog->learn_from_request(message);               // it overtook the answer
        // With 8 seen, 7 is answered but not told, as it would put old news over new; 8 itself
        // passes. Lenient settings let 7 through too.
        if (message.cseq < dialog->remote_cseq && !settings.lenient_numbers) return true;  // newer ones overtook it
        dialog->remote_cseq = message.cseq;
        if (subscription->state == deregistering) return true;  // nobody wants to know any more
        tell_notice(*subscription->line, event, message, subscription.get());
        const std::string_view state = message.header("Subscription-State");
        if (!message.ends_subscription()) return true;
        // The server has ended it; unless it says that this is for good, we come again.
        const std::string reason = parameter(state, "reason");
        const seconds wish(number(parameter(state, "retry-after")));
        // The server's retry-after goes first; without one, it depends on how long the
        // subscription lasted. This must come before the state is reset, since pause_after_end()
        // reads it.
        const seconds pause = wish.count() ? wish : pause_after_end(*subscription);
        subscription->state = unregistered;
        subscription->dialog = nullptr;
        if (is_for_once(subscription->event)) {
            remove(*subscription);  // the news said so already
        } else if (reason == "rejected" || reason == "noresource") {
            constexpr uint32_t gone = 410;
            remove(*subscription);
            // told isn't looked at here: call control learns of the end even if it was told of
            // success before.
            package_of(subscription->event)->on_subscribed(*subscription, gone);
        } else {
            // With the dialog gone, subscribe() starts a new one. told stays set, so its
            // acceptance isn't told again.
            refresh_after(subscription, pause);
        }
        return true;
    }
    return false;
}

// Asking again for what exists renews it in its own dialog and takes up the new list of
// colleagues. An entry that is just ending is left to end, and a new one takes its place.
Result subscribe(uint32_t account, SubscribedEvent event, const char* number, uint32_t shared_line) {
    if (account >= sip_line_count) return no_line;
    if (!package_of(event)) return not_built;
    Line& line = lines[account];
    if (!line.server || listening.addresses.empty()) return no_server;
    const Subject subject = subject_of(event, number, shared_line);
    // Presence is let through unchecked, as it may be the line's own, without a number.
    if (is_about_a_number(event) && event != event_presence && !destination_of(line, subject.number, CallAim::normal))
        return bad_text;

    SubscriptionPtr subscription = find(account, event, subject);
    if (!subscription || subscription->state == deregistering) {
        subscription = subscriptions.emplace_back(std::make_shared<Subscription>());
        subscription->line = &line;
        subscription->event = event;
        subscription->shared_line = subject.shared_line;
        subscription->number = subject.number;
    }
    if (event == event_contacts) subscription->colleagues = text_or_empty(number);
    // Clearing told has the outcome told to this caller too, even if the subscription has long
    // been running. It also lifts a pause.
    subscription->paused = subscription->told = subscription->told_refusal = subscription->callee_is_free = false;
    subscribe(subscription);
    return done;
}

Result unsubscribe(uint32_t account, SubscribedEvent event, bool force, const char* number, uint32_t shared_line) {
    const SubscriptionPtr subscription = find(account, event, subject_of(event, number, shared_line));
    if (!subscription) return no_subscription;
    unsubscribe(subscription, force);
    return done;
}

// Sends nothing: without a refresh, the server's hold on the line ends when its time runs out. The
// entry stays, so that it can be ended or seized again.
Result pause_line_seize(uint32_t account, uint32_t shared_line) {
    const SubscriptionPtr subscription = find(account, event_line_seize, {shared_line, {}});
    if (!subscription) return no_subscription;
    subscription->paused = true;
    subscription->refresh.stop();
    return done;
}

Result forget_line_seize(uint32_t account, uint32_t shared_line) {
    const SubscriptionPtr subscription = find(account, event_line_seize, {shared_line, {}});
    if (!subscription) return no_subscription;
    // Makes unsubscribe() take the way without a farewell: the entry goes at once and the end is
    // still told.
    subscription->state = unregistered;
    unsubscribe(subscription, true);
    return done;
}

Result subscribe_again(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    for (const SubscriptionPtr& subscription : std::vector(subscriptions))
        if (subscription->line->id == account && !subscription->paused && !subscription->is_suspended)
            subscribe(subscription);
    return done;
}

// Takes all subscriptions of the account from the server but keeps the entries, so that
// renew_suspended() can bring them back. Call control isn't told, and told stays set, so a return
// without trouble goes unnoticed.
Result suspend_subscriptions(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    for (const SubscriptionPtr& subscription : std::vector(subscriptions)) {
        if (subscription->line->id != account) continue;
        if (subscription->sent) subscription->sent->abandon();
        // The farewell has to go out while the dialog is there, since it's dropped below. Nobody
        // waits for its answer.
        subscription->refresh.stop();
        // The server that had it would go on telling a telephone that doesn't know it any more.
        if (subscription->state == registered)
            subscription->dialog->send("SUBSCRIBE", event_headers(*subscription, 0), {}, [](const Answer&) {});
        // Nobody keeps a line from the others that long.
        if (subscription->state == deregistering || subscription->event == event_line_seize) {
            remove(*subscription);
            continue;
        }
        subscription->state = unregistered;
        subscription->dialog = nullptr;
        subscription->is_suspended = !subscription->paused;
    }
    return done;
}

Result end_subscriptions(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    // unsubscribe() may take entries out of the list at once, hence the copy. Those already ending
    // are passed over, so that they get no second farewell.
    for (const SubscriptionPtr& subscription : std::vector(subscriptions))
        if (subscription->line->id == account && subscription->state != deregistering) unsubscribe(subscription, true);
    return done;
}

// Looks without a number, so a subscription about somebody's number isn't found. No entry counts
// as unregistered, not as an error.
Result get_line_seize_state(uint32_t account, SubscribedEvent event, uint32_t line, RegistrationState* state) {
    if (!state) return no_record;
    if (account >= sip_line_count) return no_line;
    const SubscriptionPtr subscription = find(account, event, {line, {}});
    *state = subscription ? subscription->state : unregistered;
    return done;
}

Result get_subscription_state(uint32_t account, SubscribedEvent event, RegistrationState* state) {
    return get_line_seize_state(account, event, 0, state);
}

}  // namespace zan::sip
