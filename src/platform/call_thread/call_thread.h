// All call logic runs on the call thread. Whoever stands elsewhere, or wants something later, posts it here.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace zan::call_thread {

using std::chrono::milliseconds;

// Runs on the call thread. What work there posts is its second half: it runs as soon as that work has returned, before
// anything else, unless each posts the next without end. Others follow in order. Dropped when the service stops first.
void post(std::function<void()> work);

// Behind all that other threads have told before, also when the call thread itself posts it.
void post_news(std::function<void()> work);

// What a client asks for, in the order in which it asks. Requests and news take turns, however many there are of
// either.
void post_request(std::function<void()> work);

// Runs there after everything else that does: for what follows from the state, whatever has changed it. Null: nothing.
void conclude_with(void (*work)());

using TimerId = uint32_t;  // 0: none

TimerId after(milliseconds delay, std::function<void()> work);
TimerId every(milliseconds period, std::function<void()> work);

// For the call thread: afterwards the work doesn't run, even when its time has already come. 0 is fine.
void cancel(TimerId id);

// Cancels and forgets.
inline void stop(TimerId& id) {
    cancel(id);
    id = 0;
}

// Runs something once. When it was stopped, or is gone, it never does.
class Timer {
public:
    Timer() = default;
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer() { stop(); }

    void start(milliseconds delay, std::function<void()> work);
    void stop() { call_thread::stop(id_); }
    bool runs() const { return id_ != 0; }

private:
    TimerId id_ = 0;
};

}  // namespace zan::call_thread
