// Where the telephone is reached.
#pragma once

#include "common/result.h"

namespace zan::sip {

// Applies the settings of the address, of TLS and of the quality of service. Where that is possible at none of the
// addresses, everything stays as it was; call control hears when one is missing.
Result listen_again(bool even_if_unchanged = false);

// Another program was quicker to take the port: the next one is tried in a moment.
bool will_listen_soon();

}  // namespace zan::sip
