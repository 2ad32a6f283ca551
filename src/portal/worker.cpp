#include "portal/worker.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "common/log.h"
#include "common/thread_name.h"
#include "platform/timers/timers.h"

namespace zan::portal {

namespace {

constexpr size_t most_waiting = 20;

struct Work {
    std::function<void(std::stop_token)> run;
    std::stop_token stop;
};

std::mutex lock;
std::condition_variable_any posted;
std::deque<Work> waiting;
std::stop_source current;  // for all that is posted until the next cancel
std::jthread thread;

void serve(const std::stop_token& ending) {
    name_this_thread("zan-portal");
    while (true) {
        std::unique_lock guard(lock);
        if (!posted.wait(guard, ending, [] { return !waiting.empty(); }) || ending.stop_requested()) return;
        const Work work = std::move(waiting.front());
        waiting.pop_front();
        guard.unlock();
        work.run(work.stop);
    }
}

}  // namespace

void start_worker() { thread = std::jthread(serve); }

void stop_worker() {
    if (!thread.joinable()) return;
    thread.request_stop();
    cancel_work();
    thread.join();
    std::lock_guard guard(lock);
    waiting.clear();
}

bool post_to_worker(std::function<void(std::stop_token)> work) {
    {
        std::lock_guard guard(lock);
        if (!thread.joinable() || thread.get_stop_token().stop_requested() || waiting.size() >= most_waiting) {
            LOG_ERROR("the portal's thread takes no more work");
            return false;
        }
        waiting.push_back({std::move(work), current.get_token()});
    }
    posted.notify_one();
    return true;
}

void cancel_work() {
    std::stop_source old;
    {
        std::lock_guard guard(lock);
        std::swap(old, current);
    }
    old.request_stop();
}

bool pause(std::chrono::milliseconds time, const std::stop_token& stop) {
    // Whoever wakes up may find the other gone already.
    struct Alarm {
        std::mutex lock;
        std::condition_variable_any rings;
        bool over = false;
    };
    const auto alarm = std::make_shared<Alarm>();
    const timers::Id timer = timers::after(time, [alarm] {
        std::lock_guard guard(alarm->lock);
        alarm->over = true;
        alarm->rings.notify_all();
    });
    std::unique_lock guard(alarm->lock);
    const bool over = alarm->rings.wait(guard, stop, [&alarm] { return alarm->over; });
    guard.unlock();
    timers::cancel(timer);
    return over && !stop.stop_requested();
}

}  // namespace zan::portal
