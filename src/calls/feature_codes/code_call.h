// The call that dials the code of a feature. Its outcome comes as event 50 or 51.
#pragma once

#include <cstdint>
#include <string>

#include "common/result.h"

struct call_s_ipt_data;

namespace zan {

struct Call;

Result dial_feature_code(uint32_t account, const call_s_ipt_data& request, const std::string& code, uint32_t* call_id);

// At once, unless another code is on its way that switches the same service.
Result call_out_in_turn(Call& call);

}  // namespace zan
