// What an account wants of the calls that run over it. Calls answer: accounts know no more of them.
#pragma once

#include <cstdint>

#include "common/protocol.h"

namespace zan {

bool account_is_idle(uint32_t account);
bool all_calls_free();
bool other_accounts_have_calls(uint32_t account);
bool shared_line_is_in_call(uint32_t account, uint32_t line);  // here, or on the way there

void end_calls_of(uint32_t account, Protocol protocol);

// Whatever still waited for one of its steps is given up.
void destroy_all_operations();

// Asks the client to log in again as soon as no call is left.
void request_relogin_after_calls();
bool take_relogin_request();  // true: it was still to come, and is now the caller's

}  // namespace zan
