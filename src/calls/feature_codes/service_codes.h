// The codes that switch a feature of the telephone system when they are dialled.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "calls/call_record.h"
#include "common/service_right.h"
#include "zan_call/accounts.h"

namespace zan {

// A feature that is switched by dialling its code.
struct FeatureCode {
    Feature feature;
    ServiceRight right;
    bool switches_on;
    std::string (*rest_of_code)(const FeatureCode& code, const call_s_ipt_data& request);  // may be null
};
const FeatureCode* find_feature_code(Feature feature);  // null: it isn't switched by a code

// "" when there is no such feature, or the account may not use it.
std::string feature_code(uint32_t account, const call_s_ipt_data& request);

// From now on the call only dials a code, and tells what became of it.
void dedicate(Call& call, const call_s_ipt_data& request);

// The result of each account, for the client that asked. One that was switched is a success.
void tell_batch_result(const call_s_ipt_data& request, std::span<const uint32_t> results);

// To a number or to the voice mailbox; "" when the account lacks the right.
std::string code_to_forward(uint32_t account, const call_s_ipt_data& request);

}  // namespace zan
