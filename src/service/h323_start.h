// The H.323 stack starts on a client's request.
#pragma once

#include <cstdint>

namespace zan {

uint32_t start_h323_stack();

}  // namespace zan
