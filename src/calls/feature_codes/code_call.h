// The call that dials the code of a feature. Its outcome comes as event 50 or 51.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

struct call_s_ipt_data;

namespace zan {

Result dial_feature_code(uint32_t account, const call_s_ipt_data& request, const std::string& code, uint32_t* call_id);

}  // namespace zan
