// H.264 pictures cut into pieces that fit into packets, and put together again.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace zan::media {

using PayloadTaker = std::function<void(std::span<const uint8_t> payload, bool ends_picture)>;

// `picture`: the units of one picture, each behind a start code.
void cut_h264(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker);

// A picture comes after loss only if its first piece is there.
bool begins_h264_picture(std::span<const uint8_t> payload);

struct CodedPicture {
    std::vector<uint8_t> bytes;
    bool stands_alone = false;  // it needs no picture before it
};

// False: the payload is no H.264, or its beginning is missing. Payloads come from anybody.
bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture);

}  // namespace zan::media
