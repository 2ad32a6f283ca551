// Which features an account may use.
#pragma once

#include <cstdint>
#include <source_location>

#include "accounts/login_state.h"
#include "common/result.h"
#include "common/service_right.h"

namespace zan {

// The client hears of them once, at the end.
bool rights_are_being_written(uint32_t account);

// All rights of the account, for the client; the log says who found that they have changed.
void tell_service_rights(uint32_t account, std::source_location finder = std::source_location::current());

// A right was granted or taken: what hangs on it follows.
Result on_right_changed(uint32_t account, ServiceRight right);
// The user has switched a feature on or off at the server; forwarding also has a target.
Result remember_feature_state(uint32_t account, ServiceRight right, uint32_t registered, const char* number);

// Another one logs in: what was granted to the former user, or switched on by him, isn't his.
void forget_rights_of_user(uint32_t account);

}  // namespace zan
