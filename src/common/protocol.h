// Every account exists twice: once for SIP and once for H.323.
#pragma once

#include <cstdint>

namespace zan {

constexpr uint32_t account_count = 24;

enum Protocol : uint32_t { protocol_sip = 0, protocol_h323 = 1 };

}  // namespace zan
