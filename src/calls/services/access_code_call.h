// A feature of the telephone system is switched by a call that dials its code. The outcome comes as event 50 or 51.
#pragma once

#include <cstdint>
#include <string>

struct call_s_ipt_data;

namespace zan {

// "" when there is no such feature, or the account may not use it.
std::string feature_code(uint32_t account, const call_s_ipt_data& request);

uint32_t dial_feature_code(uint32_t account, const call_s_ipt_data& request, const std::string& code,
                           uint32_t* call_id);

}  // namespace zan
