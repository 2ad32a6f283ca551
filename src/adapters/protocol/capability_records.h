// What this side offers in a call, and in which order it likes its codecs.
#pragma once

#include <array>
#include <cstdint>

#include "platform/sip/sip_records.h"

namespace zan {

struct PA_S_LOCAL_CAPS : SIP_S_LOCAL_CAP {
    // H.323 only.
    struct {
        uint8_t bBasicString = 0, bDtmf = 0, bRFC2833 = 0;
        uint8_t ucRfc2833PT = 0;
        uint32_t bIDOonH245 = 0;
        uint32_t bH263MultiPic = 0;
    } UserInputCaps;
    uint32_t bH239Control = 0;
    uint32_t enH235Policy = 0;
};

// One rank for each codec, in a fixed order: that of the names in capability_trace.cpp.
struct PA_S_CAP_PRIORITY {
    std::array<uint32_t, 16> aAudioCapOrder{};
    std::array<uint32_t, 22> aVideoCapOrder{};
    std::array<uint32_t, 22> aAuxCapOrder{};
};

}  // namespace zan
