// Accounts come and go at their servers, and their servers tell them things.

#include <arpa/inet.h>

#include <cstring>

#include "adapters/protocol/by_protocol.h"
#include "adapters/protocol/protocol_adapter.h"

namespace zan {

uint32_t PA_Register(uint32_t account, uint32_t protocol, uint32_t) {
    return by_protocol(protocol, "H323C_Register", [&] { return SIP_Register(account); });
}

uint32_t PA_Unregister(uint32_t account, uint32_t protocol, uint32_t force) {
    return by_protocol(protocol, "H323C_UnRegister", [&] { return SIP_Unregister(account, force); });
}

uint32_t PA_GetLineRegState(uint32_t account, uint32_t protocol, uint32_t* state, uint32_t*) {
    // The H.323 stack knows a single account.
    if (protocol == protocol_h323 && account != 0) {
        if (state) *state = line_unknown;
        return 0;
    }
    return by_protocol(protocol, "H323C_GetRegState", [&] { return SIP_GetLineRegState(account, state, nullptr); });
}

uint32_t PA_GetSipLineRegingState(uint32_t account, uint32_t* server_index) {
    return SIP_GetLineRegState(account, nullptr, server_index);
}

uint32_t PA_GetIpAddrsByProtocolType(uint32_t account, uint32_t protocol, PA_S_IP_ADDR* addresses, uint32_t* count) {
    if (!addresses || !count) return refused;
    *count = 0;
    return by_protocol(protocol, "H323C_GetRegServerAddress", [&] {
        SIP_S_SERVER_ADDR servers[10];
        if (const uint32_t result = SIP_GetIpAddrsByLineId(account, servers, count); result != 0) return result;
        for (uint32_t i = 0; i < *count; ++i) {
            addresses[i] = {servers[i].enFamily, {}};
            const uint32_t ipv4 = htonl(servers[i].ulAddr);
            if (servers[i].enFamily == 0)
                std::memcpy(addresses[i].aucAddr, &ipv4, sizeof(ipv4));
            else
                std::memcpy(addresses[i].aucAddr, servers[i].aucAddr6, sizeof(servers[i].aucAddr6));
        }
        return uint32_t{0};
    });
}

uint32_t PA_Subscribe(uint32_t account, uint32_t event, const void* parameter, uint32_t method) {
    if (method == by_subscribe) return SIP_Subscribe(account, event, parameter);
    if (method == by_info) return SIP_SendINFOEvent(account, event, parameter);
    return refused;
}

}  // namespace zan
