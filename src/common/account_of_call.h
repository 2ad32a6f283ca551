// What a call wants to know of its account, and what it tells it. Accounts answer: calls know no more of them.
#pragma once

#include <cstdint>

namespace zan {

enum RegistrationState : uint32_t {
    unregistered = 0,
    registering = 1,
    deregistering = 2,
    registered = 3,
    unknown_registration = 4,
};

uint32_t CallAccountGetRegisterState(uint32_t account, uint32_t protocol, uint32_t* state);

// Whether other telephones share the account's lines.
uint32_t CallAccountGetHaveShareLine(uint32_t account);
uint32_t CallAccountSCALineSeizeUnSub(uint32_t account, uint32_t line, uint32_t force);

// A registration may have waited for this, or have to follow a server that died. Reason: a SIP status, or 0.
void call_has_ended(uint32_t account, uint32_t reason);

}  // namespace zan
