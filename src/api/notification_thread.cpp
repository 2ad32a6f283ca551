#include "api/notification_thread.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <future>
#include <memory>
#include <mutex>
#include <thread>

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
};

std::mutex lock;
std::shared_ptr<Listener> listener;
uint32_t registrations = 0;

// Over a stop of the service.
struct KeptCallback {
    CALL_FN_PROCESS_NOTIFY callback = nullptr;
    uint32_t registrations = 0;
} kept;

thread_local const Listener* heard_here = nullptr;

void hand_over(Listener& client, const CallMessage& event) {
    current_length = event.body().size();
    client.callback.load()(event.id(), event.p1(), event.p2(), event.body().data());
    current_length = 0;
}

void listen(const std::shared_ptr<Listener>& client) {
    name_this_thread("zan-events");
    heard_here = client.get();
    for (;;) {
        const CallMessage event = client->events.next();
        hand_over(*client, event);
        if (event.id() == CALL_E_EVT_EXIT_UI_MSGQUEUE) return client->ended.set_value();
    }
}

uint32_t start_listening(CALL_FN_PROCESS_NOTIFY callback) {
    auto client = std::make_shared<Listener>();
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
    client->thread = std::thread(listen, client);
    listener = client;
    return 0;
}

std::shared_ptr<Listener> take_listener() {
    registrations = 0;
    if (listener) {
        messaging::close(listener->name);
        remove_client(listener->name);
    }
    return std::move(listener);
}

// The callback still gets what was posted before, as far as it is quick, and the end as its last event.
void finish(const std::shared_ptr<Listener>& client) {
    if (!client) return;
    client->events.end(std::chrono::steady_clock::now() + time_for_the_rest);
    if (heard_here == client.get())
        client->thread.detach();
    else
        client->thread.join();
}

}  // namespace

uint32_t set_notify_callback(CALL_FN_PROCESS_NOTIFY callback, SecondCallback second) {
    if (!callback) {
        LOG_ERROR("Invalid param, callback_process_notify NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::lock_guard guard(lock);
    if (!listener) {
        const uint32_t result = start_listening(callback);
        if (result == 0) registrations = 1;
        return result;
    }
    if (second == SecondCallback::replaces_the_first) {
        listener->callback = callback;
        ++registrations;
    }
    return 0;
}

uint32_t deregister_one_callback() {
    std::unique_lock guard(lock);
    if (registrations > 1) {
        --registrations;
        return 0;
    }
    kept = {};
    const auto client = take_listener();
    guard.unlock();
    finish(client);
    return 0;
}

void pause_notify_callback() {
    std::unique_lock guard(lock);
    if (listener) kept = {listener->callback, registrations};
    const auto client = take_listener();
    guard.unlock();
    finish(client);
    forget_start_result();
}

void resume_notify_callback() {
    const std::lock_guard guard(lock);
    if (listener || !kept.callback || start_listening(kept.callback) != 0) return;
    registrations = kept.registrations;
}

void silence_callback() {
    std::unique_lock guard(lock);
    const auto client = take_listener();
    guard.unlock();
    if (!client) return;
    client->callback = [](uint32_t, uint32_t, uint32_t, void*) {};
    client->events.end(std::chrono::steady_clock::now());
    // The callback itself may have ended the process, or wait for the thread that did.
    if (!on_notification_thread()) client->ended.get_future().wait_for(time_for_the_rest);
    client->thread.detach();
}

bool on_notification_thread() { return heard_here != nullptr; }

size_t event_data_length() { return current_length; }

}  // namespace zan
