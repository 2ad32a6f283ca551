// Work for the call thread: answers of the network, timers that have run out. It is done in the order in which it came.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace zan::sip {

using std::chrono::milliseconds;
using std::chrono::seconds;

namespace events {

void post(std::function<void()> work);  // from any thread
void run();                             // on the call thread: everything that waits

// What wakes the call thread; without it work waits. Nothing that was posted before `close` runs afterwards.
void open(std::function<bool()> wake);
void close();

}  // namespace events

// Runs something on the call thread after a time. A timer that was stopped, or is gone, never runs it.
class Timer {
public:
    Timer() = default;
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer() { stop(); }

    void start(milliseconds delay, std::function<void()> work);
    void stop();
    bool runs() const { return id_ != 0; }

private:
    uint64_t id_ = 0;
    uint32_t clock_ = 0;
};

}  // namespace zan::sip
