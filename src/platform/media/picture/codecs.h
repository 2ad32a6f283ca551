// The codecs for pictures that this machine can run, and how each of them lies in packets.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "common/codecs.h"
#include "platform/media/picture/coded_picture.h"
#include "platform/media/picture/picture.h"

namespace zan::media {

// What a sender makes of the camera's pictures
struct PictureForm {
    PictureSize size{};
    uint32_t frame_rate = 0;
    uint32_t bit_rate = 0;       // kbit/s
    uint32_t key_frame_gap = 0;  // seconds; 0: only when one is asked for
    uint32_t coarseness = 0;     // 2 to 31, for codecs that don't keep a rate by themselves
    size_t largest_payload = 0;  // of a packet
    bool whole_units = false;    // the far end can't put pieces of H.264 together

    bool operator==(const PictureForm&) const = default;
};

// Codes pictures where no element of GStreamer does it well enough. The last function has a thread of its own.
class PictureCoder {
public:
    virtual ~PictureCoder() = default;
    virtual void set(const PictureForm& form) = 0;
    virtual void ask_for_key_frame() = 0;
    virtual void code(GstSample* picture, const PayloadTaker& taker) = 0;
};

struct PictureCodec {
    const Codec* codec;
    const char* decoder;  // libavcodec's name
    // One of the two codes: a coder, or elements, whose packets are unpacked once more.
    std::unique_ptr<PictureCoder> (*make_coder)() = nullptr;
    const char* encoder = nullptr;
    std::string (*encoder_with)(const PictureForm& form) = nullptr;
    void (*unpack)(std::span<const uint8_t> packet, const PayloadTaker& taker) = nullptr;
    const char* pixel_shape;       // width to height
    bool follows_changes = false;  // else a new encoder must be made for another form, and it keeps no rate
    // What the codec can't show is brought to the next size that it can.
    PictureSize (*possible_size)(PictureSize wanted);

    bool (*begins)(std::span<const uint8_t> payload);
    bool (*join)(std::span<const uint8_t> payload, CodedPicture& picture);
};

// Only those whose elements are installed.
std::span<const PictureCodec* const> picture_codecs();
const PictureCodec* find_picture_codec(const Codec* codec);

}  // namespace zan::media
