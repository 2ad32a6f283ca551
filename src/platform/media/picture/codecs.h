// The codecs for pictures that this machine can run, and how each of them lies in packets.
#pragma once

#include <string>
#include <vector>

#include "common/codecs.h"
#include "platform/media/picture/coded_picture.h"
#include "platform/media/picture/picture.h"

namespace zan::media {

// What a sender makes of the camera's pictures
struct PictureForm {
    PictureSize size;
    uint32_t frame_rate = 0;
    uint32_t bit_rate = 0;       // kbit/s
    uint32_t key_frame_gap = 0;  // seconds; 0: only when one is asked for
    uint32_t coarseness = 0;     // 2 to 31, for codecs that don't keep a rate by themselves

    bool operator==(const PictureForm&) const = default;
};

struct PictureCodec {
    const Codec* codec;
    const char* encoder;  // the elements that must be installed
    const char* decoder;  // with its settings
    const char* coded_caps;
    std::string (*encoder_with)(const PictureForm& form);
    const char* pixel_shape;  // width to height
    bool follows_changes;     // else a new encoder must be made for another form, and it keeps no rate
    // What the codec can't show is brought to the next size that it can.
    PictureSize (*possible_size)(PictureSize wanted);

    void (*cut)(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker);
    bool (*begins)(std::span<const uint8_t> payload);
    bool (*join)(std::span<const uint8_t> payload, CodedPicture& picture);
};

// Only those whose elements are installed.
const std::vector<const PictureCodec*>& picture_codecs();
const PictureCodec* find_picture_codec(const Codec* codec);

}  // namespace zan::media
