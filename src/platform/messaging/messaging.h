// Who receives the messages for a name, and which senders wait for an answer.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string_view>

#include "platform/messaging/message.h"

namespace zan::messaging {

using std::chrono::milliseconds;

constexpr uint32_t no_receiver = 0x80168004;
constexpr uint32_t timed_out = 0x80168005;
constexpr uint32_t queue_full = 0x80168017;
constexpr uint32_t name_taken = 0x80168015;

constexpr size_t longest_name = 11;

// Takes a message over on the sender's thread, so it only queues it. False: no room.
using Receiver = std::function<bool(Message)>;

uint32_t open(std::string_view name, Receiver receiver);

// Senders that still wait for this module are told that it is gone.
void close(std::string_view name);

bool is_open(std::string_view name);

// The envelope says where it goes.
uint32_t post(Message message);

// Waits for the answer, `limit` at most.
uint32_t ask(Message message, milliseconds limit, Message& answer);

// An answer that comes too late is dropped.
void answer(uint32_t ticket, Message message);

}  // namespace zan::messaging
