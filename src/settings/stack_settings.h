// Regions of the store in the form that the stacks take, pushed when a setting changes and before a user's call.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "config/regions.h"

namespace zan {

Result apply_bfcp_settings(uint32_t account);
Result apply_bfcp_tls_settings(uint32_t account);
void push_bfcp_address(uint32_t account);

// With both passwords in the clear: the reader wipes it.
CALL_S_CFG_BFCP_TLS clear_bfcp_tls(const BfcpSettings& bfcp);

}  // namespace zan
