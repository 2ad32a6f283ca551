// Sends a call message to a module, with or without waiting for its answer.
#pragma once

#include <chrono>
#include <cstdint>
#include <string_view>

#include "messages/call_message.h"

namespace zan {

constexpr std::string_view call_module = "call";

// The parts of module "call".
enum CallPart : uint32_t { call_part = 0, sip_config_part = 1, sip_stack_part = 4096, h323_stack_part = 4097 };

struct Address {
    std::string_view module;
    uint32_t part = 0;
};

constexpr uint32_t message_too_large = 0xFFFFFFFF;

// 0: the receiver has it in its queue.
uint32_t CALLMPROC_MSG_AsynSend(CallMessage message, Address from, Address to);

// 0: `answer` holds the receiver's answer; its result() is the result of the request.
uint32_t CALLMPROC_MSG_SynSend(CallMessage message, Address from, Address to, std::chrono::milliseconds limit,
                               CallMessage& answer);

// Nothing when the sender doesn't wait.
void CALLMPROC_MSG_SendResp(const CallMessage& request, uint32_t result, Parameters values = {},
                            std::span<const std::byte> data = {});

}  // namespace zan
