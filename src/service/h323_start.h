// The H.323 stack starts on a client's request.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallMainStartH323Stack();

}  // namespace zan
