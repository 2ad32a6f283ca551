// H.264 pictures cut into pieces that fit into packets, and put together again.
#pragma once

#include <cstddef>

#include "platform/media/picture/coded_picture.h"

namespace zan::media {

// `picture`: the units of one picture, each behind a start code.
void cut_h264(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker);

// A picture comes after loss only if its first piece is there.
bool begins_h264_picture(std::span<const uint8_t> payload);

// False: the payload is no H.264, or its beginning is missing. Payloads come from anybody.
bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture);

}  // namespace zan::media
