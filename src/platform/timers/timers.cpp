#include "platform/timers/timers.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

#include "common/thread_name.h"

namespace zan::timers {

namespace {

using Clock = std::chrono::steady_clock;

struct Timer {
    milliseconds period;  // zero: runs once
    std::function<void()> work;
};

class TimerThread {
public:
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
        if (!thread_.joinable()) thread_ = std::thread([this] { run(); });
        if (++last_id_ == 0) ++last_id_;
        const Id id = last_id_;
        const milliseconds time = now_locked() + delay;
        due_.emplace(std::pair(time, id), Timer{period, std::move(work)});
        times_.emplace(id, time);
        wake_.notify_all();
        return id;
    }

    void cancel(Id id) {
        std::unique_lock guard(lock_);
        if (const auto time = times_.find(id); time != times_.end()) {
            due_.erase(std::pair(time->second, id));
            times_.erase(time);
            done_.notify_all();  // it may have been the last one that `advance` waits for
        }
        if (std::this_thread::get_id() != thread_.get_id()) done_.wait(guard, [&] { return running_ != id; });
    }

    void advance(milliseconds time) {
        std::unique_lock guard(lock_);
        shift_ += time;
        const milliseconds target = now_locked();
        wake_.notify_all();
        done_.wait(guard, [&] { return running_ == 0 && (due_.empty() || due_.begin()->first.first > target); });
    }

private:
    milliseconds now_locked() const {
        return std::chrono::duration_cast<milliseconds>(Clock::now().time_since_epoch()) + shift_;
    }

    void run() {
        name_this_thread("zan-timers");
        std::unique_lock guard(lock_);
        while (!ending_) {
            if (due_.empty()) {
                wake_.wait(guard);
                continue;
            }
            const auto [time, id] = due_.begin()->first;
            if (const milliseconds left = time - now_locked(); left > milliseconds::zero()) {
                wake_.wait_for(guard, left);
                continue;
            }
            run_first(guard);
        }
    }

    void run_first(std::unique_lock<std::mutex>& guard) {
        auto node = due_.extract(due_.begin());
        const auto [time, id] = node.key();
        const milliseconds period = node.mapped().period;
        times_.erase(id);
        std::function<void()> work;
        if (period > milliseconds::zero()) {
            // Started again before it runs, so that it can cancel itself.
            work = node.mapped().work;
            node.key().first = time + period;
            times_.emplace(id, time + period);
            due_.insert(std::move(node));
        } else {
            work = std::move(node.mapped().work);
        }
        running_ = id;
        guard.unlock();
        work();
        work = nullptr;
        guard.lock();
        running_ = 0;
        done_.notify_all();
    }

    std::mutex lock_;
    std::condition_variable wake_, done_;
    std::map<std::pair<milliseconds, Id>, Timer> due_;
    std::map<Id, milliseconds> times_;
    milliseconds shift_{0};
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

Id every(milliseconds period, std::function<void()> work) {
    return timer_thread.start(period, period, std::move(work));
}

void cancel(Id id) { timer_thread.cancel(id); }

void advance(milliseconds time) { timer_thread.advance(time); }

}  // namespace zan::timers
