// The host's address changes, or its network goes and comes back: what follows for accounts and calls.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "zan_call/config_records.h"

namespace zan {

// The client says what happened to the network.
Result on_network_changed(const CALL_S_CFG_NET_ADDRESS* address);

// The SIP stack says it.
void on_socket_failed();
void on_sip_port_changed(uint32_t account, uint32_t port);

}  // namespace zan
