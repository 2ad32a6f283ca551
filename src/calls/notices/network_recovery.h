// After a lost network came back: shared lines are watched again, and H.323 learns this side's address.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_IF_INFO {
    uint32_t family;      // 0 IPv4
    uint8_t address[16];  // network order
    uint32_t mask, gateway;
    uint8_t prefix_length;  // IPv6
};
uint32_t CallServiceSCAProcessNetConnected();
uint32_t CallServiceUpdateLocalIP2H323(const CALL_S_IF_INFO* interface);
void CallServerAddrToStr(uint32_t address, char* text, uint32_t size);

}  // namespace zan
