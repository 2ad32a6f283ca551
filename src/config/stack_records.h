// What the settings say about this host and its media lines, in the records that the stacks ask for.
#pragma once

#include <cstdint>

#include "platform/sip/sip_records.h"

namespace zan {

// False, and nothing changed, for a text that is no IP address.
bool read_address(const char* text, IpAddress& address);

}  // namespace zan
