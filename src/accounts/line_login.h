// Who an account is for its server, and where: a registration doesn't outlive a change of it.
#pragma once

#include <array>
#include <cstdint>

#include "accounts/line_step.h"
#include "config/protected_secret.h"
#include "platform/sip/sip_records.h"
#include "zan_call/config_records.h"

namespace zan {

struct LineLogin {
    using Servers = std::array<CALL_S_CFG_SERVER, sip_server_count>;

    CALL_S_CFG_ACCOUNT_AUTH auth = {};  // the password is enciphered
    SecretKey password_key = {};
    Servers registrars = {}, proxies = {};  // over H.323 there is one gatekeeper, the first
    std::array<uint32_t, 6> manner = {};    // over SIP port, transport and time; over H.323 all its numbers
    char h323_id[257] = {};

    uint32_t sip_port() const { return manner[0]; }
    uint32_t sip_transport() const { return manner[1]; }
    uint32_t seconds() const { return manner[2]; }  // that a registration lasts

    std::string password() const { return reveal(auth.password, password_key); }  // the reader wipes it
};

// As the settings say: what the client wants.
LineLogin wanted_login(uint32_t account, Protocol protocol);

LineChange change_between(const LineLogin& told, const LineLogin& wanted);

}  // namespace zan
