// What waits for the call thread, in its order: messages and posted functions.
#pragma once

#include <chrono>
#include <functional>
#include <mutex>

#include "messages/call_message.h"

namespace zan::call_queue {

// Held while a message or a posted function is handled: all call logic runs one at a time.
std::mutex& call_lock();

// False: a client sends faster than anybody could handle.
bool push(CallMessage message);

// Runs the next posted function, or gives the next message to `handle`. False: nothing came in this time.
bool run_next(std::chrono::milliseconds limit, const std::function<void(const CallMessage&)>& handle);

// Ends a wait in run_next().
void wake();

// Forgets what still waits, with all timers.
void clear();

}  // namespace zan::call_queue
