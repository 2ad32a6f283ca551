/*
 * Checks in which order the call thread does posted work, requests and expired timers. A test
 * first queues its steps, then lets them run with test::run_posted or test::pass, and reads the
 * order from a counter or from a string that the steps append to. The steps hold locals of the
 * test by reference, so none may run after the test has returned.
 */
#include "platform/call_thread/call_thread.h"

#include <gtest/gtest.h>

#include "platform/call_thread/place.h"
#include "support/call_thread_pump.h"

using namespace zan;
using namespace std::chrono_literals;

TEST(CallThread, ATimerCancelledAfterItsTimeDoesNotRun) {
    int runs = 0;
    const call_thread::TimerId timer = call_thread::after(60s, [&] { ++runs; });
    timers::advance(60s);  // its expiry is posted now
    // The expiry already waits in the queue here, so cancel has to reach posted work too, not just
    // a timer that still runs.
    call_thread::cancel(timer);
    test::run_posted();
    EXPECT_EQ(runs, 0);
}

TEST(CallThread, ATimerCanStartItsSuccessor) {
    int runs = 0;
    call_thread::after(1s, [&] {
        ++runs;
        call_thread::after(1s, [&] { ++runs; });
    });
    test::pass(1s);
    EXPECT_EQ(runs, 1);
    test::pass(1s);
    EXPECT_EQ(runs, 2);
}

// Whoever hangs up and dials finds the place free, and nobody waits until the network has nothing more to say.
TEST(CallThread, DoesARequestWhollyBeforeTheNextOneWhileRequestsAndNewsTakeTurns) {
    std::string done;
    const auto step = [&done](const char* name) { return [&done, name] { done += name; }; };
    for (int i = 0; i < 5; ++i) call_thread::post(step("."));
    call_thread::post_request([&] {
        done += "hang up";
        call_thread::post([&] {
            done += ", end";
            call_thread::post(step(" and forget"));
        });
        call_thread::post(step(", tell"));
    });
    call_thread::post_request(step("dial"));
    test::run_posted();
    // The first request overtakes the five dots and brings along all that it posted, even what its
    // posted work posts in turn. Then one dot has its turn, then the second request, and four dots
    // are left.
    EXPECT_EQ(done, "hang up, end, tell and forget.dial....");
}

TEST(CallThread, LetsHappenWhatWorkThatPostsItselfAgainWaitsFor) {
    constexpr int for_ever = 1000;
    int tries = 0;
    bool has_happened = false;
    const std::function<void()> wait = [&] {
        // The limit ends the test even if the request never gets its turn: tries then reaches 1000
        // and the check below fails.
        if (!has_happened && ++tries < for_ever) call_thread::post(wait);
    };
    call_thread::post(wait);
    call_thread::post_request([&] { has_happened = true; });
    test::run_posted();
    EXPECT_LT(tries, for_ever);
}

TEST(CallThread, DoesWhatTheTextThatStartsTheServiceAsksForBeforeALaterText) {
    std::string done;
    const auto ask = [&done](const char* what) { call_thread::post_request([&done, what] { done += what; }); };
    call_thread::take_place({});  // there were none yet
    const call_thread::PlacePointer next_text = call_thread::keep_place();
    ask("configure");
    test::run_posted();
    EXPECT_EQ(done, "configure");

    // A place that is kept but not yet taken must not hold back the first request, which has
    // already run by now.
    call_thread::take_place(next_text);
    ask(", register");
    test::run_posted();
    EXPECT_EQ(done, "configure, register");
}
