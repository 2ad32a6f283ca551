/*
 * Ends a line's registration by sending its servers a REGISTER that lets the noted contacts expire
 * at once. Each such farewell lives in a list of its own, with a copied dialog and the bindings,
 * so it can be repeated after the line has been cleared for somebody else. A logout tells the
 * servers that the bindings name, waits for one of them, and then clears the line and tells call
 * control. If the same user comes back first, his farewells are handed back to the line, so that
 * its next request continues their numbering.
 */
#include "platform/sip/registrations/deregistration.h"

#include <algorithm>
#include <iterator>
#include <list>
#include <set>
#include <utility>

#include "platform/signalling/signalling_events.h"
#include "platform/sip/calls/call.h"
#include "platform/sip/messages/publication.h"
#include "platform/sip/registrations/local_address.h"
#include "platform/sip/registrations/registration.h"
#include "platform/sip/registrations/way_to_server.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/settings.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

constexpr seconds patience_when_forced{2};
constexpr seconds patience_at_the_end{8};  // for the answer to a deregistration
constexpr seconds first_pause{1}, longest_pause{30};
constexpr seconds longest_registration{3600};  // then the server has forgotten him by itself

struct Farewell {
    DialogPtr dialog;
    std::vector<Binding> bindings;
    OnAnswer on_answer;
    std::function<void()> come_again;  // he is back
    milliseconds end = timers::now() + longest_registration;
    seconds pause = first_pause;
    SentPtr sent;
    Timer next;  // while it doesn't run, an answer has to come
};
std::list<Farewell> farewells;

void send(Farewell& farewell);

void on_outcome(Farewell& farewell, const Answer& answer) {
    // Both callbacks are taken out first, because the entry that holds them may be gone below.
    // Emptied, on_answer hears the first outcome and no later one.
    const OnAnswer on_answer = std::exchange(farewell.on_answer, nullptr);
    const std::function<void()> come_again = farewell.come_again;
    if (answer.server_failed() && !come_again && timers::now() < farewell.end) {
        farewell.next.start(farewell.pause, [&farewell] { send(farewell); });
        // The pauses run 1, 2, 4, 8, 16 and then 30 seconds, until the hour is over.
        farewell.pause = std::min(2 * farewell.pause, longest_pause);
    } else {
        // From here on the reference is dead; only the local copies may be used.
        farewells.remove_if([&](const Farewell& other) { return &other == &farewell; });
    }
    if (come_again && answer.accepted()) come_again();
    if (on_answer) on_answer(answer);
}

void send(Farewell& farewell) {
    Headers headers;
    for (const Binding& binding : farewell.bindings) headers.add("Contact", '<' + binding.contact + ">;expires=0");
    headers.add("Expires", "0");
    farewell.sent = farewell.dialog->send("REGISTER", headers, {}, [&farewell](const Answer& answer) {
        if (answer.is_final()) on_outcome(farewell, answer);
    });
    // The bindings must not be empty. The request gets the user that the last of them was
    // registered with.
    farewell.sent->user = farewell.bindings.back().user;
}

void say_farewell(DialogPtr dialog, std::vector<Binding> bindings, OnAnswer on_answer) {
    Farewell& farewell = farewells.emplace_back();
    farewell.dialog = std::move(dialog);
    farewell.bindings = std::move(bindings);
    farewell.on_answer = std::move(on_answer);
    send(farewell);
}

// Needs a dialog and at least one binding at this server. The dialog is copied, since the line
// drops or reuses its own while the farewell goes on.
void withdraw_from(Line& line, uint32_t server, const OnAnswer& on_answer) {
    const auto dialog = std::make_shared<Dialog>(*line.registration.dialog);
    std::vector<Binding> bindings;
    std::ranges::copy_if(line.registration.bindings, std::back_inserter(bindings),
                         [server](const Binding& binding) { return binding.server == server; });
    dialog->hop = bindings.back().hop;
    dialog->target = line.server_uri(server);
    dialog->local = dialog->remote = '<' + line.uri_at(server) + '>';
    say_farewell(dialog, std::move(bindings), on_answer);
}

// Connections can't be closed one by one: it is done only when no other line needs them.
void close_connections_of(const Line& line) {
    for (const Line& other : lines)
        if (&other != &line && other.registration.dialog) return;
    if (line.transport() != sip_udp && live_calls() == 0) logged(listen_again(true));
}

void on_deregistered(Line& line, uint32_t result) {
    forget_registration(line);
    call_control.deregistered(line.id, Protocol::sip, result, 0);
    if (call_control.disconnects_after_deregistration(line.id)) close_connections_of(line);
}

}  // namespace

Result unregister_line(uint32_t account, bool force) {
    if (account >= sip_line_count) return no_line;
    Line& line = lines[account];
    Registration& registration = line.registration;
    registration.next.stop();
    end_attempt(registration);
    withdraw_publication(line);
    registration.state = deregistering;
    if (registration.bindings.empty()) {
        // With nothing to take back the line is cleared and reported all the same, by way of the
        // call thread and not within this call.
        call_thread::post([&line] { on_deregistered(line, 0); });
        return done;
    }
    force |= listening.addresses.empty();  // nobody hears it yet

    // The one that has the line counts; the others are told, and nobody waits for them.
    std::set<uint32_t> others;
    for (const Binding& binding : registration.bindings) others.insert(binding.server);
    // With bindings at servers 0 and 1 and the line at 1, server 0 is told in passing and 1 is
    // waited for. If the line's server has no binding, the highest number is taken.
    const uint32_t last = others.contains(registration.server) ? registration.server : *others.rbegin();
    others.erase(last);
    for (const uint32_t server : others) withdraw_from(line, server, nullptr);
    withdraw_from(line, last, [&line, force, mine = registration.generation](const Answer& answer) {
        // on_deregistered starts a new generation and stops the timer, so whichever comes first,
        // answer or time-out, ends it once. A failed answer ends the wait too, while the farewell
        // goes on trying.
        if (mine != line.registration.generation || !answer.is_final()) return;
        on_deregistered(line, answer.accepted() || force ? 0 : answer.status);
    });
    registration.no_answer.start(force ? patience_when_forced : patience_at_the_end,
                                 [&line, force] { on_deregistered(line, force ? 0 : 408); });
    return done;
}

// Unlike unregister_line it waits for no answer and doesn't tell call control.
Result shut_line_down(uint32_t account) {
    if (account >= sip_line_count) return no_line;
    withdraw_registration(lines[account]);
    logged(suspend_subscriptions(account));
    forget_publications(&lines[account]);
    close_connections_of(lines[account]);
    return done;
}

void withdraw_registration(Line& line) {
    std::set<uint32_t> servers;
    for (const Binding& binding : line.registration.bindings)
        if (binding.is_confirmed) servers.insert(binding.server);
    // This must come before the line is cleared: the farewells copy its dialog and bindings.
    for (const uint32_t server : servers) withdraw_from(line, server, nullptr);
    forget_registration(line);
}

void forget_registration(Line& line) {
    Registration& registration = line.registration;
    registration.next.stop();
    registration.renewal.stop();
    registration.watch.stop();
    end_attempt(registration);
    registration.dialog = nullptr;
    registration.refused.reset();
    registration.state = unregistered;
    registration.asked_for = registration.only_refreshes = false;
    registration.server = registration.failure = 0;
    registration.machine = {};
    registration.bindings.clear();
    registration.corrects_contact = false;
    line.outside.clear();
    forget_way_to_server(line);
}

void say_farewells_again() {
    for (Farewell& farewell : farewells) {
        // The others have a request under way, and its answer decides what follows.
        if (!farewell.next.runs()) continue;
        farewell.next.stop();
        send(farewell);
    }
}

void forget_farewells() {
    // Their answers would reach entries that are gone.
    for (const Farewell& farewell : farewells) farewell.sent->abandon();
    farewells.clear();
}

// One that has only started again takes it a moment later. Who refuses twice isn't waited for.
bool waits_for_farewells() {
    return std::ranges::any_of(farewells, [](const Farewell& farewell) {
        // After the first failure pause has become 2 seconds, which still counts as soon; after
        // the second it is 4.
        const bool is_said_soon = farewell.pause <= 2 * first_pause;
        return !farewell.come_again && (is_said_soon || !farewell.next.runs());
    });
}

bool has_left(const std::string& number) {
    return std::ranges::any_of(farewells, [&](const Farewell& farewell) {
        return !farewell.come_again && Uri::parse(farewell.bindings.back().contact).user == number;
    });
}

void take_farewell_back(Line& line, const std::function<void()>& come_again) {
    Registration& registration = line.registration;
    for (auto next = farewells.begin(); next != farewells.end();) {
        const auto farewell = next++;
        if (farewell->come_again || farewell->dialog->local != '<' + line.uri() + '>') continue;
        // Servers tell by the numbers of a dialog what was said last. That of another line has another user by now.
        if (farewell->dialog->line == line.id) {
            const uint32_t last = registration.dialog ? registration.dialog->cseq : 0;
            registration.dialog = farewell->dialog;
            registration.dialog->cseq = std::max(registration.dialog->cseq, last);
        }
        // Back with the line, the old contacts are named in its next REGISTER with an expiry of 0.
        std::ranges::copy(farewell->bindings, std::back_inserter(registration.bindings));
        farewell->sent->is_cancelled = true;
        farewell->come_again = come_again;
        // In a pause nothing is on its way, so there is no answer to keep the entry for.
        if (farewell->next.runs()) farewells.erase(farewell);
    }
}

}  // namespace zan::sip
