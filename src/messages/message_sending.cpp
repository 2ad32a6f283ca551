/*
 * Delivers messages to modules by name, with or without a wait for the answer. Both ways address
 * the envelope and call the receiver's function. A sender that waits also enters a record from its
 * own stack in a table, under a ticket that travels in the envelope. By that ticket
 * answer_message() finds the record, stores the answer and wakes the sender; close() does the
 * same, without an answer, for those who wait for the closed module. While a record is in the
 * table, it is touched only under senders_lock.
 */
#include "messages/message_sending.h"

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <unordered_map>

#include "common/log.h"
#include "common/text.h"
#include "messages/message_names.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using messaging::Receiver;

struct WaitingSender {
    std::string asked;
    std::condition_variable done;
    CallMessage answer;
    // Stands when the time runs out before finish() is called.
    uint32_t result = messaging::timed_out;
    bool finished = false;
};

std::shared_mutex modules_lock;
// Shared, so that a receiver which close() takes out lives on until a post() that is calling it
// returns.
std::map<std::string, std::shared_ptr<Receiver>, std::less<>> modules;

std::mutex senders_lock;
std::unordered_map<uint32_t, WaitingSender*> senders;
uint32_t last_ticket = 0;

std::shared_ptr<Receiver> receiver_of(std::string_view name) {
    std::shared_lock guard(modules_lock);
    const auto module = modules.find(name);
    return module == modules.end() ? nullptr : module->second;
}

// Call with senders_lock held, also for the notification: once the lock is free, the sender may
// return and destroy the record along with its condition variable.
void finish(WaitingSender& sender, uint32_t result, CallMessage answer) {
    sender.result = result;
    sender.answer = std::move(answer);
    sender.finished = true;
    sender.done.notify_one();
}

// The receiver is called without modules_lock, so it may open or close modules itself.
Result post(CallMessage message) {
    const std::shared_ptr<Receiver> receiver = receiver_of(text_of(message.envelope().receiver));
    if (!receiver) return messaging::no_receiver;
    return (*receiver)(std::move(message)) ? 0 : messaging::queue_full;
}

Result ask(CallMessage message, std::chrono::milliseconds limit, CallMessage& answer) {
    WaitingSender sender;
    sender.asked = text_of(message.envelope().receiver);

    std::unique_lock guard(senders_lock);
    // 0 means that nobody waits, and a ticket still in use would lead an answer to the wrong
    // sender.
    do ++last_ticket;
    while (last_ticket == 0 || senders.contains(last_ticket));
    const uint32_t ticket = last_ticket;
    senders.emplace(ticket, &sender);
    guard.unlock();

    message.envelope().ticket = ticket;
    // The record is already in the table and the lock is free, because the receiver may answer
    // before post() returns. The finished flag then ends the wait at once.
    const uint32_t sent = post(std::move(message));

    guard.lock();
    if (sent == 0) sender.done.wait_for(guard, limit, [&] { return sender.finished; });
    // From here on a late answer finds no ticket and is dropped.
    senders.erase(ticket);
    if (sent != 0) return sent;
    answer = std::move(sender.answer);
    return sender.result;
}

enum class Shown { whole, without_p2, never };

// Some travel too often to log; others carry keys that a caller types: PINs and card numbers.
Shown shown(uint32_t id) {
    switch (id) {
        case CALL_E_EVT_NET_QUALITY_CHANGE:
        case CALL_E_EVT_STATISTIC_NETINFO:
        case CALL_E_EVT_VIDEO_STATISTIC_NETINFO:
        case 268:
        case 275:
        case 288:
        case CALL_E_MSG_GET_CHANNEL_INFO:
        case CALL_E_MSG_GET_CALL_INFO:
        case CALL_E_MSG_SET_CFG:
        case CALL_E_MSG_GET_CFG:
        case CALL_E_MSG_GET_ACCOUNTID:
        case 10001:
            return Shown::never;
        case CALL_E_MSG_SEND_DTMF:
        case CALL_E_MSG_SERVERCONF_SEND_DTMF:
            return Shown::without_p2;
        // An id not listed is logged with all three parameters, so a new message with private ones
        // needs a case above.
        default:
            return Shown::whole;
    }
}

void log_message(const CallMessage& message, Address from, Address to) {
    const char* name = CALLMPROC_MSG_GetString(message.id());
    const int from_size = static_cast<int>(from.module.size()), to_size = static_cast<int>(to.module.size());
    switch (shown(message.id())) {
        case Shown::whole:
            LOG_INFO("ulMsgID = 0x%08x[%s], ulParam123 = [0x%x, %u, %u], from [%.*s] to [%.*s]", message.id(), name,
                     message.p1(), message.p2(), message.p3(), from_size, from.module.data(), to_size,
                     to.module.data());
            break;
        case Shown::without_p2:
            LOG_INFO("ulMsgID = 0x%08x[%s], ulParam13 = [0x%x, %u], from [%.*s] to [%.*s]", message.id(), name,
                     message.p1(), message.p3(), from_size, from.module.data(), to_size, to.module.data());
            break;
        case Shown::never:
            break;
    }
}

CallMessage addressed(CallMessage message, Address from, Address to) {
    Envelope& envelope = message.envelope();
    copy_text(envelope.sender, from.module);
    envelope.sender_part = from.part;
    copy_text(envelope.receiver, to.module);
    envelope.receiver_part = to.part;
    return message;
}

}  // namespace

Result messaging::open(std::string_view name, Receiver receiver) {
    std::unique_lock guard(modules_lock);
    // Names are cut alike here, in close() and in is_open(), so that a long one meets the same
    // entry.
    const auto [module, fresh] = modules.try_emplace(std::string(name.substr(0, longest_name)));
    if (!fresh) return name_taken;
    module->second = std::make_shared<Receiver>(std::move(receiver));
    return 0;
}

void messaging::close(std::string_view name) {
    name = name.substr(0, longest_name);
    std::shared_ptr<Receiver> closed;
    {
        std::unique_lock guard(modules_lock);
        if (const auto module = modules.find(name); module != modules.end()) {
            closed = std::move(module->second);
            modules.erase(module);
        }
    }
    // This must come after the removal. ask() enters its record before it looks for the receiver,
    // so whoever still found the module is in the table by now, and whoever comes later gets
    // no_receiver from post().
    std::lock_guard guard(senders_lock);
    for (auto& [ticket, sender] : senders)
        if (sender->asked == name && !sender->finished) finish(*sender, no_receiver, {});
}

bool messaging::is_open(std::string_view name) { return receiver_of(name.substr(0, longest_name)) != nullptr; }

Result send_message(CallMessage message, Address from, Address to) {
    // An empty message has no envelope, so nothing may read its fields before this test.
    if (!message) {
        LOG_ERROR("CALLMPROC_MSG_ERR_TOOLARGE");
        return message_too_large;
    }
    log_message(message, from, to);
    const uint32_t id = message.id();
    const uint32_t result = post(addressed(std::move(message), from, to));
    if (result != 0)
        LOG_ERROR("MOSK_MSG_AsynSend error:%#x, msgid: %#x[%s], to [%.*s, recvMid=%#x]", result, id,
                  CALLMPROC_MSG_GetString(id), static_cast<int>(to.module.size()), to.module.data(), to.part);
    return result;
}

Result send_and_wait(CallMessage message, Address from, Address to, std::chrono::milliseconds limit,
                     CallMessage& answer) {
    answer = {};
    if (!message) {
        LOG_ERROR("ulMsgSize > CALLMPROC_MSG_MAXSIZE(%zu)!! return", longest_message);
        return message_too_large;
    }
    log_message(message, from, to);
    // Only warns: the message is still sent and waited for. If the calling thread is the one that
    // would answer, the wait lasts to the limit.
    if (from.module == to.module)
        LOG_WARNING("[%.*s] sends msg to itself using SynSend, This is a potentially Bomb, using AsynSend instead",
                    static_cast<int>(from.module.size()), from.module.data());
    const uint32_t id = message.id();
    const uint32_t result = ask(addressed(std::move(message), from, to), limit, answer);
    if (result != 0) {
        LOG_ERROR("MOSK_MSG_SynSend error:%#x, msgid: %#x[%s], to [%.*s, recvMid=%#x]", result, id,
                  CALLMPROC_MSG_GetString(id), static_cast<int>(to.module.size()), to.module.data(), to.part);
        return result;
    }
    return 0;
}

void answer_message(const CallMessage& request, uint32_t result, Parameters values, std::span<const std::byte> data) {
    if (!request.waits()) return;
    CallMessage answer(0, values, data, result);
    if (!answer) {
        // The sender must not wait for what can't travel.
        LOG_ERROR("Invalid param, answer of %zu bytes > CALLMPROC_MSG_MAXSIZE(%zu)", data.size(), longest_message);
        // Without a body it fits, and the sender finds the reason in the answer's result.
        answer = CallMessage(0, {}, {}, message_too_large);
    }
    std::lock_guard guard(senders_lock);
    const auto sender = senders.find(request.envelope().ticket);
    // 0 says only that an answer came; the receiver's own result is in the answer's header. A
    // second answer to one request is dropped.
    if (sender != senders.end() && !sender->second->finished) finish(*sender->second, 0, std::move(answer));
}

}  // namespace zan
