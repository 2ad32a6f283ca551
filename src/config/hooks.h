/*
 * Tells by id whether something is hooked, and forgets hooks.
 */
#pragma once

#include <cstdint>

namespace zan {

bool is_hooked(uint32_t id);
void forget_hooks();

}  // namespace zan
