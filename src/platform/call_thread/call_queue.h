// What waits for the call thread, in its order. For the thread itself: the service's, or that of a test.
#pragma once

#include <chrono>
#include <cstddef>

namespace zan::call_queue {

// Runs what comes next. False: nothing came in this time.
bool run_next(std::chrono::milliseconds limit);

// How many of the clients' requests haven't had their turn yet.
size_t waiting_requests();

// Ends a wait in run_next().
void wake();

// Forgets what still waits, with all timers.
void clear();

}  // namespace zan::call_queue
