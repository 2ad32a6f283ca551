// Where the telephone is reached.
#pragma once

#include <string>

#include "common/result.h"
#include "platform/sip/lines/line.h"

namespace zan::sip {

// Applies the settings of the address, of TLS and of the quality of service. Where that is possible at none of the
// addresses, everything stays as it was; call control hears when one is missing.
Result listen_again(bool even_if_unchanged = false);

// The telephone's own address of the same family. Empty: it has none there.
std::string own_address_like(const std::string& other);

// Connections can't be closed one by one: it is done only when no other line needs them.
void close_connections_of(const Line& line);

}  // namespace zan::sip
