// What follows from the portal's answer to a login. For the call thread.
#pragma once

#include "portal/login.h"

namespace zan::portal {

// Writes number, name and password into the settings, as they were typed.
void take_what_was_typed(const Attempt& attempt);

void take_answer(const Attempt& attempt, const LoginResult& login);
void take_later_parts(const Attempt& attempt, const LaterParts& parts);

}  // namespace zan::portal
