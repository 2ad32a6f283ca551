// Every account exists twice: once for SIP and once for H.323.
#pragma once

#include <cstdint>

#include "common/as_number.h"

namespace zan {

constexpr uint32_t account_count = 24;
constexpr uint32_t main_account = 0;  // the user's own; some settings of it hold for the whole service

enum class Protocol : uint32_t { sip, h323 };

// Of an account at its server, or of one of its subscriptions. Clients know these numbers.
enum class RegistrationState : uint32_t { unregistered, registering, deregistering, registered, unknown };

}  // namespace zan
