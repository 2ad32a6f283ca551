/*
 * Runs the SIP library on a thread of its own and brings work to it from other threads. post puts
 * work in a list and rings the doorbell, on which the library's loop calls run_waiting. start
 * returns once the thread has opened the library or failed; stop ends the loop and waits until the
 * thread has taken everything down.
 */
#include "platform/sip/wire/engine.h"

#include <sys/resource.h>

#include <future>
#include <mutex>
#include <thread>
#include <vector>

#include "common/log.h"
#include "common/thread_name.h"
#include "platform/sip/wire/connections.h"
#include "platform/sip/wire/exchange.h"
#include "platform/sip/wire/library.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/signal_trace.h"
#include "platform/sip/wire/transports.h"

namespace zan::sip::engine {

namespace {

// Guards the list and the doorbell together, so nothing is added once the doorbell is gone.
std::mutex guard;
std::vector<std::function<void()>> waiting;
mqueue* doorbell = nullptr;

std::thread thread;
struct ::sip* library = nullptr;

// The work runs without the lock, so it may post more; that finds the list empty and rings again.
void run_waiting(int, void*, void*) {
    std::vector<std::function<void()>> now;
    {
        std::lock_guard lock(guard);
        now.swap(waiting);
    }
    for (auto& work : now) work();
}

// The library's table of descriptors must end below the limit of the process, or idle connections fill a core.
int descriptors() {
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    // A limit of 1024 gives 1023, and an unlimited one 8191: the smaller is taken before the cast,
    // which couldn't hold the other.
    return static_cast<int>(std::min<rlim_t>(limit.rlim_cur, 8192)) - 1;
}

void tell(int level, const char* text, size_t length, void*) {
    LOG_AT(level <= DBG_WARNING ? log::warning : log::debug, "%.*s", static_cast<int>(std::min<size_t>(length, 200)),
           text);
}

bool open_library() {
    re_thread_init();
    fd_setsize(descriptors());
    mqueue* bell = nullptr;
    if (sip_alloc(&library, nullptr, 4096, 4096, 256, nullptr, nullptr, nullptr) != 0) return false;
    trace_signals(library);
    if (mqueue_alloc(&bell, run_waiting, nullptr) != 0) return false;
    std::lock_guard lock(guard);
    // Set last: until here post drops what it gets.
    doorbell = bell;
    return true;
}

void close_library() {
    std::vector<std::function<void()>> dropped;
    {
        std::lock_guard lock(guard);
        doorbell = static_cast<mqueue*>(mem_deref(doorbell));
        dropped.swap(waiting);
    }
    // Destroyed outside the lock, because what the work holds may call post as it goes, and that
    // takes the same lock.
    dropped.clear();
    if (library) sip_close(library, true);
    library = static_cast<struct ::sip*>(mem_deref(library));
    re_thread_close();
}

void run(std::promise<bool> started) {
    name_this_thread("zan-sip");
    const bool ok = open_library();
    if (ok) {
        listen_to_the_network();
        started.set_value(true);
        re_main(nullptr);
        leave_the_network();
        drop_requests();
        stop_resolver();
        close_transports();
        forget_connections();
    }
    close_library();
    // Failure is told after the cleanup, so start has little left to wait for when it joins the
    // thread.
    if (!ok) started.set_value(false);
}

}  // namespace

bool start() {
    // Done once for the process; a failure is kept, and every later start fails too.
    static const int library_ready = [] {
        dbg_init(DBG_WARNING, DBG_NONE);
        dbg_handler_set(tell, nullptr);
        return libre_init();
    }();
    if (library_ready != 0 || thread.joinable()) return false;

    std::promise<bool> started;
    std::future<bool> result = started.get_future();
    thread = std::thread(run, std::move(started));
    if (result.get()) return true;
    thread.join();
    return false;
}

void stop() {
    if (!thread.joinable()) return;
    // The loop has to be cancelled from its own thread. Work posted earlier still runs before
    // that.
    post([] { re_cancel(); });
    thread.join();
}

void post(std::function<void()> work) {
    std::lock_guard lock(guard);
    if (!doorbell) return;
    waiting.push_back(std::move(work));
    // One ring serves the whole list: of five pieces posted before the loop wakes, just the first
    // rings.
    if (waiting.size() == 1) mqueue_push(doorbell, 0, nullptr);
}

struct ::sip* stack() { return library; }

}  // namespace zan::sip::engine
