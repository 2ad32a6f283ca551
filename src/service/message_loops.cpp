#include "service/message_loops.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>

#include "common/thread_name.h"
#include "messages/call_queue.h"
#include "messages/message_sending.h"
#include "platform/messaging/messaging.h"
#include "service/message_router.h"

namespace zan::message_loops {

namespace {

std::mutex asked_lock;
std::condition_variable asked_arrived;
std::deque<CallMessage> asked;  // somebody waits for each of them
std::atomic<bool> ending = false;

bool receive(messaging::Message received) {
    if (received.content().size() < sizeof(CallHeader)) return false;
    CallMessage message(std::move(received));
    if (!message.waits()) return call_queue::push(std::move(message));
    {
        std::lock_guard guard(asked_lock);
        asked.push_back(std::move(message));
    }
    asked_arrived.notify_one();
    return true;
}

}  // namespace

uint32_t open() {
    ending = false;
    return messaging::open(call_module, receive);
}

void close() {
    messaging::close(call_module);
    std::lock_guard guard(asked_lock);
    asked.clear();
}

void answer_requests() {
    std::unique_lock guard(asked_lock);
    while (true) {
        asked_arrived.wait(guard, [] { return ending || !asked.empty(); });
        if (ending) return;
        const CallMessage message = std::move(asked.front());
        asked.pop_front();
        guard.unlock();
        {
            std::lock_guard one_at_a_time(call_queue::call_lock());
            route_message(message);
        }
        guard.lock();
    }
}

std::thread start_call_thread() {
    return std::thread([] {
        name_this_thread("zan-calls");
        while (!ending) call_queue::run_next(std::chrono::seconds(1), route_message);
    });
}

void end() {
    {
        std::lock_guard guard(asked_lock);
        ending = true;
    }
    asked_arrived.notify_all();
    call_queue::wake();
}

}  // namespace zan::message_loops
