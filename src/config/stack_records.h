// What the settings say about this host and its media lines, in the records that the stacks ask for.
#pragma once

#include <cstdint>

#include "platform/sip/sip_records.h"

namespace zan {

// How a SIP account writes its media lines, as the SIP stack asks for it.
using MediaLineSettings = SIP_S_MEDIA_CAP_CFG;

// False, and nothing changed, for a text that is no IP address.
bool read_address(const char* text, PA_S_IP_ADDR& address);

}  // namespace zan
