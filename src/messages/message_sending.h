// Named modules of this process, such as the service and its clients, send each other messages.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string_view>

#include "common/result.h"
#include "messages/call_message.h"

namespace zan {

namespace messaging {

constexpr uint32_t no_receiver = 0x80168004;
constexpr uint32_t timed_out = 0x80168005;
constexpr uint32_t queue_full = 0x80168017;
constexpr uint32_t name_taken = 0x80168015;

constexpr size_t longest_name = 11;

// Takes a message over on the sender's thread, so it only queues it. False: no room.
using Receiver = std::function<bool(CallMessage)>;

Result open(std::string_view name, Receiver receiver);

// Senders that still wait for this module are told that it is gone.
void close(std::string_view name);

bool is_open(std::string_view name);

}  // namespace messaging

constexpr std::string_view call_module = "call";

struct Address {
    std::string_view module;
    uint32_t part = 0;
};

constexpr uint32_t message_too_large = 0xFFFFFFFF;

// 0: the receiver has it in its queue.
Result send_message(CallMessage message, Address from, Address to);

// 0: `answer` holds the receiver's answer; its result() is the result of the request.
Result send_and_wait(CallMessage message, Address from, Address to, std::chrono::milliseconds limit,
                     CallMessage& answer);

// Nothing when the sender doesn't wait, or doesn't any more.
void answer_message(const CallMessage& request, uint32_t result, Parameters values = {},
                    std::span<const std::byte> data = {});

}  // namespace zan
