// What one call may offer of sound and picture, as its client sets it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/protocol.h"
#include "common/result.h"

namespace zan {

struct Call;

// Kinds 0 to 9.
Result set_capability_of_call(Call& call, Protocol protocol, uint32_t kind, std::span<const std::byte> value);

}  // namespace zan
