// An operation that both stacks know goes to the one that carries the call or the account.
#pragma once

#include <cstdint>

#include "common/protocol.h"

namespace zan {

constexpr uint32_t refused = 1;

// Logs that the H.323 stack has no such entry, and answers `answer`.
uint32_t h323_missing(const char* entry, uint32_t answer = refused);

template <typename SipWork>
uint32_t by_protocol(uint32_t protocol, const char* h323_entry, SipWork sip_work) {
    if (protocol == protocol_sip) return sip_work();
    return protocol == protocol_h323 ? h323_missing(h323_entry) : refused;
}

// H.323 has nothing of the kind.
template <typename SipWork>
uint32_t sip_only(uint32_t protocol, SipWork sip_work, uint32_t otherwise = refused) {
    return protocol == protocol_sip ? sip_work() : otherwise;
}

}  // namespace zan
