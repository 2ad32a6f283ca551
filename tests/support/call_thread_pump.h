// Without a running service a test is the call thread itself: it runs what was posted.
#pragma once

#include <chrono>

#include "platform/call_thread/call_queue.h"
#include "platform/timers/timers.h"
#include "support/patience.h"

namespace zan::test {

// Everything that is posted by now, and what that posts.
inline void run_posted() {
    while (call_queue::run_next(std::chrono::milliseconds(0))) {
    }
}

// Runs posted work until the condition holds; false when it doesn't in time.
template <typename Condition>
bool run_posted_until(Condition condition, std::chrono::milliseconds limit = patience) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        call_queue::run_next(std::chrono::milliseconds(5));
    }
    return true;
}

// Moves the clock and runs what became due on the call thread.
inline void pass(std::chrono::milliseconds time) {
    timers::advance(time);
    run_posted();
}

}  // namespace zan::test
