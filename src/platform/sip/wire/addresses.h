// Numeric addresses and what the machine knows of them.
#pragma once

#include <cstdint>
#include <string>

#include "platform/sip/sip_records.h"

namespace zan::sip {

bool is_numeric(const std::string& host);  // an IPv4 or IPv6 address
bool is_ipv6(const std::string& address);

IpAddress record_of(const std::string& address);
std::string address_text(const IpAddress& address);  // empty for 0.0.0.0, :: and what is neither
std::string usual_form(const std::string& address);  // as the senders of messages are written

// The address from which this machine would talk to the other.
std::string own_address_towards(const std::string& address);

bool is_port_free(const std::string& address, uint16_t port, bool stream);
uint16_t free_port(const std::string& address, bool stream);

}  // namespace zan::sip
