// What may take a while (files, devices) is done here, in order, so that neither a caller nor the beat waits for it.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

#include "common/thread_name.h"

namespace zan::media {

class Worker {
public:
    Worker() : thread_([this] { run(); }) {}
    ~Worker() { finish(); }

    // Does what was asked for before, and nothing after.
    void finish() {
        {
            const std::lock_guard lock(mutex_);
            ends_ = true;
        }
        wake_.notify_one();
        if (thread_.joinable()) thread_.join();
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
    void run() {
        name_this_thread("zan-media");
        std::unique_lock lock(mutex_);
        for (;;) {
            wake_.wait(lock, [this] { return ends_ || !work_.empty(); });
            if (work_.empty()) return;
            const auto work = std::move(work_.front());
            work_.pop_front();
            lock.unlock();
            work();
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<std::function<void()>> work_;
    bool ends_ = false;
    std::thread thread_;
};

}  // namespace zan::media
