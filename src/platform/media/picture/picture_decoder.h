// Decodes the far end's pictures, and notices when one is broken: all that follow build on it.
#pragma once

#include <memory>
#include <span>

#include "platform/media/picture/picture.h"

struct AVCodecContext;

namespace zan::media {

class PictureDecoder {
public:
    // Codecs have libavcodec's names. Nothing when it doesn't have this one.
    static std::unique_ptr<PictureDecoder> make(const char* codec);
    static bool is_installed(const char* codec);

    struct Outcome {
        uint32_t shown = 0;  // pictures that came out
        bool is_damaged = false;
    };
    // What can be seen goes to `taker` before it returns, and bears the time that `coded` came with.
    Outcome decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time, const PictureTaker& taker);

private:
    struct Destroy {
        void operator()(AVCodecContext* context) const;
    };
    explicit PictureDecoder(AVCodecContext* context) : context_(context) {}

    const std::unique_ptr<AVCodecContext, Destroy> context_;
};

}  // namespace zan::media
