/*
 * Queues work for three threads, each of which is started by the first item posted to it. An item
 * waits together with a stop token; cancelling doesn't take it out of the queue, it is run with a
 * token that is already stopped. The answers of ask_for_user and do_for_user travel back to the
 * call thread, bound to the login that was there when they were posted. start_workers has to come
 * before the first post, and stop_workers joins the threads and empties the queues.
 */
#include "portal/worker.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "common/during_login.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/thread_name.h"
#include "platform/call_thread/call_thread.h"
#include "platform/timers/timers.h"

namespace zan::portal {

namespace {

// Counted for each worker by itself, without the item that is running.
constexpr size_t most_waiting = 32;

using Work = std::function<void(const std::stop_token&)>;

// A thread that is there as soon as it is needed.
struct Worker {
    const char name[16];
    std::mutex lock{};
    std::condition_variable_any posted{};
    std::deque<std::pair<std::stop_token, Work>> waiting{};  // each with what it is for
    std::jthread thread{};
};
Worker logins{"zan-portal"}, mailbox{"zan-mailbox"}, conferences{"zan-booked"};
Worker* const workers[] = {&logins, &mailbox, &conferences};

// Of the call thread
bool open = false;
std::stop_source login;    // for all that is posted until the next cancel
std::stop_source errands;  // for what goes on when its user leaves

void serve(const std::stop_token& ending, Worker& worker) {
    name_this_thread(worker.name);
    while (true) {
        std::unique_lock guard(worker.lock);
        const bool has_work = worker.posted.wait(guard, ending, [&worker] { return !worker.waiting.empty(); });
        // The end goes before the work: what still waits when the worker is told to stop isn't
        // run.
        if (!has_work || ending.stop_requested()) return;
        const auto [purpose, work] = std::move(worker.waiting.front());
        worker.waiting.pop_front();
        // The work may wait long for a server. With the lock held, post would make the call thread
        // wait as well.
        guard.unlock();
        work(purpose);
    }
}

bool post(Worker& worker, std::stop_token purpose, Work work) {
    {
        std::lock_guard guard(worker.lock);
        if (!open || worker.waiting.size() >= most_waiting) {
            LOG_ERROR("the thread that asks web servers takes no more work");
            return false;
        }
        worker.waiting.emplace_back(std::move(purpose), std::move(work));
    }
    // The item is queued before the thread exists and isn't lost, because serve looks at the queue
    // before it sleeps. The thread member isn't guarded by the lock, so only the call thread may
    // post.
    if (!worker.thread.joinable()) worker.thread = std::jthread(serve, std::ref(worker));
    worker.posted.notify_one();
    return true;
}

bool post_for_user(uint32_t account, Concern concern, std::stop_token purpose,
                   std::function<TakeAnswer(const std::stop_token&)> work) {
    // The login is taken now and not when the answer comes, so an answer can't reach a later
    // login. An empty answer posts nothing.
    const auto work_and_tell = [login = login_of(account), work = std::move(work)](const std::stop_token& stop) {
        if (const TakeAnswer answer = work(stop)) call_thread::post(while_lasts(login, answer));
    };
    return post(concern == Concern::mailbox ? mailbox : conferences, std::move(purpose), work_and_tell);
}

}  // namespace

void start_workers() {
    open = true;
    // A stopped source stays stopped, so errands need a new one after stop_workers.
    errands = {};
}

void stop_workers() {
    open = false;
    // All are told to stop before the first is joined, so that their last moments overlap and
    // don't add up.
    for (Worker* worker : workers) worker->thread.request_stop();
    cancel_work();
    errands.request_stop();
    for (uint32_t account = 0; account < account_count; ++account) end_questions_of(account);
    for (Worker* worker : workers) {
        // The assignment joins the old thread. After that nobody else uses the queue, and it can
        // be cleared without the lock.
        worker->thread = {};  // once it has ended
        worker->waiting.clear();
    }
}

bool post_to_worker(std::function<void(std::stop_token)> work) {
    return post(logins, login.get_token(), std::move(work));
}

void cancel_work() {
    std::stop_source cancelled;
    // The new source is in place before the old one is stopped, so whatever is posted from then on
    // isn't cancelled with the rest.
    std::swap(cancelled, login);
    cancelled.request_stop();
}

bool ask_for_user(uint32_t account, Concern concern, std::function<TakeAnswer(const std::stop_token&)> question) {
    return post_for_user(account, concern, login_of(account), std::move(question));
}

bool do_for_user(uint32_t account, Concern concern, std::function<TakeAnswer(const std::stop_token&)> errand) {
    return post_for_user(account, concern, errands.get_token(), std::move(errand));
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
    // The timer's function takes the same lock, so it is let go before the timer is cancelled.
    guard.unlock();
    timers::cancel(timer);
    // If the time runs out and the stop comes together, the stop counts.
    return over && !stop.stop_requested();
}

}  // namespace zan::portal
