/*
 * Tells servers that a user who has logged out is no longer reached at his former contacts, and
 * repeats it for up to an hour while they fail. Callers hand over a dialog and bindings; from then
 * on the entry in the list keeps itself going through its timer and its answers. It leaves the
 * list when a server accepts or refuses, when the time is up, or when the user returns, and then
 * the line gets the bindings back.
 */
#include "platform/sip/registrations/farewell.h"

#include <algorithm>
#include <iterator>
#include <list>
#include <utility>

#include "platform/sip/sip_api.h"
#include "platform/sip/wire/uri.h"
#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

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
    const OnAnswer on_answer = std::exchange(farewell.on_answer, nullptr);
    const std::function<void()> come_again = farewell.come_again;
    // A refusal isn't repeated, nor is a farewell whose user is back: a later try would unregister
    // him again.
    if (answer.server_failed() && !come_again && timers::now() < farewell.end) {
        farewell.next.start(farewell.pause, [&farewell] { send(farewell); });
        farewell.pause = std::min(2 * farewell.pause, longest_pause);
    } else {
        // This destroys the farewell, so what follows uses the copies made above.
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
    farewell.sent->user = farewell.bindings.back().user;
}

}  // namespace

void say_farewell(DialogPtr dialog, std::vector<Binding> bindings, OnAnswer on_answer) {
    // The list gives the entry a fixed place, which matters because the timer and the answer
    // handler keep a reference to it.
    Farewell& farewell = farewells.emplace_back();
    farewell.dialog = std::move(dialog);
    farewell.bindings = std::move(bindings);
    farewell.on_answer = std::move(on_answer);
    send(farewell);
}

void say_farewells_again() {
    for (Farewell& farewell : farewells) {
        if (!farewell.next.runs()) continue;
        farewell.next.stop();
        send(farewell);
    }
}

void forget_farewells() {
    for (const Farewell& farewell : farewells) farewell.sent->abandon();
    farewells.clear();
}

bool waits_for_farewells() {
    // One in its pause isn't waited for, however short the pause.
    return std::ranges::any_of(farewells,
                               [](const Farewell& farewell) { return !farewell.next.runs() && !farewell.come_again; });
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
            // The higher number goes on: with 9 in the farewell and 7 in the line's own dialog,
            // the next request must not be numbered as if 9 had never been sent.
            registration.dialog->cseq = std::max(registration.dialog->cseq, last);
        }
        std::ranges::copy(farewell->bindings, std::back_inserter(registration.bindings));
        farewell->sent->is_cancelled = true;
        // With this set, on_outcome tries no more, and an accepted farewell calls the line back to
        // register again.
        farewell->come_again = come_again;
        if (farewell->next.runs()) farewells.erase(farewell);
    }
}

}  // namespace zan::sip
