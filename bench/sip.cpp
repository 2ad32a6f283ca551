// How fast the SIP stack is: from the wish to call to the packet, many lines at once, under a flood of strangers, and
// with texts as long as anybody may send them.

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <functional>
#include <thread>
#include <vector>

#include "measuring.h"
#include "support/sip_phone.h"
#include "support/telephone.h"

using namespace zan;
using namespace zan::test;
using Clock = std::chrono::steady_clock;

namespace {

// Times the SIP stack through a telephone and peers that speak SIP to it on the same machine.
// calls(), lines() and flood() take the time on the wall, from an action to the message or events
// that answer it; the last two functions take processor time for reading very long texts. main()
// runs them one after the other, and each builds its own telephone and peers, so none depends on
// what another has left.
double milliseconds_since(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

// Works on a copy, so sorting doesn't disturb the caller's list, which mustn't be empty. Of 500
// times it prints those at index 250 and 475, and the last.
void print(const char* what, std::vector<double> times) {
    std::ranges::sort(times);
    std::printf("%-55s median %.2f ms, 95 %% under %.2f ms, worst %.2f ms\n", what, times[times.size() / 2],
                times[times.size() * 95 / 100], times.back());
}

void calls() {
    Telephone alice;
    SipPeer bob(own_address(3));
    while_waiting = nullptr;  // the peer's thread wakes us at once
    std::vector<double> times;
    for (int i = 0; i < 500; ++i) {
        // Covers the way from the wish to call until the peer has the INVITE in hand; the refusal
        // comes after the clock was read.
        const auto begin = Clock::now();
        alice.call(bob.host, CallAim::ip_address);
        const SipText invite = bob.expect("INVITE");
        times.push_back(milliseconds_since(begin));
        // Each call is refused and acknowledged, and the telephone works off the refusal, before
        // the next one begins. Otherwise calls would pile up and slow down the later rounds.
        bob.reply(invite, 486, "Busy Here");
        bob.expect("ACK");
        alice.work();
    }
    print("SIP_StartCall to the INVITE at the other telephone:", times);
}

void lines() {
    SipPeer server;
    Telephone phone;
    // The accounts are in place before the clock starts, numbered from 2000 on, one for each line.
    for (uint32_t line = 0; line < sip_line_count; ++line) server.add_user(std::to_string(2000 + line), "secret");
    // All lines ask first, and only then does the telephone work until it has as many events as
    // lines. So this is the time for all of them together, not for one after the other.
    const auto begin = Clock::now();
    for (uint32_t line = 0; line < sip_line_count; ++line)
        phone.register_line(line, std::to_string(2000 + line), {server.host});
    while (phone.events.size() < sip_line_count) phone.work();
    std::printf("%-55s %.1f ms\n", "24 lines registered, each with its digest:", milliseconds_since(begin));
}

void flood() {
    // The stranger has an address of its own, apart from the server at which the line is
    // registered.
    SipPeer server, stranger(own_address(7));
    server.add_user("1001", "secret");
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    // The registration has to be through before the flood begins, or it would compete with it.
    phone.hears("0 0 0");
    std::atomic<bool> stops = false;
    std::thread sender([&] {
        while (!stops) {
            // Ten at a time with a pause of 10 ms make at most 1,000 a second; sending itself
            // takes some time, too.
            for (int i = 0; i < 10; ++i)
                stranger.send(stranger.request("INVITE", "sip:1001@" + phone.address), phone.address);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    });
    std::vector<double> times;
    for (int i = 0; i < 250; ++i) {
        // Built before the clock starts: only sending, handling and the answer are measured.
        SipText message = server.request("MESSAGE", "sip:1001@" + phone.address);
        const auto begin = Clock::now();
        server.send(message.with_body("text/plain", "hello"), phone.address);
        server.expect("200");
        times.push_back(milliseconds_since(begin));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    // Stopped and joined before the function returns, since the thread uses the stranger and the
    // telephone of this function.
    stops = true;
    sender.join();
    print("the server's MESSAGE among 1,000 strange INVITEs a second:", times);
}

// While the call thread reads such a text nobody can call.
void print_reading(const char* what, const std::function<void()>& send_and_hear) {
    constexpr int times = 20;
    // The mean of 20 rounds: 0.1 s of processor time in all would be 5 ms each. send_and_hear has
    // to include the hearing, or the reading would fall outside the measurement.
    const double before = thread_seconds();
    for (int i = 0; i < times; ++i) send_and_hear();
    std::printf("%-55s %.2f ms\n", what, (thread_seconds() - before) * 1000 / times);
}

void long_way_of_a_call() {
    Telephone alice;
    SipPeer bob(own_address(3));
    alice.call(bob.host, CallAim::ip_address);
    const SipText invite = bob.expect("INVITE");
    // Built once and sent again in each round, so that making the long header isn't measured. A
    // provisional answer may come repeatedly, and the call stays as it is.
    const SipText ringing = bob.answer_to(invite, 180).add("History-Info", long_history());
    print_reading("a call that was forwarded 450 times, to read:", [&] {
        bob.send_back(invite, ringing);
        alice.hears("forwarded 7001 3000 from 449");
    });
}

void many_calls_of_a_colleague() {
    SipPeer server;
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    phone.hears("registered 0 0");
    sip::subscribe(0, event_contact, "8");
    // The telephone's own SUBSCRIBE is kept, because each NOTIFY below has to fit the subscription
    // that it opened.
    const SipText subscribe = server.expect("SUBSCRIBE");
    server.reply(subscribe, 200);
    // Opening tags of 8 characters follow the first 13 until 60,000 are reached: 7,499 of them,
    // 60,005 characters in all. None is closed, so each lies within the one before.
    std::string text = "<dialog-info>";
    while (text.size() < 60'000) text += "<dialog>";
    // Lives outside the function below, so that it goes on rising from round to round: within a
    // subscription a NOTIFY with a number that isn't higher would count as old.
    int number = 0;
    print_reading("7,000 calls of a watched colleague, to read:", [&] {
        SipText notify = server.request("NOTIFY", "sip:1001@" + phone.address);
        // The server speaks in the other direction now, so From and To change places. The server's
        // tag is added to its own side; together with the Call-ID this names the subscription.
        notify.set("To", subscribe.header("From")).set("From", subscribe.header("To") + ";tag=" + server.tag);
        notify.set("Call-ID", subscribe.header("Call-ID")).set("CSeq", std::to_string(++number) + " NOTIFY");
        notify.add("Event", subscribe.header("Event")).add("Subscription-State", "active;expires=300");
        server.send(notify.with_body("application/dialog-info+xml", text), phone.address);
        phone.hears("presence 0 8 2");
    });
}

}  // namespace

// One after the other, so that no measurement disturbs the next, and the address that two of them
// give their peer is free again.
int main() {
    calls();
    lines();
    flood();
    long_way_of_a_call();
    many_calls_of_a_colleague();
}
