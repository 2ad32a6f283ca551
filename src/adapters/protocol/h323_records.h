// What the H.323 stack is told about this host and its user.
#pragma once

#include <array>
#include <cstdint>

#include "platform/signalling/signalling_records.h"

namespace zan {

struct PA_S_H323_IPV4 {  // numbers in network order
    uint32_t address = 0, mask = 0, gateway = 0;
};

struct PA_S_H323_IPV6 {
    uint8_t address[16] = {};
    uint8_t prefix = 0;
};

struct PA_S_H323_START_CFG {
    char acAddress[256] = {};  // the gatekeeper's
    uint32_t ulPort = 0;
    struct {
        uint8_t ucNetAddrNum = 0;
        std::array<PA_S_IP_ADDR, 6> astAddr;
    } stLocalIP;
    uint16_t usQ931PORT = 0, usH245PORT = 0, usRASPORT = 0;
    uint32_t udwRtpDeliverMethod = 0;
    uint32_t ulMaxBandWidth = 0;  // kbit/s
    char Language[33] = {};
    uint8_t TerminalType = 0;
    uint8_t RoundTrip = 0;
    uint8_t ucMaxCallSiteCnt = 0;
    uint32_t ulLocalGKIsUse = 0;
    uint16_t usGKRasPort = 0;
    uint8_t ucGKTTL = 0;
    uint8_t ucQuickStart = 0;
    uint32_t ulH460IsUse = 0;
    uint32_t ulIsMiniMCU = 0;
};

struct PA_S_H323_USER_INFO {
    uint32_t bSingleScreen = 0;
    char acNumber[256] = {};
    char acUserID[256] = {};
    char acH323ID[257] = {};
};

}  // namespace zan
