// Connections by which calls came that aren't over yet, when the telephone listens elsewhere from now on. For the
// library's thread.
#pragma once

#include "platform/sip/wire/library.h"

namespace zan::sip {

// Closes all ports, and the connections that nobody needs any more.
void stop_listening();
void keep_needed_connections(const hash* all);  // of the library, which is about to forget them
void forget_needed_connections();

}  // namespace zan::sip
