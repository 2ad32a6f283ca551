// What a call wants to know of its account, and what it tells it. Accounts answer: calls know no more of them.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

enum RegistrationState : uint32_t {
    unregistered = 0,
    registering = 1,
    deregistering = 2,
    registered = 3,
    unknown_registration = 4,
};

Result get_registration_state(uint32_t account, uint32_t protocol, uint32_t* state);

// Whether other telephones share the account's lines.
bool account_shares_lines(uint32_t account);
Result unsubscribe_from_line_seize(uint32_t account, uint32_t line, uint32_t force);

// A registration may have waited for this, or have to follow a server that died. Reason: a SIP status, or 0.
void call_has_ended(uint32_t account, uint32_t reason);

}  // namespace zan
