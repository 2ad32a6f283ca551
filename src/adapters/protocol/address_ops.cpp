// Where the SIP stack listens.

#include "adapters/protocol/protocol_adapter.h"
#include "adapters/protocol/sip_conversions.h"

namespace zan {

template <typename Work>
static uint32_t with_sip_address(const LocalAddress* address, Work work) {
    if (!address) return sip::no_record;
    const SIP_S_LOCAL_ADDR record = to_sip(*address);
    return work(&record);
}

uint32_t PA_SetSipLocalAddr(uint32_t account, const LocalAddress* address, uint32_t rebind) {
    return with_sip_address(address, [&](auto* record) { return SIP_SetLocalAddr(account, record, rebind); });
}

uint32_t PA_SetBFCPLocalAddr(uint32_t account, const LocalAddress* address) {
    return with_sip_address(address, [&](auto* record) { return SIP_SetBfcpLocalAddr(account, record); });
}

}  // namespace zan
