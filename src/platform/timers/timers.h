// The one clock of the service and what runs at a time on it. Tests move the clock instead of waiting.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace zan::timers {

using std::chrono::milliseconds;

// Time since some fixed point; it never goes back, and goes on while the machine sleeps.
milliseconds now();

// A number for a running timer, never used again; 0 is none.
using Id = uint32_t;

// The work runs on the timer thread, so it only hands on: post to the call thread, wake another.
Id after(milliseconds delay, std::function<void()> work);
Id every(milliseconds period, std::function<void()> work);

// Afterwards the work doesn't run any more; when it is running, this waits for its end (except from itself).
void cancel(Id id);

// Runs each time the machine has slept, as work does whose time has come, until it is cancelled.
Id after_sleep(std::function<void()> work);

// Moves the clock forward and returns when everything that became due has run.
void advance(milliseconds time);

}  // namespace zan::timers
