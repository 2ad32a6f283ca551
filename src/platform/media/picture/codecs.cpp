#include "platform/media/picture/codecs.h"

#include <algorithm>

#include "platform/media/picture/h263_packets.h"
#include "platform/media/picture/h264_packets.h"

namespace zan::media {

namespace {

std::string h264_encoder(const PictureForm& form) {
    return "openh264enc name=encoder usage-type=camera rate-control=bitrate complexity=low multi-thread=1 gop-size=" +
           std::to_string(form.key_frame_gap * form.frame_rate) + " bitrate=" + std::to_string(form.bit_rate * 1000) +
           " ! video/x-h264,profile=constrained-baseline";
}

// Blocks of colour have two pixels each way.
PictureSize even(PictureSize wanted) { return {std::max(wanted.width & ~1u, 16u), std::max(wanted.height & ~1u, 16u)}; }

std::string h263_encoder(const PictureForm& form) {
    const std::string coarseness = std::to_string(form.coarseness);
    const uint32_t gap = form.key_frame_gap ? form.key_frame_gap * form.frame_rate : 9999;
    return "avenc_h263 name=encoder qmin=" + coarseness + " qmax=" + coarseness +
           " ps=600 gop-size=" + std::to_string(gap) + " ! rtph263pay name=packets";
}

// Only five sizes exist: the next smaller one.
PictureSize h263_size(PictureSize wanted) {
    PictureSize possible{128, 96};
    for (const PictureSize size : {PictureSize{176, 144}, {352, 288}, {704, 576}, {1408, 1152}})
        if (size.area() <= wanted.area()) possible = size;
    return possible;
}

constexpr PictureCodec all[] = {
    {&codec_named("H264"), "openh264enc", "avdec_h264 max-threads=1",
     "video/x-h264,stream-format=byte-stream,alignment=au", h264_encoder, "1/1", true, even, cut_h264,
     begins_h264_picture, join_h264},
    {&codec_named("H263"), "avenc_h263", "avdec_h263", "video/x-h263,variant=itu,h263version=h263", h263_encoder,
     "12/11", false, h263_size, cut_h263, begins_h263_picture, join_h263},
};

bool is_installed(const std::string& element) {
    GstElementFactory* factory = gst_element_factory_find(element.substr(0, element.find(' ')).c_str());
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
