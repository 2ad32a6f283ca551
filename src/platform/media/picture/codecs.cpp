#include "platform/media/picture/codecs.h"

#include <algorithm>

namespace zan::media {

namespace {

std::string h264_encoder(const PictureForm& form) {
    return "openh264enc name=encoder usage-type=camera rate-control=bitrate complexity=low multi-thread=1 gop-size=" +
           std::to_string(form.key_frame_gap * form.frame_rate) + " bitrate=" + std::to_string(form.bit_rate * 1000) +
           " ! video/x-h264,profile=constrained-baseline";
}

// Blocks of colour have two pixels each way.
PictureSize even(PictureSize wanted) { return {std::max(wanted.width & ~1u, 16u), std::max(wanted.height & ~1u, 16u)}; }

constexpr PictureCodec all[] = {
    {&codec_named("H264"), "openh264enc", "avdec_h264", "video/x-h264,stream-format=byte-stream,alignment=au",
     h264_encoder, true, even, cut_h264, begins_h264_picture, join_h264},
};

bool is_installed(const char* element) {
    GstElementFactory* factory = gst_element_factory_find(element);
    if (factory) gst_object_unref(factory);
    return factory;
}

}  // namespace

const std::vector<const PictureCodec*>& picture_codecs() {
    static const std::vector<const PictureCodec*> installed = [] {
        std::vector<const PictureCodec*> found;
        for (const PictureCodec& codec : all)
            if (is_installed(codec.encoder) && is_installed(codec.decoder)) found.push_back(&codec);
        return found;
    }();
    return installed;
}

const PictureCodec* find_picture_codec(const Codec* codec) {
    for (const PictureCodec* found : picture_codecs())
        if (found->codec == codec) return found;
    return nullptr;
}

}  // namespace zan::media
