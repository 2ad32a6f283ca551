// A thousand calls one after the other: what the service itself adds to a call's set-up, and whether anything stays.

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
#include "zan_call/config.h"

using namespace zan::test;
using Clock = std::chrono::steady_clock;

static double milliseconds_since(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

static long resident_kilobytes() {
    std::ifstream file("/proc/self/statm");
    long size = 0, resident = 0;
    file >> size >> resident;
    return resident * 4;
}

static long entries_of(const char* folder) {
    return std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
}

static void print(const char* what, std::vector<double>& times) {
    std::ranges::sort(times);
    std::printf("%s: median %.2f ms, 95 %% under %.2f ms\n", what, times[times.size() / 2],
                times[times.size() * 95 / 100]);
}

int main(int count, char** arguments) {
    const int calls = count > 1 ? std::atoi(arguments[1]) : 1000;
    Client alice;
    SipPhone bob;
    alice.set<uint32_t>(CALL_D_CFG_CALL_IPCALL_ENABLE, 1);

    std::vector<double> to_invite, to_connected;
    for (int i = 0; i < calls; ++i) {
        if (i == 100 || i == calls - 1)
            std::printf("call %d: %ld kB, %ld threads, %ld descriptors\n", i + 1, resident_kilobytes(),
                        entries_of("/proc/self/task"), entries_of("/proc/self/fd"));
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
    }
    print("from zan_call_start_call to the INVITE", to_invite);
    print("from the 200 to event 6", to_connected);
}
