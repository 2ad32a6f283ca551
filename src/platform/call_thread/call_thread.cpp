#include "platform/call_thread/call_thread.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "platform/call_thread/call_queue.h"
#include "platform/timers/timers.h"

namespace zan {

namespace {

using Work = std::function<void()>;

std::mutex queue_lock;
std::condition_variable arrived;
std::deque<Work> posted, waited_for;
bool woken = false;
std::atomic<bool> somebody_waits = false;
std::atomic<size_t> length = 0;  // of all queues

// Of the call thread alone. It takes all that was posted at once: whoever posts seldom finds the lock held.
std::deque<Work> taken;
bool waiting_had_their_turn = false;
void (*conclusion)() = nullptr;

void add(std::deque<Work>& queue, Work work) {
    {
        std::lock_guard guard(queue_lock);
        ++length;
        queue.push_back(std::move(work));
        somebody_waits = !waited_for.empty();
    }
    arrived.notify_one();
}

Work take_first(std::deque<Work>& queue) {
    Work work = std::move(queue.front());
    queue.pop_front();
    --length;
    return work;
}

// Who waits and what was posted take turns. Nothing: nothing came in this time.
Work next(std::chrono::milliseconds limit) {
    if (taken.empty() || (somebody_waits && !waiting_had_their_turn)) {
        std::unique_lock guard(queue_lock);
        if (taken.empty()) {
            const auto is_ready = [] { return woken || !posted.empty() || !waited_for.empty(); };
            if (!is_ready()) arrived.wait_for(guard, limit, is_ready);
            woken = false;
            taken.swap(posted);
        }
        if (!waited_for.empty() && (taken.empty() || !waiting_had_their_turn)) {
            waiting_had_their_turn = true;
            Work work = take_first(waited_for);
            somebody_waits = !waited_for.empty();
            return work;
        }
    }
    waiting_had_their_turn = false;
    return taken.empty() ? Work() : take_first(taken);
}

struct CallTimer {
    timers::Id clock = 0;
    bool often = false;
    Work work;
};
std::mutex timers_lock;
std::unordered_map<call_thread::TimerId, CallTimer> call_timers;
call_thread::TimerId last_timer = 0;

// The expiry may have been posted before the timer was cancelled, so the table has the last word.
void run_timer(call_thread::TimerId id) {
    Work work;
    {
        std::lock_guard guard(timers_lock);
        const auto timer = call_timers.find(id);
        if (timer == call_timers.end()) return;
        if (timer->second.often) {
            work = timer->second.work;
        } else {
            work = std::move(timer->second.work);
            call_timers.erase(timer);
        }
    }
    work();
}

call_thread::TimerId start_timer(call_thread::milliseconds time, bool often, Work work) {
    std::lock_guard guard(timers_lock);
    do ++last_timer;
    while (last_timer == 0 || call_timers.contains(last_timer));
    const call_thread::TimerId id = last_timer;
    auto expire = [id] { call_thread::post([id] { run_timer(id); }); };
    // The timer can't fire into an empty table: run_timer() waits for the lock held here.
    const timers::Id clock = often ? timers::every(time, expire) : timers::after(time, expire);
    call_timers.emplace(id, CallTimer{clock, often, std::move(work)});
    return id;
}

}  // namespace

namespace call_queue {

bool run_next(std::chrono::milliseconds limit) {
    const Work work = next(limit);
    if (!work) return false;
    work();
    if (conclusion) conclusion();
    return true;
}

void wake() {
    {
        std::lock_guard guard(queue_lock);
        woken = true;
    }
    arrived.notify_all();
}

void clear() {
    std::unordered_map<call_thread::TimerId, CallTimer> stopped;
    {
        std::lock_guard guard(timers_lock);
        stopped.swap(call_timers);
    }
    for (const auto& [id, timer] : stopped) timers::cancel(timer.clock);
    std::deque<Work> dropped, dropped_too, dropped_taken;
    dropped_taken.swap(taken);
    std::lock_guard guard(queue_lock);
    dropped.swap(posted);
    dropped_too.swap(waited_for);
    somebody_waits = woken = false;
    length = 0;
}

size_t size() { return length; }

}  // namespace call_queue

namespace call_thread {

void post(Work work) { add(posted, std::move(work)); }

void conclude_with(void (*work)()) { conclusion = work; }

void post_for_waiting(Work work) { add(waited_for, std::move(work)); }

TimerId after(milliseconds delay, Work work) { return start_timer(delay, false, std::move(work)); }

TimerId every(milliseconds period, Work work) { return start_timer(period, true, std::move(work)); }

void cancel(TimerId id) {
    if (id == 0) return;
    CallTimer timer;
    {
        std::lock_guard guard(timers_lock);
        const auto found = call_timers.find(id);
        if (found == call_timers.end()) return;
        timer = std::move(found->second);
        call_timers.erase(found);
    }
    timers::cancel(timer.clock);
}

void Timer::start(milliseconds delay, std::function<void()> work) {
    stop();
    id_ = after(delay, [this, work = std::move(work)] {
        id_ = 0;
        work();
    });
}

}  // namespace call_thread

}  // namespace zan
