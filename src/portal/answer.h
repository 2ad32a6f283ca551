// What follows from the portal's answer to a login. For the call thread.
#pragma once

#include "portal/login.h"

namespace zan::portal {

// Writes number, name and password into the settings, as they were typed.
void take_what_was_typed(const Attempt& attempt);

void take_answer(const Attempt& attempt, const LoginResult& login);
// Ends an attempt: the client hears of it, and can try again at once.
void fail(uint32_t account, uint32_t error);

// For the accounts of the answer, in its order.
void take_parameters(const Attempt& attempt, const std::vector<AccountParameters>& parameters);

}  // namespace zan::portal
