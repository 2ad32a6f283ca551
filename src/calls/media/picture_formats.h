// What clients call the pictures of a call: a codec with its profile or its size.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/stream_offer.h"
#include "zan_call/media_records.h"

namespace zan {

enum class PictureFormat : uint32_t {
    mpeg4,
    h264_baseline,
    h264_main,
    h264_high,
    h264_svc,
    h263_sif,
    h263_4sif,
    h263_vga,
    h263_svga,
    h263_xga,
    h263_16cif,
    h263_4cif,
    mpeg4_cif,
    h263_cif,
    h261_cif,
    mpeg4_qcif,
    h263_qcif,
    h261_qcif,
    h263_sqcif,
    rtv,
    uc_h264,
    h264_ec,
    none,
};

std::optional<PictureFormat> format_of_profile(uint32_t h264_profile);
std::optional<PictureFormat> format_of_h263(uint32_t width, uint32_t height);
// Those that one format of a session description stands for.
std::vector<PictureFormat> formats_of(const Format& picture);

// What both sides can do of pictures, as clients see it ...
void show_pictures(const StreamOffer& picture, CALL_S_USER_CAP_SET& set);
// ... and as they have changed it.
void take_changes(const CALL_S_USER_CAP_SET& set, StreamOffer& picture);

// Those in the set, with commas between them.
std::string picture_formats_in(const CALL_S_USER_CAP_SET& set);

}  // namespace zan
