// Which features an account may use, and whether it counts as logged in.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "common/service_right.h"

namespace zan {

enum class LoginState : uint32_t { logged_out = 0, registered = 2, rights_loaded = 3 };
void set_login_state(LoginState state);

// From now on nobody counts as logged in before the rights are loaded.
void expect_rights();
bool is_logged_in();

// The client hears of them once, at the end.
bool rights_are_being_written(uint32_t account);

// Told by the accounts when a registration has ended.
void on_login_result(uint32_t account, uint32_t reason);

// All rights of the account, for the client; the log says who found that they have changed.
void tell_service_rights(uint32_t account, const char* caller, uint32_t line);

// A right was granted or taken: what hangs on it follows.
Result on_right_changed(uint32_t account, ServiceRight right);
// The user has switched a feature on or off at the server; forwarding also has a target.
Result remember_feature_state(uint32_t account, ServiceRight right, uint32_t registered, const char* number);

}  // namespace zan
