/*
 * Finds the address that this telephone names as its own. Those that call control has told are in
 * settings; own_address_towards is asked for the one that leads to a given place. own_address_like
 * prefers what was told, own_address_for the address in listening and then the way out.
 */
#include "platform/sip/wire/own_address.h"

#include <algorithm>
#include <cstring>

#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

std::vector<std::string> own_addresses() {
    const LocalAddress& record = settings.local_address;
    std::vector<std::string> addresses;
    IpAddress v4, v6;
    std::memcpy(v4.address, &record.ipv4, sizeof record.ipv4);
    v6.family = 1;
    std::copy(std::begin(record.ipv6), std::end(record.ipv6), v6.address);
    if (record.has_ipv4 && !address_text(v4).empty()) addresses.push_back(address_text(v4));
    if (record.has_ipv6 && !address_text(v6).empty()) addresses.push_back(address_text(v6));
    return addresses;
}

std::string own_address_like(const std::string& other) {
    const std::vector<std::string> own = own_addresses();
    // Compares families, not texts: for an IPv6 address it takes the first IPv6 one.
    const auto found = std::ranges::find(own, is_ipv6(other), is_ipv6);
    return found == own.end() ? own_address_towards(other) : *found;
}

std::string own_address_for(const Target& target) {
    const std::string& usual = listening.local_address;
    if (!usual.empty() && is_ipv6(usual) == is_ipv6(target.address)) return usual;
    const std::string seen = own_address_towards(target ? target.address : "192.0.2.1");  // the way out
    // Without a way there nothing leaves. But what is noted of it is told to servers later, and some refuse a gap.
    const std::vector<std::string> told = own_addresses();
    // With both families told, front() is the IPv4 one.
    return seen.empty() && !told.empty() ? told.front() : seen;
}

}  // namespace zan::sip
