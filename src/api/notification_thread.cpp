#include "api/notification_thread.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <semaphore>
#include <thread>
#include <utility>

#include "common/log.h"
#include "common/thread_name.h"
#include "events/client_names.h"
#include "events/start_event.h"
#include "messages/message_sending.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Behind a callback that hangs, events are refused rather than kept without end.
constexpr size_t most_waiting = 65535;

constexpr std::chrono::seconds time_for_the_rest{1};
constexpr std::chrono::seconds longest_event{5};
constexpr std::chrono::milliseconds time_to_register{500};

thread_local size_t current_length = 0;

class EventQueue {
public:
    bool push(CallMessage event) {
        {
            std::lock_guard guard(lock_);
            // How the start or the stop went is always told.
            if (events_.size() >= most_waiting && event.id() != CALL_E_EVT_CALL_INIT_FINISH) {
                if (++dropped_ == 1) LOG_ERROR("the client's callback is too slow: events are dropped");
                return false;
            }
            events_.push_back(std::move(event));
        }
        arrived_.notify_one();
        return true;
    }

    // What isn't told by then is dropped, but for the end itself.
    void end(std::chrono::steady_clock::time_point limit) {
        {
            std::lock_guard guard(lock_);
            limit_ = limit;
            events_.push_back(CallMessage(CALL_E_EVT_EXIT_UI_MSGQUEUE, {}));
        }
        arrived_.notify_one();
    }

    CallMessage next() {
        std::unique_lock guard(lock_);
        arrived_.wait(guard, [this] { return !events_.empty(); });
        if (std::chrono::steady_clock::now() >= limit_)
            dropped_ += std::erase_if(events_, [](const CallMessage& event) {
                return event.id() != CALL_E_EVT_CALL_INIT_FINISH && event.id() != CALL_E_EVT_EXIT_UI_MSGQUEUE;
            });
        CallMessage event = std::move(events_.front());
        events_.pop_front();
        if (event.id() == CALL_E_EVT_EXIT_UI_MSGQUEUE && dropped_ > 0)
            LOG_WARNING("the client's callback was too slow for %zu events", dropped_);
        return event;
    }

private:
    std::mutex lock_;
    std::condition_variable arrived_;
    std::deque<CallMessage> events_;
    std::chrono::steady_clock::time_point limit_ = std::chrono::steady_clock::time_point::max();
    size_t dropped_ = 0;
};

struct Listener {
    std::string name;
    std::atomic<CALL_FN_PROCESS_NOTIFY> callback;
    EventQueue events;
    std::thread thread;
    std::promise<void> ended;
    // Else its callback is that of the last run. The client may be about to register another one, because what the
    // first needs is gone.
    bool is_registered = true;
    std::binary_semaphore registers{0};
    std::atomic<bool> has_begun = false;
};

std::mutex lock;
std::shared_ptr<Listener> listener;
std::shared_future<void> last_end;  // of the one before
CALL_FN_PROCESS_NOTIFY callback_of_last_run = nullptr;

thread_local const Listener* heard_here = nullptr;

void hear_nothing(uint32_t, uint32_t, uint32_t, void*) {}

void hand_over(Listener& client, const CallMessage& event) {
    current_length = event.body().size();
    client.callback.load()(event.id(), event.p1(), event.p2(), event.body().data());
    current_length = 0;
}

void listen(const std::shared_ptr<Listener>& client, bool is_registered) {
    name_this_thread("zan-events");
    heard_here = client.get();
    if (!is_registered) client->registers.try_acquire_for(time_to_register);
    client->has_begun = true;
    for (;;) {
        const CallMessage event = client->events.next();
        hand_over(*client, event);
        if (event.id() == CALL_E_EVT_EXIT_UI_MSGQUEUE) return client->ended.set_value();
    }
}

uint32_t start_listening(CALL_FN_PROCESS_NOTIFY callback, bool is_registered) {
    auto client = std::make_shared<Listener>();
    client->is_registered = is_registered;
    client->name = client_name();
    client->callback = callback;
    if (!add_client(client->name)) {
        LOG_ERROR("no room for client %s", client->name.c_str());
        return 1;
    }
    const std::weak_ptr<Listener> receiver = client;
    const uint32_t opened = messaging::open(client->name, [receiver](CallMessage message) {
        const auto client = receiver.lock();
        return client && client->events.push(std::move(message));
    });
    if (opened != 0) {
        LOG_ERROR("msg init fail, clientName:%s, ret:0x%x", client->name.c_str(), opened);
        remove_client(client->name);
        return opened;
    }
    client->thread = std::thread(listen, client, is_registered);
    listener = client;
    return 0;
}

std::shared_ptr<Listener> take_listener() {
    if (listener) {
        messaging::close(listener->name);
        remove_client(listener->name);
        last_end = listener->ended.get_future();
    }
    return std::move(listener);
}

}  // namespace

uint32_t set_notify_callback(CALL_FN_PROCESS_NOTIFY callback, SecondCallback second) {
    if (!callback) {
        LOG_ERROR("Invalid param, callback_process_notify NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::lock_guard guard(lock);
    if (!listener) return start_listening(callback, true);
    const bool was_registered = std::exchange(listener->is_registered, true);
    if (was_registered && second == SecondCallback::keeps_the_first) return 0;
    const bool is_another = listener->callback.exchange(callback) != callback;
    if (was_registered) return 0;
    listener->registers.release();
    if (is_another && listener->has_begun) tell_start_result_again();
    return 0;
}

void resume_notify_callback() {
    const std::lock_guard guard(lock);
    if (!listener && callback_of_last_run) logged(Result{start_listening(callback_of_last_run, false)});
}

void end_notify_callback(bool until_next_start) {
    std::unique_lock guard(lock);
    if (!until_next_start)
        callback_of_last_run = nullptr;
    else if (listener)
        callback_of_last_run = listener->callback;
    const auto client = take_listener();
    const auto end = last_end;
    guard.unlock();
    if (!client) {
        // Another thread ends it just now: who returns from here frees what the callback needs, too.
        if (end.valid() && !on_notification_thread()) end.wait_for(2 * time_for_the_rest);
        return;
    }
    const bool is_its_own_wish = heard_here == client.get();
    // What the client frees after this is never called.
    if (is_its_own_wish) client->callback = hear_nothing;
    client->events.end(std::chrono::steady_clock::now() + time_for_the_rest);
    if (is_its_own_wish) return client->thread.detach();
    if (end.wait_for(longest_event) == std::future_status::ready) return client->thread.join();
    // It may wait for the very thread that stands here, as when it hands events to the client's window.
    LOG_ERROR("the client's callback doesn't return: it is left behind, and hears nothing more");
    client->callback = hear_nothing;
    client->thread.detach();
}

void silence_callback() {
    std::unique_lock guard(lock);
    const auto client = take_listener();
    const auto end = last_end;
    guard.unlock();
    if (!client) return;
    client->callback = hear_nothing;
    client->events.end(std::chrono::steady_clock::now());
    // The callback itself may have ended the process, or wait for the thread that did.
    if (!on_notification_thread()) end.wait_for(time_for_the_rest);
    client->thread.detach();
}

bool on_notification_thread() { return heard_here != nullptr; }

size_t event_data_length() { return current_length; }

}  // namespace zan
