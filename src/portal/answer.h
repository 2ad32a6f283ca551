// What follows from the portal's answer to a login. For the call thread.
#pragma once

#include "portal/login.h"

namespace zan::portal {

// Writes number, name and password into the settings, as they were typed.
void take_what_was_typed(const Attempt& attempt);

void take_answer(const Attempt& attempt, const LoginResult& login);
// Ends an attempt: the client hears of it, and can try again at once.
void fail(uint32_t account, uint32_t error);

void take_later_parts(const Attempt& attempt, const LaterParts& parts);

}  // namespace zan::portal
