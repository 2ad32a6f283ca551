#include "platform/call_thread/call_thread.h"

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
bool waiting_had_their_turn = false;
bool woken = false;

void add(std::deque<Work>& queue, Work work) {
    {
        std::lock_guard guard(queue_lock);
        queue.push_back(std::move(work));
    }
    arrived.notify_one();
}

std::deque<Work>& next_queue() {
    waiting_had_their_turn = !waited_for.empty() && (posted.empty() || !waiting_had_their_turn);
    return waiting_had_their_turn ? waited_for : posted;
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
    std::unique_lock guard(queue_lock);
    arrived.wait_for(guard, limit, [] { return woken || !posted.empty() || !waited_for.empty(); });
    woken = false;
    if (posted.empty() && waited_for.empty()) return false;
    std::deque<Work>& queue = next_queue();
    const Work work = std::move(queue.front());
    queue.pop_front();
    guard.unlock();
    work();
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
    std::deque<Work> dropped, dropped_too;
    std::lock_guard guard(queue_lock);
    dropped.swap(posted);
    dropped_too.swap(waited_for);
    woken = false;
}

}  // namespace call_queue

namespace call_thread {

void post(Work work) { add(posted, std::move(work)); }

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

}  // namespace call_thread

}  // namespace zan
