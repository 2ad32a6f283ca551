// How fast the SIP stack is: from the wish to call to the packet, many lines at once, and under a flood of strangers.

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>

#include "support/sip_phone.h"
#include "support/telephone.h"

using namespace zan;
using namespace zan::test;
using Clock = std::chrono::steady_clock;

namespace {

double milliseconds_since(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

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
        const auto begin = Clock::now();
        alice.call(bob.host, CallAim::ip_address);
        const SipText invite = bob.expect("INVITE");
        times.push_back(milliseconds_since(begin));
        bob.reply(invite, 486, "Busy Here");
        bob.expect("ACK");
        alice.work();
    }
    print("SIP_StartCall to the INVITE at the other telephone:", times);
}

void lines() {
    SipPeer server;
    Telephone phone;
    for (uint32_t line = 0; line < sip_line_count; ++line) server.add_user(std::to_string(2000 + line), "secret");
    const auto begin = Clock::now();
    for (uint32_t line = 0; line < sip_line_count; ++line)
        phone.register_line(line, std::to_string(2000 + line), {server.host});
    while (phone.events.size() < sip_line_count) phone.work();
    std::printf("%-55s %.1f ms\n", "24 lines registered, each with its digest:", milliseconds_since(begin));
}

void flood() {
    SipPeer server, stranger(own_address(7));
    server.add_user("1001", "secret");
    Telephone phone;
    phone.register_line(0, "1001", {server.host});
    phone.hears("0 0 0");
    std::atomic<bool> stops = false;
    std::thread sender([&] {
        while (!stops) {
            for (int i = 0; i < 10; ++i)
                stranger.send(stranger.request("INVITE", "sip:1001@" + phone.address), phone.address);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    });
    std::vector<double> times;
    for (int i = 0; i < 250; ++i) {
        SipText message = server.request("MESSAGE", "sip:1001@" + phone.address);
        const auto begin = Clock::now();
        server.send(message.with_body("text/plain", "hello"), phone.address);
        server.expect("200");
        times.push_back(milliseconds_since(begin));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    stops = true;
    sender.join();
    print("the server's MESSAGE among 1,000 strange INVITEs a second:", times);
}

}  // namespace

int main() {
    calls();
    lines();
    flood();
}
