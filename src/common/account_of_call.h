// What a call wants to know of its account, and what it tells it. Accounts answer: calls know no more of them.
#pragma once

#include <cstdint>

#include "common/protocol.h"
#include "common/result.h"

namespace zan {

Result get_registration_state(uint32_t account, Protocol protocol, RegistrationState* state);
bool is_registered(uint32_t account);  // at its SIP server

// Gives a line back that other telephones share.
Result unsubscribe_from_line_seize(uint32_t account, uint32_t line, bool force);

// A registration may have waited for this, or have to follow a server that died. Reason: a SIP status, or 0.
void call_has_ended(uint32_t account, uint32_t reason);

}  // namespace zan
