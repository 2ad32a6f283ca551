// What the portal said of an account becomes its settings.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "portal/login_reply.h"

namespace zan::portal {

// Credentials, servers, rights and the numbers around them. 0, or the first failure.
Result save_reply(uint32_t account, const AccountReply& reply, const SR_S_AA_DEVICE_INFO& device);

// The rights alone.
Result save_rights(uint32_t account, const AccountReply& reply);

// The client gets the rights, then everything without its secrets, then who waits to be called back.
void tell_reply(uint32_t account, const AccountReply& reply, const SR_S_AA_DEVICE_INFO& device);

}  // namespace zan::portal
