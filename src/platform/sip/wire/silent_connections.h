// A server, or what stands before it, may have forgotten one connection and serve others. For the library's thread.
#pragma once

#include "platform/sip/wire/library.h"

namespace zan::sip {

void remember_wire(const sa& peer, const tcp_conn* connection);
void forget_wires();

// Nobody has answered there: the next request opens another connection.
void leave_silent_connection(const sa& peer);

}  // namespace zan::sip
