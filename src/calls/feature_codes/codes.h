// What is dialled to get something from the telephone system: a code, often with a number behind it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "calls/call_record.h"
#include "common/result.h"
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
// To a number or to the voice mailbox; "" when the account lacks the right.
std::string code_to_forward(uint32_t account, const call_s_ipt_data& request);

// These answer 0 or the code to refuse with.
Result code_to_call_back(uint32_t account, bool wanted, std::string_view number, std::string* code);
Result code_to_park(uint32_t account, std::string_view place, std::string* code);  // "": wherever the system has room
Result code_to_unpark(uint32_t account, std::string_view number, std::string* code);
Result code_to_pick_up_group(uint32_t account, std::string_view ringing, std::string* code);
Result code_to_pick_up_colleague(uint32_t account, std::string_view ringing, std::string* code);
Result code_to_sign_hunt_group(uint32_t account, bool in, std::string_view group, std::string* code);
Result code_for_abbreviation(uint32_t account, std::string_view abbreviation, std::string* code);
// For a client that dials it by itself.
Result code_for_client(uint32_t account, const call_s_ipt_data& request, std::string* code);

// A number as the telephone system reads it, however it is written: "*21*16-66;phone-context=example.org". What only
// ends it is left out, as some systems do without.
std::string dialled_digits(std::string_view number);

// Whether this, as it is dialled, begins with a code that changes what the telephone system does for the user. Others
// of its codes lead to somebody's call.
bool switches_a_service(uint32_t account, std::string_view dialled);

// From now on the call only dials a code, and tells what became of it.
void dedicate(Call& call, const call_s_ipt_data& request);

// The result of each account, for the client that asked. One that was switched is a success.
void tell_batch_result(const call_s_ipt_data& request, std::span<const uint32_t> results);

}  // namespace zan
