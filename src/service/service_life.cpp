/*
 * Starts and stops the thread on which the call service runs, and keeps both in step with clients
 * that call from any thread. start_service creates the thread and returns once requests are taken,
 * while the modules may still be starting; the thread then works through the call queue until the
 * state leaves running. A stop sets the state, wakes the queue and joins the thread. Everything
 * turns on one state under one lock, with a condition variable that tells of its changes. The end
 * of the process has its own way, as it may come on a thread that a stop would wait for.
 */
#include "service/service_life.h"

#include <openssl/ssl.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <future>
#include <memory>
#include <mutex>
#include <system_error>
#include <thread>

#include "common/during_run.h"
#include "common/log.h"
#include "common/thread_name.h"
#include "events/start_event.h"
#include "platform/call_thread/call_queue.h"
#include "platform/media/media_api.h"
#include "service/client_work.h"
#include "service/conference_control_requests.h"
#include "service/last_words.h"
#include "service/module_order.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// The usual round is stopped, starting, running, stopping, stopped. A start that fails goes from
// starting to failed, and leaves that by way of stopping, when a later start or stop joins the old
// thread.
enum class State { stopped, starting, running, stopping, failed };

// Guards state, takes_requests and service_thread.
std::mutex state_lock;
std::condition_variable state_changed;
State state = State::stopped;
// Apart from the state, because it becomes true while that is still starting: requests may queue
// up before the modules are ready.
bool takes_requests = false;
std::thread service_thread;
pid_t its_process = 0;
thread_local bool is_service_thread = false;
StartedModules modules;  // of the service's thread

void set_state(State next) {
    {
        std::lock_guard guard(state_lock);
        state = next;
    }
    state_changed.notify_all();
}

bool runs() {
    std::lock_guard guard(state_lock);
    return state == State::running;
}

// Clients are shut out first, so that the queue isn't filled again from there. The second clear
// drops what was posted while the modules stopped.
void stop_everything() {
    close_to_clients();
    close_to_conference_control();
    // No posted work may meet a part that is gone.
    call_queue::clear();
    stop_modules(modules);
    call_queue::clear();
    RunState::forget_all();
}

void run_until_end() {
    if (start_modules(modules) == 0) {
        set_state(State::running);  // whoever wants to stop has waited for it
        tell_start_result(0);
        while (runs()) call_queue::run_next(1s);
        // What clients asked for before the end is still done.
        while (call_queue::waiting_requests() > 0 && call_queue::run_next(0ms)) {
        }
        say_last_words();
    }
    stop_everything();
}

void run_service() {
    name_this_thread("zan-calls");
    is_service_thread = true;
    if (const uint32_t opened = open_to_conference_control(); opened != 0) {
        LOG_ERROR("Init msg queue failed:0x%x!", opened);
        set_state(State::failed);
        return;
    }
    open_to_clients();
    const CALL_S_FEATURE& on = features();
    LOG_INFO(
        "bEnableAudio:%u, bEnableVideo:%u, bSupportCloudVideo:%u, bEnableBfcp:%u, bEnableH323:%u, "
        "bEnableCallPolicy:%u, bEnableHttpClt:%u, bEnableTunl:%u",
        on.bEnableAudio, on.bEnableVideo, on.bSupportCloudVideo, on.bEnableBfcp, on.bEnableH323, on.bEnableCallPolicy,
        on.bEnableHttpClt, on.bEnableTunl);
    {
        std::lock_guard guard(state_lock);
        takes_requests = true;
    }
    state_changed.notify_all();

    run_until_end();
    tell_start_result(1);
    // Unless a client stops it, its thread waits for one that does.
    std::lock_guard guard(state_lock);
    // Stopping must stay as it is, because the one who set it is joining this thread and sets
    // stopped afterwards.
    if (state != State::stopping) state = State::failed;
    state_changed.notify_all();
}

// Waits for the thread and forgets it.
void release(std::unique_lock<std::mutex>& guard) {
    // Called with the state at stopping, which keeps other starts and stops waiting. The lock has
    // to be free during the join: run_service takes it once more before it ends.
    std::thread thread = std::move(service_thread);
    guard.unlock();
    if (thread.joinable()) thread.join();
    guard.lock();
    takes_requests = false;
    state = State::stopped;
    state_changed.notify_all();
}

// A function of the client has ended the process, and never returns to the service's thread, which runs it.
void stop_from_within() {
    {
        std::lock_guard guard(state_lock);
        // Destroying a std::thread that is still joinable terminates the program, and this thread
        // can't join itself.
        if (service_thread.joinable()) service_thread.detach();
        if (state != State::running) return;
        state = State::stopping;
    }
    say_last_words();
    stop_everything();
}

}  // namespace

CALL_S_FEATURE& features() {
    static CALL_S_FEATURE chosen{.bEnableAudio = 1,
                                 .bEnableVideo = 1,
                                 .bSupportCloudVideo = 0,
                                 .bEnableBfcp = 1,
                                 .bEnableH323 = 0,
                                 .bEnableCallPolicy = 1,
                                 .bEnableHttpClt = 0,
                                 .bEnableTunl = 0};
    return chosen;
}

Result start_service(void (*at_exit)()) {
    // The statics below are set by the first call alone: a later at_exit is ignored, and the exit
    // handler is registered once, however often the service starts.
    LOG_INFO("ZAN CALL VERSION:%s, BUILD DATE:%s, %s", ZAN_VERSION, __DATE__, __TIME__);
    // Others may still use OpenSSL while the process ends. Where the host cleans it up, what came first ends last.
    static const auto leave = at_exit;
    constexpr auto leave_if_it_runs_here = [] {
        if (its_process == getpid()) leave();  // a child that the host forks ends by here, too
    };
    static const bool stops_at_exit =
        OPENSSL_init_ssl(OPENSSL_INIT_NO_ATEXIT, nullptr) == 1 && std::atexit(leave_if_it_runs_here) == 0;
    if (!stops_at_exit) LOG_WARNING("the service must be stopped by zan_call_uninit");

    std::unique_lock guard(state_lock);
    state_changed.wait(guard, [] { return state != State::stopping; });
    if (state == State::running) {
        LOG_INFO("Call is already Init");
        return 0;
    }
    // The failed thread has to be joined before service_thread can take a new one.
    if (state == State::failed) {
        state = State::stopping;
        release(guard);
    }
    if (state == State::stopped) {
        state = State::starting;
        try {
            its_process = getpid();
            service_thread = std::thread(run_service);
        } catch (const std::system_error& error) {
            LOG_ERROR("MOSK_PthreadCreate MainThread failed: %s", error.what());
            // The lock has been held since starting was set, so nobody has seen that state and
            // nobody needs to be told.
            state = State::stopped;
            return 0xFFFFFFFF;
        }
    }
    // A caller that finds another's start under way comes here too and shares its outcome. After
    // 30 seconds without one the answer is an error, though the thread goes on.
    state_changed.wait_for(guard, 30s, [] { return takes_requests || state != State::starting; });
    return takes_requests && state != State::failed ? 0 : CALL_E_ERR_SYSTEM_ERROR;
}

void stop_service() {
    std::unique_lock guard(state_lock);
    // A stop can't cut a start short: run_until_end would set running over stopping, and the join
    // would never end.
    state_changed.wait(guard, [] { return state != State::starting; });
    if (state == State::stopping) {
        // Another thread may start it again at once.
        state_changed.wait(guard, [] { return state != State::stopping; });
        return;
    }
    if (state == State::stopped) return;
    state = State::stopping;
    close_to_clients();
    call_queue::wake();
    release(guard);
    LOG_INFO("zan_call_uninit leave !");
}

bool on_thread_of_service() { return is_service_thread || media::runs_client_function(); }

void stop_service_with_process() {
    if (is_service_thread) return stop_from_within();
    if (!media::runs_client_function()) return stop_service();
    // Others may wait for this thread already.
    const auto stopped = std::make_shared<std::promise<void>>();
    // A stop may wait for the media thread that runs this function, so another thread does it. The
    // promise is shared because this function gives up after 5 seconds, and set_value may come
    // later.
    std::thread([stopped] {
        media::leave_to_itself();
        stop_service();
        stopped->set_value();
    }).detach();
    stopped->get_future().wait_for(5s);
}

// Waits just while a start is under way, for at most 30 seconds; a stopped or failed service is
// answered with false at once.
bool service_has_started() {
    std::unique_lock guard(state_lock);
    state_changed.wait_for(guard, 30s, [] { return state != State::starting; });
    if (state != State::running) LOG_ERROR("call Init fail !");
    return state == State::running;
}

}  // namespace zan
