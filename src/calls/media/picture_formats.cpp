/*
 * Translates an offer of pictures into the capability set that a client sees, and carries the
 * client's changes back into the offer. show_pictures sets a flag and a rate for each known format
 * and fills rows with the details of H.264 and of unnamed H.263 sizes. take_changes expects the
 * same offer in the same order, because H.264 rows are matched to formats by position alone. Both
 * choose between the main picture's fields and the presentation's by the kind of the offer.
 * picture_formats_in turns the flags of the main picture into text.
 */
#include "calls/media/picture_formats.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "common/h264_levels.h"
#include "platform/sip/sdp/picture_parameters.h"

namespace zan {

namespace {

using sip::H263Parameters, sip::H263Picture;
using sip::H264Parameters;

constexpr const Codec& h264 = codec_named("H264");

struct H263Format {
    PictureFormat format;
    uint32_t width, height;
};
// Sizes are looked up here by exact width and height, so each pair may stand here only once.
constexpr H263Format h263_formats[] = {
    {PictureFormat::h263_sif, 352, 240},  {PictureFormat::h263_4sif, 704, 480}, {PictureFormat::h263_vga, 640, 480},
    {PictureFormat::h263_svga, 800, 600}, {PictureFormat::h263_xga, 1024, 768}, {PictureFormat::h263_16cif, 1408, 1152},
    {PictureFormat::h263_4cif, 704, 576}, {PictureFormat::h263_cif, 352, 288},  {PictureFormat::h263_qcif, 176, 144},
    {PictureFormat::h263_sqcif, 128, 96},
};

CALL_S_H264_CAP shown(const H264Parameters& parameters) {
    CALL_S_H264_CAP cap{};
    cap.bIsExist = 1;
    cap.ucProfile = parameters.profile;
    cap.usLevel = parameters.level;
    // Blocks a second divided by blocks of a picture: 108000 / 3600 gives 30, and 245760 / 3600
    // gives 68, which is cut to 60. The size must not be zero.
    cap.ucFrameRate = static_cast<uint8_t>(std::min(parameters.rate() / parameters.size(), 60U));
    // A limit of zero means that the format doesn't state it. changed() reads it the same way: a
    // cleared flag turns the limit back into zero.
    cap.bHasMBPS = parameters.max_mbps != 0;
    cap.ulMBPS = parameters.max_mbps;
    cap.bHasFS = parameters.max_fs != 0;
    cap.usFS = static_cast<uint16_t>(parameters.max_fs);
    return cap;
}

CALL_S_H263_CUSTOM_CAP shown(const H263Picture& picture) {
    const auto width = static_cast<uint16_t>(picture.width), height = static_cast<uint16_t>(picture.height);
    // The smallest and largest size are the same, so a row stands for exactly one size. An
    // interval of 2 gives 15 pictures a second. One above 30 would give 0, which take_changes
    // reads as an empty row, so it is raised to 1. The interval must not be zero.
    return {width, height, width, height, std::max(30 / picture.interval, 1U), 0, 0, 0, {}};
}

// Takes over the level and the two limits only. The profile and the frame rate of the row are
// shown to the client but not read back.
std::string changed(const std::string& before, const CALL_S_H264_CAP& cap) {
    H264Parameters parameters = H264Parameters::parse(before);
    parameters.level = cap.usLevel;
    parameters.max_mbps = cap.bHasMBPS ? cap.ulMBPS : 0;
    parameters.max_fs = cap.bHasFS ? cap.usFS : 0;
    return parameters.text();
}

}  // namespace

std::optional<PictureFormat> format_of_profile(uint32_t h264_profile) {
    switch (h264_profile) {
        case h264_baseline:
            return PictureFormat::h264_baseline;
        case h264_main:
            return PictureFormat::h264_main;
        case h264_high:
            return PictureFormat::h264_high;
        case h264_scalable:
            return PictureFormat::h264_svc;
        default:
            return std::nullopt;
    }
}

std::optional<PictureFormat> format_of_h263(uint32_t width, uint32_t height) {
    for (const H263Format& one : h263_formats)
        if (one.width == width && one.height == height) return one.format;
    return std::nullopt;
}

// H.264 gives at most one format, by its profile, and H.263 one for each size in the table. Other
// codecs, unknown profiles and unlisted sizes such as 320x240 add nothing, so the result may be
// empty.
std::vector<PictureFormat> formats_of(const Format& picture) {
    std::vector<PictureFormat> formats;
    if (picture.codec == &h264)
        if (const auto format = format_of_profile(H264Parameters::parse(picture.parameters).profile))
            formats.push_back(*format);
    if (is_h263(picture.codec))
        for (const H263Picture& one : H263Parameters::parse(picture.parameters).pictures)
            if (const auto format = format_of_h263(one.width, one.height)) formats.push_back(*format);
    return formats;
}

// Expects a set that is cleared for this stream: the count of H.264 rows and the largest rate go
// on from what they hold.
void show_pictures(const StreamOffer& picture, CALL_S_USER_CAP_SET& set) {
    const bool is_main = picture.kind != media::presentation;
    auto& is_there = is_main ? set.abVideo : set.abAux;
    auto& bandwidth = is_main ? set.aulVideoBandwidth : set.aulAuxBandwidth;
    auto& largest = is_main ? set.video_comm : set.aux_comm_bandwidth;
    auto& h264_count = is_main ? set.ucH264Num : set.ucAuxH264Num;
    auto& h264_rows = is_main ? set.astH264 : set.astAuxH264;
    std::span<CALL_S_H263_CUSTOM_CAP> custom_rows = is_main ? set.astH263Custom : set.astAuxH263Custom;
    for (const Format& format : picture.formats) {
        for (const PictureFormat shown : formats_of(format)) {
            is_there[static_cast<size_t>(shown)] = 1;
            // Formats that share a flag, such as two of H.264 with the same profile, also share
            // this cell, and the last one's rate stays.
            bandwidth[static_cast<size_t>(shown)] = format.bit_rate;
            if (!is_main) set.aucAuxPayloadType[static_cast<size_t>(shown)] = static_cast<uint8_t>(format.payload_type);
        }
        largest = std::max(largest, format.bit_rate);
        // Formats beyond the last row are still offered but have no row. take_changes then judges
        // them by their flag alone.
        if (format.codec == &h264 && h264_count < std::size(h264_rows))
            h264_rows[h264_count++] = shown(H264Parameters::parse(format.parameters));
        if (!is_h263(format.codec)) continue;
        for (const H263Picture& one : H263Parameters::parse(format.parameters).pictures) {
            // A named size is told by its flag. One without a name takes the next row as long as
            // there are any, besides its flag if the table lists it.
            if (one.has_name() || custom_rows.empty()) continue;
            custom_rows.front() = shown(one);
            custom_rows = custom_rows.subspan(1);
        }
    }
}

void take_changes(const CALL_S_USER_CAP_SET& set, StreamOffer& picture) {
    const bool is_main = picture.kind != media::presentation;
    const auto& is_there = is_main ? set.abVideo : set.abAux;
    const auto& bandwidth = is_main ? set.aulVideoBandwidth : set.aulAuxBandwidth;
    const auto& h264_rows = is_main ? set.astH264 : set.astAuxH264;
    const auto& custom = is_main ? set.astH263Custom : set.astAuxH263Custom;
    const auto is_left = [&](PictureFormat format) { return is_there[static_cast<size_t>(format)] != 0; };
    const auto is_taken_out = [&](const H263Picture& one) {
        const auto format = format_of_h263(one.width, one.height);
        const auto is_it = [&](const CALL_S_H263_CUSTOM_CAP& cap) {
            return cap.FrameRate && cap.maxCustomPictureWidth == one.width && cap.maxCustomPictureHeight == one.height;
        };
        // A listed size goes when its flag is cleared. An unnamed one also needs a row with its
        // size and a frame rate other than zero, so an unnamed 640x480 has to keep both its flag
        // and its row.
        return (format && !is_left(*format)) || (!one.has_name() && std::ranges::none_of(custom, is_it));
    };
    const CALL_S_H264_CAP* next = h264_rows;
    std::vector<Format> formats;
    for (Format format : picture.formats) {
        const bool has_cap = format.codec == &h264 && next != std::end(h264_rows);
        // Moves on for each H.264 format, even one that is dropped below. If the second of three
        // is taken out, the third still meets the third row.
        const CALL_S_H264_CAP* cap = has_cap ? next++ : nullptr;
        const std::vector<PictureFormat> shown = formats_of(format);
        const auto left = std::ranges::find_if(shown, is_left);
        // A format goes if none of its flags is left, which includes one that has no flag at all,
        // or if its row is marked as not there.
        if (left == shown.end() || (cap && !cap->bIsExist)) continue;
        // Of several sizes the first that is left decides: if the first is taken out, the format
        // gets the rate of the next.
        format.bit_rate = bandwidth[static_cast<size_t>(*left)];
        if (cap) format.parameters = changed(format.parameters, *cap);
        if (is_h263(format.codec)) {
            H263Parameters parameters = H263Parameters::parse(format.parameters);
            std::erase_if(parameters.pictures, is_taken_out);
            format.parameters = parameters.text();
        }
        formats.push_back(std::move(format));
    }
    picture.formats = std::move(formats);
}

std::string picture_formats_in(const CALL_S_USER_CAP_SET& set) {
    constexpr const char* names[] = {"MPEG_STD",    "H264_BASE",    "H264_MAIN",   "H264_HIGH",    "H264_SVC",
                                     "H263CUS_SIF", "H263CUS_4SIF", "H263CUS_VGA", "H263CUS_SVGA", "H263CUS_XGA",
                                     "H26316CIF",   "H2634CIF",     "MPEG4CIF",    "H263CIF",      "H261CIF",
                                     "MPEG4QCIF",   "H263QCIF",     "H261QCIF",    "H263SQCIF",    "CAP_MSRTV",
                                     "MSH264UC",    "H264EC"};
    // Names are found by the number of a PictureFormat, so their order has to follow that of the
    // enum. This checks only how many there are.
    static_assert(std::size(names) == std::size(decltype(set.abVideo){}));
    std::string text;
    // The comma comes before each name but the first: flags 1 and 13 give "H264_BASE,H263CIF", and
    // no flags give an empty text.
    for (size_t format = 0; format < std::size(names); ++format)
        if (set.abVideo[format]) text += (text.empty() ? "" : ",") + std::string(names[format]);
    return text;
}

}  // namespace zan
