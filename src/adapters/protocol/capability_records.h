// What this side offers in a call, and in which order it likes its codecs.
#pragma once

#include <array>
#include <cstdint>

#include "platform/sip/media_capabilities.h"

namespace zan {

struct PA_S_LOCAL_CAPS {
    uint32_t ulTotalBandWidth = 0;               // kbit/s
    char acSessionInfo[256] = {};                // names the user in a SIP offer
    std::array<uint32_t, stream_count> enDir{};  // StreamDirection

    AudioCapability AudioCaps;
    VideoCapability VideoEncCaps, VideoDecCaps;              // what it sends and what it receives
    VideoCapability SecondVideoEncCaps, SecondVideoDecCaps;  // the same for the presentation
    DataCapability DataCaps;
    FecCapability stFecSet;
    BfcpCapability stBfcp;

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
