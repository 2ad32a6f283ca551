/*
 * Checks the order, cancelling and repetition of timers, mostly by moving the clock with
 * timers::advance and looking at the result right after it returns. Only the test of a sleeping
 * machine waits in real time.
 */
#include "platform/timers/timers.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "support/clocks.h"

using namespace zan;
using namespace std::chrono_literals;

TEST(Timers, RunInTheirOrderWhenTheClockIsMoved) {
    std::string order;
    timers::after(24h, [&] { order += 'b'; });
    timers::after(300s, [&] { order += 'a'; });
    timers::advance(299s);
    EXPECT_EQ(order, "");
    // Now 24 h and 299 s have passed, so both are due in one step, and the one due first must run
    // first although it was started last.
    timers::advance(24h);
    EXPECT_EQ(order, "ab");
}

TEST(Timers, ACancelledTimerNeverRuns) {
    std::atomic<int> runs = 0;
    const timers::Id once = timers::after(1s, [&] { ++runs; });
    const timers::Id often = timers::every(1s, [&] { ++runs; });
    timers::cancel(once);
    timers::advance(1s);
    EXPECT_EQ(runs, 1);
    timers::cancel(often);
    timers::advance(10s);
    EXPECT_EQ(runs, 1);
}

// Starting one takes a moment, in which the next millisecond may begin.
TEST(Timers, EveryOneOfManyCanBeCancelled) {
    std::atomic<int> runs = 0;
    for (int i = 0; i < 100'000; ++i) timers::cancel(timers::after(1h, [&] { ++runs; }));
    timers::advance(2h);
    EXPECT_EQ(runs, 0);
}

TEST(Timers, APeriodicTimerCanCancelItself) {
    std::atomic<int> runs = 0;
    timers::Id id = 0;
    // Captured by reference, because id gets its value only after every() has returned.
    id = timers::every(1s, [&] {
        ++runs;
        timers::cancel(id);
    });
    timers::advance(5s);
    EXPECT_EQ(runs, 1);
}

TEST(Timers, CountTheTimeThatTheMachineSleeps) {
    std::atomic<int> once = 0, later = 0, often = 0, awake = 0;
    timers::after(1h, [&] { ++once; });
    timers::after(3h, [&] { ++later; });
    const timers::Id periodic = timers::every(1min, [&] { ++often; });
    const timers::Id sleeper = timers::after_sleep([&] { ++awake; });
    test::machine_sleeps(2h);
    for (int i = 0; i < 1000 && !(once && often && awake); ++i) std::this_thread::sleep_for(10ms);
    // Leaves time for runs that shouldn't happen: two hours hold 120 periods, yet one run is
    // expected, and the three-hour timer still has an hour to go.
    std::this_thread::sleep_for(100ms);
    EXPECT_EQ(once, 1);
    EXPECT_EQ(later, 0);
    EXPECT_EQ(often, 1) << "not once for each minute";
    EXPECT_EQ(awake, 1);
    timers::cancel(periodic);
    timers::cancel(sleeper);
}
