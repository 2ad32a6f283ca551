// What a client's request costs beside a bare round trip between two threads, and as a text.

#include <time.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <mutex>
#include <thread>
#include <vector>

#include "json/cmd/json_commands.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/config.h"
#include "zan_call/config_ids.h"
#include "zan_call/notifications.h"

using Clock = std::chrono::steady_clock;

// Times requests of a client to the call thread and sets them beside the cheapest exchange two
// threads can have with a mutex and condition variables. main() does three runs, so that the
// scatter can be seen. Each run takes the round trip, the processor time of the client's thread
// with and without the JSON text, the rate of asynchronous requests, and the waiting time while
// another thread floods the call thread with events. Wall time and the thread's own processor time
// are kept apart, because a waiting client uses hardly any of the latter.
static double microseconds_each(Clock::time_point begin, int rounds) {
    return std::chrono::duration<double, std::micro>(Clock::now() - begin).count() / rounds;
}

// Without the time in which it waits; each in microseconds.
template <typename Work>
static double work_of_this_thread(int rounds, Work work) {
    // This clock runs only while the calling thread is at work: neither its sleep nor the work of
    // the call thread counts. 2,500 ns come out as 2.5.
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
    };
    const double begin = now();
    for (int i = 0; i < rounds; ++i) work();
    return (now() - begin) / rounds;
}

// Question and answer are counters under one lock, and the other thread is behind while question >
// answer. Since both waits check the counters, a wake-up that comes before the other side waits
// isn't lost. The other thread ends by itself once it has answered the last round.
static double bare_round_trip(int rounds) {
    std::mutex lock;
    std::condition_variable asked, answered;
    int question = 0, answer = 0;
    std::thread other([&] {
        std::unique_lock guard(lock);
        while (answer < rounds) {
            asked.wait(guard, [&] { return question > answer; });
            answer = question;
            answered.notify_one();
        }
    });
    // The clock starts after the thread was created and is read before the join, so neither is
    // part of the round trip.
    const auto begin = Clock::now();
    {
        std::unique_lock guard(lock);
        while (question < rounds) {
            ++question;
            asked.notify_one();
            answered.wait(guard, [&] { return answer == question; });
        }
    }
    const double time = microseconds_each(begin, rounds);
    other.join();
    return time;
}

// More events than the call thread can hear, while a client asks for something; and the other way round.
static void ask_while_events_pour_in(int rounds) {
    std::atomic<bool> over = false;
    std::atomic<int> told = 0, heard = 0;
    std::thread network([&] {
        // Keeps the queue full but bounded: with more than 10,000 events unheard the thread spins
        // until the call thread catches up.
        constexpr int most_waiting = 10000;
        while (!over) {
            if (told - heard > most_waiting) continue;
            // Counted before it is posted, so that heard can't overtake told.
            ++told;
            // The event refers to counters on the stack of this function. That is why the function
            // waits at its end until as many were heard as told: an event that runs later would
            // write into a dead frame.
            zan::call_thread::post([&] { ++heard; });
        }
    });
    while (heard == 0) std::this_thread::yield();
    // The flood is already running here, and what was heard before the clock starts is taken off
    // later.
    const int heard_before = heard;
    std::vector<double> times;
    const auto begin = Clock::now();
    for (int i = 0; i < rounds; ++i) {
        uint32_t port = 0;
        const auto asked = Clock::now();
        zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port);
        times.push_back(microseconds_each(asked, 1));
    }
    const double all = microseconds_each(begin, 1);
    const int heard_meanwhile = heard - heard_before;
    // First the flood stops and its thread is joined; only then does told stand still, and waiting
    // for heard to reach it can end.
    over = true;
    network.join();
    while (heard < told) std::this_thread::yield();
    // Sorted for the median and the 99th percentile: of 5,000 times those are the ones at index
    // 2,500 and 4,950.
    std::ranges::sort(times);
    std::printf("while events pour in: zan_call_get_cfg %.1f us, one in a hundred %.1f us; events a second: %.0f\n",
                times[times.size() / 2], times[times.size() * 99 / 100], heard_meanwhile * 1e6 / all);
}

int main() {
    if (zan_call_init() != 0) return 1;
    uint32_t port = 0;
    // Asked once outside the measurement, to find out whether requests work at all. It also fills
    // port with the value that is written back below.
    if (zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port) != 0) return 1;
    const auto json = std::make_shared<zan::JsonCommands>();

    for (int run = 0; run < 3; ++run) {
        constexpr int rounds = 50000;
        const double bare = bare_round_trip(rounds);
        auto begin = Clock::now();
        for (int i = 0; i < rounds; ++i) zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port);
        const double request = microseconds_each(begin, rounds);
        std::printf("round trip: bare %.2f us, zan_call_get_cfg %.2f us (%.1f times)\n", bare, request, request / bare);

        const double function =
            work_of_this_thread(rounds, [&] { zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port); });
        // The same kind of request, but through a text that is read and an answer that is fetched
        // as text. What it takes beyond the direct call is printed as the price of the text.
        const double command = work_of_this_thread(rounds, [&] {
            json->handle_message(R"({"cmd": 53, "param": {"cfgid": 1, "size": 4}})");
            json->next_text();
        });
        std::printf("work of the client's thread: %.2f us, as a text %.2f us more\n", function, command - function);

        int sent = 0;
        begin = Clock::now();
        // Counts only the requests that were accepted; a refused one is simply tried again. The
        // value written is the one that was read, so the setting stays as it is.
        while (sent < 200000)
            if (zan_call_set_cfg_asyn(CALL_D_CFG_SIP_PORT, &port) == 0) ++sent;
        // A request that waits for its answer, made before the clock is read: its wait belongs to
        // the time of the 200,000 before it.
        zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port);
        std::printf("asynchronous requests a second: %.0f\n", 1e6 / microseconds_each(begin, sent));
        ask_while_events_pour_in(rounds / 10);
    }
    zan_call_uninit();
}
