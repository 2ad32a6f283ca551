// What the portal's thread needs from the settings, read while it may be.
#pragma once

#include "common/result.h"
#include "portal/login.h"

namespace zan::portal {

// False: no portal is known.
bool read_settings(Attempt& attempt);

// The main account's, for web servers that ask who comes.
http::Credentials stored_credentials();

bool is_by_uc_account();                 // the user logs in once for all accounts
Result check_network(uint32_t account);  // 0, or why nobody can log in from there

}  // namespace zan::portal
