// H.264 pictures cut into pieces that fit into packets, and put together again.
#pragma once

#include <cstddef>

#include "platform/media/picture/coded_picture.h"

namespace zan::media {

// `unit`: a slice or what belongs to all slices, without start code.
void cut_h264(std::span<const uint8_t> unit, size_t largest, bool ends_picture, const PayloadTaker& taker);

// A slice, or what belongs to all slices.
struct H264Unit {
    enum Type : uint8_t { slice = 1, key_slice = 5, sequence_set = 7, delimiter = 9 };
    uint8_t type;
    bool is_built_on;  // other pictures need it
    std::span<const uint8_t> content{};
};
// Those that begin in a payload, whole or not.
std::vector<H264Unit> units_beginning_in(std::span<const uint8_t> payload);

// A picture comes after loss only if its first piece is there.
bool begins_h264_picture(std::span<const uint8_t> payload);

// False: the payload is no H.264, or its beginning is missing. Payloads come from anybody.
bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture);

}  // namespace zan::media
