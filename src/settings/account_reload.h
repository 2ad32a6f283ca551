// Several users at one telephone: the stacks and the engine serve one of them at a time.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

// Not while somebody else has a call.
bool can_be_set_now(uint32_t account);

// Hands an account's settings to the stacks and the engine again.
Result reload_environment(uint32_t account);
Result reload_account(uint32_t account);

}  // namespace zan
