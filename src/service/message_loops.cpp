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
bool refusing = false;
std::atomic<bool> ending = false;

bool receive(messaging::Message received) {
    if (received.content().size() < sizeof(CallHeader)) return false;
    CallMessage message(std::move(received));
    {
        std::lock_guard guard(asked_lock);
        if (refusing && (message.waits() || message.envelope().receiver_part == call_part)) return false;
        if (!message.waits()) return call_queue::push(std::move(message));
        asked.push_back(std::move(message));
    }
    asked_arrived.notify_one();
    return true;
}

}  // namespace

uint32_t open() {
    refusing = ending = false;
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
        asked_arrived.wait(guard, [] { return refusing || !asked.empty(); });
        if (refusing) break;
        const CallMessage message = std::move(asked.front());
        asked.pop_front();
        guard.unlock();
        {
            std::lock_guard one_at_a_time(call_queue::call_lock());
            route_message(message);
        }
        guard.lock();
    }
    for (const CallMessage& message : asked) CALLMPROC_MSG_SendResp(message, messaging::no_receiver);
    asked.clear();
}

void refuse_requests() {
    {
        std::lock_guard guard(asked_lock);
        refusing = true;
    }
    asked_arrived.notify_all();
}

std::thread start_call_thread() {
    return std::thread([] {
        name_this_thread("zan-calls");
        while (!ending) call_queue::run_next(std::chrono::seconds(1), route_message);
    });
}

void end() {
    ending = true;
    call_queue::wake();
}

}  // namespace zan::message_loops
