/*
 * Lists the picture codecs in one table and hands out those that can run here. Each entry joins a
 * codec to the functions that decode, code, size and split its pictures; the H263 entry has a text
 * of GStreamer elements in place of a coder. The first call of picture_codecs() asks which
 * plug-ins are there and keeps the answer, which find_picture_codec() then searches too.
 */
#include "platform/media/picture/codecs.h"

#include <algorithm>

#include "common/h263_sizes.h"
#include "platform/media/picture/h263_decoder.h"
#include "platform/media/picture/h263_encoder.h"
#include "platform/media/picture/h263_packets.h"
#include "platform/media/picture/h264_decoder.h"
#include "platform/media/picture/h264_encoder.h"
#include "platform/media/picture/h264_packets.h"
#include "platform/media/picture/lone_element.h"
#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

// Blocks of colour have two pixels each way.
PictureSize even(PictureSize wanted, bool) {
    // Clearing the lowest bit rounds down to even, and 16 is the least: 641x7 becomes 640x16.
    return {std::max(wanted.width & ~1u, 16u), std::max(wanted.height & ~1u, 16u)};
}

const char* square(PictureSize) { return "1/1"; }
const char* h263_shape(PictureSize size) { return has_h263_name(size.width, size.height) ? "12/11" : "1/1"; }

std::string h263_elements(const PictureForm& form) {
    const std::string coarseness = std::to_string(form.coarseness);
    // The gap is turned from seconds into pictures: 2 at 15 a second give 30. Zero asks for no
    // regular key pictures, hence the large number.
    const uint32_t gap = form.key_frame_gap ? form.key_frame_gap * form.frame_rate : 9999;
    // Equal qmin and qmax pin the quantiser, so that coarseness alone decides how large pictures
    // get. The payloader's mtu counts the RTP head, which largest_payload leaves out.
    return "avenc_h263 qmin=" + coarseness + " qmax=" + coarseness + " ps=600 gop-size=" + std::to_string(gap) +
           " ! rtph263pay mtu=" + std::to_string(form.largest_payload + rtp_head_size);
}

PictureSize h263_size(PictureSize wanted, bool has_custom_sizes) {
    if (has_custom_sizes && can_be_h263(wanted.width, wanted.height)) return wanted;
    PictureSize possible{h263_sizes[0].width, h263_sizes[0].height};
    // Areas are compared, not sides, and the last entry that fits wins. If none does, the first
    // size stays, so even a tiny wish gets a valid one.
    for (const auto& [name, width, height] : h263_sizes)
        if (width * height <= wanted.area()) possible = {width, height};
    return possible;
}

constexpr PictureCodec newer_h263(const Codec& codec) {
    return {.codec = &codec,
            .make_decoder = make_h263_decoder,
            .plug_ins = {h263_decoder_element, h263_encoder_element},
            .make_coder = make_h263_coder,
            .pixel_shape = h263_shape,
            .possible_size = h263_size,
            .begins = begins_newer_h263_picture,
            .join = join_newer_h263};
}

constexpr PictureCodec all[] = {
    {.codec = &codec_named("H264"),
     .make_decoder = make_h264_decoder,
     .make_coder = make_h264_coder,
     .pixel_shape = square,
     .can_stand_upright = true,
     .possible_size = even,
     .begins = begins_h264_picture,
     .join = join_h264},
    {.codec = &codec_named("H263"),
     .make_decoder = make_h263_decoder,
     .plug_ins = {h263_decoder_element, "avenc_h263"},
     .encoder_with = h263_elements,
     .unpack = unpack_h263,
     .pixel_shape = h263_shape,
     .possible_size = h263_size,
     .begins = begins_h263_picture,
     .join = join_h263},
    newer_h263(codec_named("H263_1998")),
    newer_h263(codec_named("H263_2000")),
};

bool is_installed(const PictureCodec& codec) {
    // Unused places in plug_ins are null and count as present, so H264, which names none, is
    // always listed.
    return std::ranges::all_of(codec.plug_ins,
                               [](const char* name) { return !name || LoneElement::is_installed(name); });
}

}  // namespace

std::span<const PictureCodec* const> picture_codecs() {
    struct Installed {
        std::array<const PictureCodec*, std::size(all)> codecs{};
        size_t count = 0;
    };
    // Nothing that the end of the program destroys: the call thread may still ask.
    static const Installed installed = [] {
        Installed found;
        for (const PictureCodec& codec : all)
            if (is_installed(codec)) found.codecs[found.count++] = &codec;
        return found;
    }();
    // The span covers only the filled places, and stays valid because the array is static.
    return {installed.codecs.data(), installed.count};
}

const PictureCodec* find_picture_codec(const Codec* codec) {
    // Codecs are compared by address: a copy of a Codec would not be found.
    for (const PictureCodec* found : picture_codecs())
        if (found->codec == codec) return found;
    return nullptr;
}

}  // namespace zan::media
