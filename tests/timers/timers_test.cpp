#include "platform/timers/timers.h"

#include <gtest/gtest.h>

#include <atomic>

using namespace zan;
using namespace std::chrono_literals;

TEST(Timers, RunInTheirOrderWhenTheClockIsMoved) {
    std::string order;
    timers::after(24h, [&] { order += 'b'; });
    timers::after(300s, [&] { order += 'a'; });
    timers::advance(299s);
    EXPECT_EQ(order, "");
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
    id = timers::every(1s, [&] {
        ++runs;
        timers::cancel(id);
    });
    timers::advance(5s);
    EXPECT_EQ(runs, 1);
}
