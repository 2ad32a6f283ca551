// Short notes between the two ends of a call (INFO).
#pragma once

#include "common/result.h"
#include "platform/sip/calls/call.h"

namespace zan::sip {

// What a client and a conference server tell each other: a line for each "name=value".
constexpr char conference_lines[] = "application/conference-control";

void on_info(Call& call, uint64_t id, const Message& message);
Result send_info(uint32_t connection, const Headers& headers, const Body& body, OnAnswer on_answer = nullptr);

}  // namespace zan::sip
