/*
 * Hands work from other threads to the call thread. post queues it under the guard and wakes the
 * call thread; run takes the whole batch and works through it. Timers go the same way: the clock
 * only posts an id, and the call thread looks up whether that timer still runs.
 */
#include "platform/sip/wire/event_queue.h"

#include <atomic>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "platform/timers/timers.h"

namespace zan::sip {

namespace {

std::mutex guard;
std::vector<std::function<void()>> waiting;
std::function<bool()> wake_call_thread;
bool woken = false;
std::atomic<bool> is_open = false;

// Only for the call thread.
std::unordered_map<uint64_t, std::function<void()>> running_timers;
uint64_t last_timer = 0;

void wake() {
    std::function<bool()> wake;
    {
        std::lock_guard lock(guard);
        if (woken || waiting.empty()) return;
        woken = true;
        wake = wake_call_thread;
    }
    // Called without the guard, so that it may itself come back to this queue.
    if (wake && wake()) return;
    {
        std::lock_guard lock(guard);
        woken = false;
    }
    // The call thread's queue was full: what waits here must not wait for the next event.
    if (wake) timers::after(milliseconds(20), [] { zan::sip::wake(); });
}

}  // namespace

void events::post(std::function<void()> work) {
    {
        std::lock_guard lock(guard);
        if (!is_open) return;
        waiting.push_back(std::move(work));
    }
    wake();
}

void events::run() {
    std::vector<std::function<void()>> now;
    {
        std::lock_guard lock(guard);
        woken = false;
        now.swap(waiting);
    }
    for (auto& work : now) {
        if (!is_open) return;  // the one before stopped the stack
        work();
    }
}

void events::open(std::function<bool()> wake) {
    std::lock_guard lock(guard);
    wake_call_thread = std::move(wake);
    woken = false;
    is_open = true;
}

void events::close() {
    // Declared before the lock and so destroyed after its release: what the dropped work holds may
    // call back in here.
    std::vector<std::function<void()>> dropped;
    std::lock_guard lock(guard);
    is_open = false;
    wake_call_thread = nullptr;
    dropped.swap(waiting);
}

void Timer::start(milliseconds delay, std::function<void()> work) {
    stop();
    id_ = ++last_timer;
    running_timers.emplace(id_, [this, work = std::move(work)] {
        // Cleared first, so that the work may start this timer again or destroy it.
        id_ = 0;
        work();
    });
    clock_ = timers::after(delay, [id = id_] {
        events::post([id] {
            // Taken out before it runs, so the function outlives a new start from inside. The id
            // of a stopped timer isn't found.
            auto timer = running_timers.extract(id);
            if (!timer.empty()) timer.mapped()();
        });
    });
}

void Timer::stop() {
    if (id_ == 0) return;
    running_timers.erase(id_);
    timers::cancel(clock_);
    id_ = 0;
}

}  // namespace zan::sip
