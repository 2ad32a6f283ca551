// H.264 pictures cut into pieces that fit into packets, and put together again.
#pragma once

#include <cstddef>

#include "platform/media/picture/coded_picture.h"

namespace zan::media {

// `unit`: a slice or what belongs to all slices, without start code.
void cut_h264(std::span<const uint8_t> unit, size_t largest, bool ends_picture, const PayloadTaker& taker);

// A picture comes after loss only if its first piece is there.
bool begins_h264_picture(std::span<const uint8_t> payload);

// False: the payload is no H.264, or its beginning is missing. Payloads come from anybody.
bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture);

}  // namespace zan::media
