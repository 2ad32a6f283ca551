// H.263 pictures in packets: each has a head that repeats what a decoder must know after loss. There are two kinds,
// those of RFC 2190 and the newer ones of RFC 4629.
#pragma once

#include <cstddef>

#include "platform/media/picture/coded_picture.h"

namespace zan::media {

// `packet`: as the encoder's last element makes it, which knows where a picture may be cut.
void unpack_h263(std::span<const uint8_t> packet, const PayloadTaker& taker);

bool begins_h263_picture(std::span<const uint8_t> payload);

// False: the payload is no H.263, or its beginning is missing. Payloads come from anybody.
bool join_h263(std::span<const uint8_t> payload, CodedPicture& picture);

// `picture`: with its start code.
void cut_newer_h263(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker);
bool begins_newer_h263_picture(std::span<const uint8_t> payload);
bool join_newer_h263(std::span<const uint8_t> payload, CodedPicture& picture);

}  // namespace zan::media
