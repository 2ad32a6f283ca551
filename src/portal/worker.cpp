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

struct Worker {
    std::mutex lock;
    std::condition_variable_any posted;
    std::deque<Work> waiting;
    std::stop_source current;  // for all that is posted until the next cancel
    std::jthread thread;
};
Worker portal, mailbox;

void serve(const std::stop_token& ending, Worker& worker) {
    if (&worker == &portal)
        name_this_thread("zan-portal");
    else
        name_this_thread("zan-mailbox");
    while (true) {
        std::unique_lock guard(worker.lock);
        const bool has_work = worker.posted.wait(guard, ending, [&worker] { return !worker.waiting.empty(); });
        if (!has_work || ending.stop_requested()) return;
        const Work work = std::move(worker.waiting.front());
        worker.waiting.pop_front();
        guard.unlock();
        work.run(work.stop);
    }
}

void cancel_work_of(Worker& worker) {
    std::stop_source old;
    {
        std::lock_guard guard(worker.lock);
        std::swap(old, worker.current);
    }
    old.request_stop();
}

void stop(Worker& worker) {
    if (!worker.thread.joinable()) return;
    worker.thread.request_stop();
    cancel_work_of(worker);
    worker.thread.join();
    std::lock_guard guard(worker.lock);
    worker.waiting.clear();
}

bool post(Worker& worker, std::function<void(std::stop_token)> work) {
    {
        std::lock_guard guard(worker.lock);
        const std::jthread& thread = worker.thread;
        if (!thread.joinable() || thread.get_stop_token().stop_requested() || worker.waiting.size() >= most_waiting) {
            LOG_ERROR("the thread that asks web servers takes no more work");
            return false;
        }
        worker.waiting.push_back({std::move(work), worker.current.get_token()});
    }
    worker.posted.notify_one();
    return true;
}

}  // namespace

void start_workers() {
    for (Worker* worker : {&portal, &mailbox}) worker->thread = std::jthread(serve, std::ref(*worker));
}

void stop_workers() {
    for (Worker* worker : {&portal, &mailbox}) stop(*worker);
}

bool post_to_worker(std::function<void(std::stop_token)> work) { return post(portal, std::move(work)); }

bool post_to_mailbox_worker(std::function<void(std::stop_token)> work) { return post(mailbox, std::move(work)); }

void cancel_work() {
    for (Worker* worker : {&portal, &mailbox}) cancel_work_of(*worker);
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
