// The profile that a SIP server keeps of an account says which features it has, and how they are switched.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/result.h"

namespace zan {

// A feature that the profile leaves out is taken away. 0, or why not all of it could be saved.
Result take_user_profile(uint32_t account, std::string_view xml);

}  // namespace zan
