// The parameters of an H.264 format.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zan::sip {

struct H264Parameters {
    uint8_t profile = 66;
    uint16_t level = 10;  // level_idc
    uint32_t packet_mode = 0;
    uint32_t max_mbps = 0, max_fs = 0, max_br = 0;  // 0: as the level says

    static H264Parameters parse(std::string_view text);
    std::string text() const;
};

}  // namespace zan::sip
