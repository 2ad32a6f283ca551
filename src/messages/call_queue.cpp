/*
 * Collects messages and posted functions in one queue, from which run_next() takes them one by
 * one. Timers go the same way: an expiry only posts run_timer(), which looks up its entry when its
 * turn comes. The queue and the timer table have a lock each, and neither is held while work runs,
 * so work may post, start timers or cancel them.
 */
#include "messages/call_queue.h"

#include <condition_variable>
#include <deque>
#include <unordered_map>
#include <utility>
#include <variant>

#include "messages/call_thread.h"
#include "platform/timers/timers.h"

namespace zan {

namespace {

using Work = std::function<void()>;

// Limits messages only; posted functions aren't counted.
constexpr size_t most_messages = 65535;

std::mutex call_mutex;

std::mutex queue_lock;
std::condition_variable arrived;
std::deque<std::variant<CallMessage, Work>> waiting;
size_t waiting_messages = 0;
// Remembers a wake() that comes before the wait; one run_next() uses it up.
bool woken = false;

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
            // A copy, because the work may cancel its own timer and so destroy the entry while it
            // runs.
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
    // 0 stands for no timer in cancel(), and a number may still be in use once the count has
    // started over.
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

std::mutex& call_lock() { return call_mutex; }

bool push(CallMessage message) {
    {
        std::lock_guard guard(queue_lock);
        if (waiting_messages >= most_messages) return false;
        ++waiting_messages;
        waiting.emplace_back(std::move(message));
    }
    arrived.notify_one();
    return true;
}

bool run_next(std::chrono::milliseconds limit, const std::function<void(const CallMessage&)>& handle) {
    std::unique_lock guard(queue_lock);
    arrived.wait_for(guard, limit, [] { return woken || !waiting.empty(); });
    woken = false;
    if (waiting.empty()) return false;
    auto next = std::move(waiting.front());
    waiting.pop_front();
    if (next.index() == 0) --waiting_messages;
    guard.unlock();

    // Taken after queue_lock is free, so that others can push while this one waits or is handled.
    std::lock_guard one_at_a_time(call_mutex);
    if (const auto* message = std::get_if<CallMessage>(&next)) {
        handle(*message);
    } else {
        std::get<Work>(next)();
        // The variable next outlives the call lock; emptying it here destroys what the function
        // captured while the lock is still held.
        next = Work();
    }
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
    // Declared before the guard, so its contents are destroyed after queue_lock is free and may
    // call post() as they go.
    std::deque<std::variant<CallMessage, Work>> dropped;
    std::lock_guard guard(queue_lock);
    dropped.swap(waiting);
    waiting_messages = 0;
    woken = false;
}

}  // namespace call_queue

namespace call_thread {

void post(Work work) {
    {
        std::lock_guard guard(queue_lock);
        waiting.emplace_back(std::move(work));
    }
    arrived.notify_one();
}

TimerId after(milliseconds delay, Work work) { return start_timer(delay, false, std::move(work)); }

TimerId every(milliseconds period, Work work) { return start_timer(period, true, std::move(work)); }

void cancel(TimerId id) {
    if (id == 0) return;
    // Carries the work out of the inner block, so that it is destroyed without timers_lock.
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
