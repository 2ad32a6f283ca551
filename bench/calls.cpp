// One call after the other for a minute: what the service itself adds to a call's set-up, and whether anything stays.

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"

using namespace zan::test;
using Clock = std::chrono::steady_clock;

// Places one call at a time, lets the telephone answer, hangs up and waits for the destroy event
// before the next, until the given seconds have passed. Each round adds one time to each of two
// lists: from the start of the call until the telephone rings, and from its answer until the
// connected event. About every ten seconds a line tells memory, threads and descriptors, so growth
// shows while it runs; the two lists are summed up at the end. A call that can't be started, or an
// awaited event that doesn't come, ends the program with 1.
static double milliseconds_since(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

static long resident_kilobytes() {
    std::ifstream file("/proc/self/statm");
    long size = 0, resident = 0;
    file >> size >> resident;
    // statm counts in pages, here taken as 4 kB each: 2500 resident pages give 10000 kB.
    return resident * 4;
}

static long entries_of(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
}

static void print(const char* what, std::vector<double>& times) {
    // Sorts the caller's own list, which must not be empty. Of 200 times the median is then
    // element 100 and the 95 % limit element 190.
    std::ranges::sort(times);
    std::printf("%s: median %.2f ms, 95 %% under %.2f ms\n", what, times[times.size() / 2],
                times[times.size() * 95 / 100]);
}

int main(int count, char** arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const int seconds = count > 1 ? std::atoi(arguments[1]) : 70;
    Client alice;
    SipPhone bob;
    alice.set<uint32_t>(CALL_D_CFG_CALL_IPCALL_ENABLE, 1);

    std::puts(
        "A call that has ended is kept for 32 s, about 10 kB each: another telephone that it rang at may still "
        "answer,\n"
        "and lost packets are sent again. So memory grows for 32 s, to what the calls of that time need, and then no "
        "more.");
    std::vector<double> to_invite, to_connected;
    const auto start = Clock::now();
    for (int told = 0; told < seconds;) {
        uint32_t id = 0;
        auto begin = Clock::now();
        if (zan_call_start_call(&id, CALL_E_CALL_TYPE_AUDIO, bob.host.c_str()) != 0) return 1;
        SipLeg leg = bob.rings();
        to_invite.push_back(milliseconds_since(begin));

        begin = Clock::now();
        bob.answers(leg);
        if (!alice.next(CALL_E_EVT_CALL_CONNECTED)) return 1;
        to_connected.push_back(milliseconds_since(begin));

        zan_call_end_call(id);
        leg.is_hung_up_on();
        if (!alice.next(CALL_E_EVT_CALL_DESTROY)) return 1;

        // With told at 20 the next line is due after 30 s. This is looked at only between two
        // calls, so a line can come a little late.
        if (milliseconds_since(start) < (told + 10) * 1000) continue;
        told += 10;
        std::printf("%3d s: %6zu calls, %6zu kB in use, %6ld kB resident, %ld threads, %ld descriptors\n", told,
                    to_invite.size(), (mallinfo2().uordblks + mallinfo2().hblkhd) / 1024, resident_kilobytes(),
                    entries_of("/proc/self/task"), entries_of("/proc/self/fd"));
    }
    print("from zan_call_start_call to the INVITE", to_invite);
    print("from the 200 to event 6", to_connected);
}
