// Regions of the store in the form that the stacks take, pushed when a setting changes and before a user's call.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "config/regions.h"

namespace zan {

struct MediaLineSettings;

void get_media_line_settings(uint32_t account, MediaLineSettings* lines);
Result apply_floor_certificates(uint32_t account);

// With both passwords in the clear: the reader wipes it.
CALL_S_CFG_BFCP_TLS clear_bfcp_tls(const BfcpSettings& bfcp);

}  // namespace zan
