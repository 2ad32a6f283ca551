/*
 * Carries messages to receivers registered by name, either one way with post or with a wait for
 * the reply in ask. A ticket in the envelope ties a reply to its waiting sender. Modules and
 * waiting senders have a lock each; the two are never held together, and neither is held while a
 * receiver runs.
 */
#include "platform/messaging/messaging.h"

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <unordered_map>

#include "common/text.h"

namespace zan::messaging {

namespace {

// Lives on the stack of ask; the table holds only a pointer, which ask removes under senders_lock
// before it returns.
struct WaitingSender {
    std::string asked;
    std::condition_variable done;
    Message answer;
    uint32_t result = timed_out;
    bool finished = false;
};

std::shared_mutex modules_lock;
std::map<std::string, std::shared_ptr<Receiver>, std::less<>> modules;

std::mutex senders_lock;
std::unordered_map<uint32_t, WaitingSender*> senders;
uint32_t last_ticket = 0;

std::shared_ptr<Receiver> receiver_of(std::string_view name) {
    std::shared_lock guard(modules_lock);
    const auto module = modules.find(name);
    return module == modules.end() ? nullptr : module->second;
}

// The caller holds senders_lock and has checked that the sender isn't finished yet.
void finish(WaitingSender& sender, uint32_t result, Message answer) {
    sender.result = result;
    sender.answer = std::move(answer);
    sender.finished = true;
    sender.done.notify_one();
}

}  // namespace

uint32_t open(std::string_view name, Receiver receiver) {
    std::unique_lock guard(modules_lock);
    // Names are cut first, so two long ones with the same beginning collide and the second gets
    // name_taken.
    const auto [module, fresh] = modules.try_emplace(std::string(name.substr(0, longest_name)));
    if (!fresh) return name_taken;
    module->second = std::make_shared<Receiver>(std::move(receiver));
    return 0;
}

void close(std::string_view name) {
    name = name.substr(0, longest_name);
    // Declared out here so that the receiver, if this is its last owner, is destroyed after both
    // locks are released. A post under way has its own share.
    std::shared_ptr<Receiver> closed;
    {
        std::unique_lock guard(modules_lock);
        if (const auto module = modules.find(name); module != modules.end()) {
            closed = std::move(module->second);
            modules.erase(module);
        }
    }
    std::lock_guard guard(senders_lock);
    for (auto& [ticket, sender] : senders)
        if (sender->asked == name && !sender->finished) finish(*sender, no_receiver, {});
}

bool is_open(std::string_view name) { return receiver_of(name.substr(0, longest_name)) != nullptr; }

uint32_t post(Message message) {
    const std::shared_ptr<Receiver> receiver = receiver_of(text_of(message.envelope().receiver));
    if (!receiver) return no_receiver;
    return (*receiver)(std::move(message)) ? 0 : queue_full;
}

uint32_t ask(Message message, milliseconds limit, Message& answer) {
    WaitingSender sender;
    sender.asked = text_of(message.envelope().receiver);

    std::unique_lock guard(senders_lock);
    // 0 means that nobody waits. After 4294967295 the count wraps to 0, skips it and goes on with
    // 1, unless that is still in use.
    do ++last_ticket;
    while (last_ticket == 0 || senders.contains(last_ticket));
    const uint32_t ticket = last_ticket;
    senders.emplace(ticket, &sender);
    // The receiver may call answer before post returns, and that takes this lock. The sender is
    // already in the table, so such an early reply finds it.
    guard.unlock();

    message.envelope().ticket = ticket;
    const uint32_t sent = post(std::move(message));

    guard.lock();
    if (sent == 0) sender.done.wait_for(guard, limit, [&] { return sender.finished; });
    // From here on a late reply finds no ticket and is dropped.
    senders.erase(ticket);
    if (sent != 0) return sent;
    answer = std::move(sender.answer);
    return sender.result;
}

void answer(uint32_t ticket, Message message) {
    std::lock_guard guard(senders_lock);
    if (const auto sender = senders.find(ticket); sender != senders.end() && !sender->second->finished)
        finish(*sender->second, 0, std::move(message));
}

}  // namespace zan::messaging
