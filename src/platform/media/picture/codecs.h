// The codecs for pictures that this machine can run, and how each of them lies in packets.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>

#include "common/codecs.h"
#include "platform/media/picture/picture_coder.h"
#include "platform/media/picture/picture_decoder.h"

namespace zan::media {

struct PictureCodec {
    const Codec* codec;
    std::unique_ptr<PictureDecoder> (*make_decoder)();
    // The elements of GStreamer without which it can't be used: no library for it may be linked.
    std::array<const char*, 2> plug_ins{};
    // One of the two codes: a coder, or elements, whose packets are unpacked once more. They keep no rate by
    // themselves, and another form needs new ones.
    std::unique_ptr<PictureCoder> (*make_coder)() = nullptr;
    std::string (*encoder_with)(const PictureForm& form) = nullptr;
    void (*unpack)(std::span<const uint8_t> packet, const PayloadTaker& taker) = nullptr;
    const char* (*pixel_shape)(PictureSize size);  // width to height
    bool can_stand_upright = false;                // as the camera does: the far end takes any size
    // What the codec can't show is brought to the next size that it can.
    PictureSize (*possible_size)(PictureSize wanted, bool has_custom_sizes);

    bool (*begins)(std::span<const uint8_t> payload);
    bool (*join)(std::span<const uint8_t> payload, CodedPicture& picture);
};

// Only those whose elements are installed.
std::span<const PictureCodec* const> picture_codecs();
const PictureCodec* find_picture_codec(const Codec* codec);

}  // namespace zan::media
