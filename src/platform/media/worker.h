// What may take a while (files, devices) is done here, in order, so that neither a caller nor the beat waits for it.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>

#include "common/thread_name.h"

namespace zan::media {

class Worker {
public:
    Worker() : run_(std::async(std::launch::async, [this] { run(); })) {}
    ~Worker() { finish(); }

    // Does what was asked for before, and nothing after.
    void finish() {
        take_no_more();
        run_.wait();
    }
    // False: it isn't done by then. It goes on, and needs this object for ever.
    bool finish_within(std::chrono::seconds time) {
        take_no_more();
        return run_.wait_for(time) == std::future_status::ready;
    }

    void post(std::function<void()> work) {
        {
            const std::lock_guard lock(mutex_);
            if (ends_) return;
            work_.push_back(std::move(work));
        }
        wake_.notify_one();
    }

private:
    void take_no_more() {
        {
            const std::lock_guard lock(mutex_);
            ends_ = true;
        }
        wake_.notify_one();
    }

    void run() {
        name_this_thread("zan-media");
        std::unique_lock lock(mutex_);
        for (;;) {
            wake_.wait(lock, [this] { return ends_ || !work_.empty(); });
            if (work_.empty()) return;
            auto work = std::move(work_.front());
            work_.pop_front();
            lock.unlock();
            work();
            work = nullptr;  // a file that it took along may be slow to close
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<std::function<void()>> work_;
    bool ends_ = false;
    std::future<void> run_;
};

}  // namespace zan::media
