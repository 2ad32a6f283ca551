/*
 * Runs work at its time on a single thread, which starts with the first timer and is joined when
 * the program ends. start() files a timer under its time, run() waits for the earliest one, and
 * run_first() takes it out and calls it with the lock released. Time comes from a clock that
 * counts sleep, plus a shift that advance() adds. One lock guards all of the state; wake_ tells
 * the thread of changes, done_ tells those who wait for work to end.
 */
#include "platform/timers/timers.h"

#include <algorithm>
#include <condition_variable>
#include <ctime>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

#include "common/thread_name.h"

namespace zan::timers {

namespace {

// Who waits doesn't wake up because time has passed during a sleep: so he looks at the clock now and then.
constexpr milliseconds longest_wait{2000}, shortest_sleep{1000};

milliseconds read_clock(clockid_t clock) {
    timespec now{};
    clock_gettime(clock, &now);
    return std::chrono::seconds(now.tv_sec) + milliseconds(now.tv_nsec / 1'000'000);
}

// The boot clock counts the time asleep and the monotonic clock doesn't, so the difference grows
// by just that time.
milliseconds time_asleep() { return read_clock(CLOCK_BOOTTIME) - read_clock(CLOCK_MONOTONIC); }

struct Timer {
    milliseconds period;  // zero: runs once
    std::function<void()> work;
};

class TimerThread {
public:
    // Work that is running is waited for; what isn't due yet is dropped.
    ~TimerThread() {
        {
            std::lock_guard guard(lock_);
            ending_ = true;
        }
        wake_.notify_all();
        if (thread_.joinable()) thread_.join();
    }

    milliseconds now() {
        std::lock_guard guard(lock_);
        return now_locked();
    }

    Id start(milliseconds delay, milliseconds period, std::function<void()> work) {
        std::lock_guard guard(lock_);
        const Id id = next_id();
        const milliseconds time = now_locked() + delay;
        due_.emplace(std::pair(time, id), Timer{period, std::move(work)});
        times_.emplace(id, time);
        wake_.notify_all();
        return id;
    }

    // A caller must not hold a lock that the work needs, or both wait for ever. On the timer
    // thread there is no waiting, since the work would wait for itself.
    void cancel(Id id) {
        std::unique_lock guard(lock_);
        after_sleep_.erase(id);
        if (const auto time = times_.find(id); time != times_.end()) {
            due_.erase(std::pair(time->second, id));
            times_.erase(time);
            done_.notify_all();  // it may have been the last one that `advance` waits for
        }
        if (std::this_thread::get_id() != thread_.get_id()) done_.wait(guard, [&] { return running_ != id; });
    }

    Id after_sleep(std::function<void()> work) {
        std::lock_guard guard(lock_);
        const Id id = next_id();
        after_sleep_.emplace(id, std::move(work));
        wake_.notify_all();
        return id;
    }

    // Not for work on the timer thread, whose own run would never end here. Repeated timers catch
    // up: with a period of 100, moving by 250 runs the work at 100 and 200, and 300 is left.
    void advance(milliseconds time) {
        std::unique_lock guard(lock_);
        shift_ += time;
        const milliseconds target = now_locked();
        wake_.notify_all();
        done_.wait(guard, [&] { return running_ == 0 && (due_.empty() || due_.begin()->first.first > target); });
    }

private:
    // Whoever gets one needs the thread.
    Id next_id() {
        if (!thread_.joinable()) thread_ = std::thread([this] { run(); });
        // 0 means no timer, so 4294967295 is followed by 1.
        if (++last_id_ == 0) ++last_id_;
        return last_id_;
    }

    milliseconds now_locked() const { return read_clock(CLOCK_BOOTTIME) + shift_; }

    void look_for_sleep() {
        const milliseconds asleep = time_asleep();
        // The exchange lets each sleep count once, and short ones don't add up: 600 ms seen at one
        // look and 600 at the next run nothing.
        if (asleep - std::exchange(asleep_, asleep) < shortest_sleep) return;
        woke_ = now_locked();
        for (const auto& [id, work] : after_sleep_)
            due_.emplace(std::pair(woke_, next_id()), Timer{milliseconds::zero(), work});
    }

    void run() {
        name_this_thread("zan-timers");
        std::unique_lock guard(lock_);
        while (!ending_) {
            if (due_.empty() && after_sleep_.empty()) {
                wake_.wait(guard);
                continue;
            }
            // Has to come before the wait is worked out: it may add work that is due at once, and
            // it sets woke_ for run_first().
            look_for_sleep();
            const milliseconds left = due_.empty() ? longest_wait : due_.begin()->first.first - now_locked();
            if (left > milliseconds::zero()) {
                wake_.wait_for(guard, std::min(left, longest_wait));
                continue;
            }
            run_first(guard);
        }
    }

    void run_first(std::unique_lock<std::mutex>& guard) {
        // Taking the node out allows its key to be changed, and the timer goes back in without
        // being copied.
        auto node = due_.extract(due_.begin());
        const auto [time, id] = node.key();
        const milliseconds period = node.mapped().period;
        times_.erase(id);
        std::function<void()> work;
        if (period > milliseconds::zero()) {
            // Started again before it runs, so that it can cancel itself. What a sleep left out isn't made up for.
            work = node.mapped().work;
            // Due at 5000 with a period of 1000, but awake only at 60000: it runs once, and next
            // at 61000.
            const milliseconds next = std::max(time, woke_) + period;
            node.key().first = next;
            times_.emplace(id, next);
            due_.insert(std::move(node));
        } else {
            work = std::move(node.mapped().work);
        }
        running_ = id;
        guard.unlock();
        work();
        // Whatever the work holds is destroyed before the lock is taken again, as its destructors
        // may use timers, and before cancel() returns.
        work = nullptr;
        guard.lock();
        running_ = 0;
        done_.notify_all();
    }

    std::mutex lock_;
    std::condition_variable wake_, done_;
    // Sorted by time, then by number, so that timers of the same moment stay apart. times_ finds
    // the key for a number; both have to change together.
    std::map<std::pair<milliseconds, Id>, Timer> due_;
    std::map<Id, milliseconds> times_;
    milliseconds shift_{0};
    milliseconds asleep_ = time_asleep(), woke_{0};
    std::map<Id, std::function<void()>> after_sleep_;
    Id last_id_ = 0;
    Id running_ = 0;
    bool ending_ = false;
    std::thread thread_;
};

TimerThread timer_thread;

}  // namespace

milliseconds now() { return timer_thread.now(); }

Id after(milliseconds delay, std::function<void()> work) {
    return timer_thread.start(delay, milliseconds::zero(), std::move(work));
}

// The first run comes after one whole period. A period of zero runs once.
Id every(milliseconds period, std::function<void()> work) {
    return timer_thread.start(period, period, std::move(work));
}

void cancel(Id id) {
    if (id) timer_thread.cancel(id);
}

Id after_sleep(std::function<void()> work) { return timer_thread.after_sleep(std::move(work)); }

void advance(milliseconds time) { timer_thread.advance(time); }

}  // namespace zan::timers
