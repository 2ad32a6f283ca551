// Whether the user counts as logged in.
#pragma once

#include <cstdint>

namespace zan {

enum class LoginState : uint32_t { logged_out = 0, registered = 2, rights_loaded = 3 };
void set_login_state(LoginState state);
bool is_logged_in();

// From now on nobody counts as logged in before the rights are loaded.
void expect_rights();
bool rights_are_expected();

}  // namespace zan
