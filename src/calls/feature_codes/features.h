// Features of the telephone system, such as forwarding, that are switched by dialling their code.
#pragma once

#include <cstdint>
#include <span>

#include "calls/feature.h"
#include "common/result.h"

struct call_s_forward_info;
struct call_s_ipt_data;

namespace zan::services {

Result switch_feature(uint32_t account, const call_s_ipt_data& request);
Result switch_plain_feature(uint32_t account, Feature feature);    // one that needs no more than its code
Result switch_on_registered_accounts(Feature feature);             // answers the first failure
Result switch_feature_everywhere(const call_s_ipt_data& request);  // on every account
Result set_forwarding(const char* client, std::span<const call_s_forward_info> settings);

}  // namespace zan::services
