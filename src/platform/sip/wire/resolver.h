// Finds the addresses behind a server's name: NAPTR, SRV and A records, or the machine's own list of hosts.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/sip/wire/message.h"

struct udp_sock;

namespace zan::sip {

// The answer, in the order in which the servers are to be tried, comes later on the call thread; empty: nobody knows
// the name. Without a port the services of the domain are asked for.
using OnResolved = std::function<void(std::vector<Target>)>;
void resolve(const std::string& host, uint16_t port, uint32_t transport, OnResolved on_resolved);

uint16_t usual_port(uint32_t transport);

void forget_resolved_names();

// Instead of those that the machine uses: "127.0.0.1:5353".
void use_name_servers(std::vector<Target> servers);

namespace engine {

// On the library's thread.
int hear_only_name_servers(::udp_sock* socket);  // the library takes an answer from anybody
void stop_resolver();

}  // namespace engine

}  // namespace zan::sip
