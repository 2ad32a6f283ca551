// Addresses, rates and reasons: how the H.323 stack has them, and how call control does.
#pragma once

#include <optional>
#include <string_view>

#include "platform/h323/stack_records.h"
#include "platform/signalling/signalling_records.h"

namespace zan::h323 {

StackAddress to_stack(const IpAddress& address);
IpAddress from_stack(const StackAddress& address);
uint32_t family_of(uint32_t version);  // 4 or 6, as addresses of call control have it
std::optional<IpAddress> address_in(std::string_view text);
Gatekeeper gatekeeper_at(std::string_view address, uint16_t port);

// kbit/s and 100 bit/s
constexpr uint32_t to_stack_rate(uint32_t rate) { return rate * 10; }
constexpr uint32_t from_stack_rate(uint32_t rate) { return rate / 10; }

// `non_standard_reason` keeps the stack's own where call control has no word for it.
CallEndInfo why_call_failed(uint32_t reason);
CallEndInfo why_call_ended(uint32_t reason);
CallEndInfo why_not_registered(uint32_t reason);

}  // namespace zan::h323
