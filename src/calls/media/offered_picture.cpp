/*
 * Builds the list of picture formats for an offer and puts such a list in order. One
 * offered_picture works from the configuration, the other from a client's wish. Both begin with a
 * format that holds the common feedback and bit rate, complete a copy for each variant, and pass
 * it to add, which keeps payload types unique. picture_priorities gives each format a rank from
 * the configuration, and put_in_order sorts a finished list by these ranks.
 */
#include "calls/media/offered_picture.h"

#include <algorithm>
#include <span>

#include "adapters/media/media_adapter.h"
#include "calls/media/picture_formats.h"
#include "config/regions.h"
#include "config/video_policy_tables.h"
#include "platform/sip/sdp/picture_parameters.h"

namespace zan {

namespace {

using sip::H263Parameters;
using sip::H264Parameters;

// Formats keep the address of their codec, so these refer to lasting entries and not to copies.
constexpr const Codec &h264 = codec_named("H264"), &h263 = codec_named("H263");
constexpr uint32_t interleaved = 2;  // a way of packing that the media engine doesn't read

// Enough for a client's wish, which may name a codec that the configuration has not enabled. An
// offer made from the configuration needs is_chosen.
bool runs(const VideoStreamSettings& stream, const Codec& codec) { return stream.codecs[codec].supported; }

bool is_chosen(const VideoStreamSettings& stream, const Codec& codec) {
    return stream.codecs[codec].enabled && runs(stream, codec);
}

// The requests that this side answers: to repeat packets, to send a whole picture, to keep to a rate.
std::string feedback_of(const MediaSettings& settings) {
    // With both settings on, the result is "nack,nack pli,ccm fir,ccm tmmbr,goog-remb"; with both
    // off, the two middle requests are missing.
    std::string feedback = "nack";
    if (settings.rtcp_pli) feedback += ",nack pli";
    if (settings.rtcp_fir) feedback += ",ccm fir";
    return feedback + ",ccm tmmbr,goog-remb";
}

// One payload type stands for one format.
void add(std::vector<Format>& formats, Format format) {
    // The later format wins and goes to the end: if 97 is added twice, the first is dropped and
    // the second stands last.
    std::erase_if(formats, [&](const Format& one) { return one.payload_type == format.payload_type; });
    formats.push_back(std::move(format));
}

H264Parameters usual_parameters(const VideoStreamSettings& stream) {
    H264Parameters usual{.level = static_cast<uint16_t>(stream.level.level),
                         .max_mbps = stream.level.max_mbps,
                         .max_fs = stream.level.max_fs};
    // Level 0 means that none is configured, so it is derived from frame size and rate. The helper
    // also gets max_fs to write to, while max_mbps stays as configured.
    if (usual.level == 0)
        usual.level =
            engine::h264_level_of_format(stream.frame_size.framesize, stream.frame_rate.frame_rate, &usual.max_fs);
    return usual;
}

bool can_be_offered(const CALL_S_CFG_H264_QUALITY& row) {
    // The profile has to be one with a known format, since picture_priorities uses the result of
    // format_of_profile without a further check.
    return format_of_profile(row.profile_idc) && row.packet_mode < interleaved;
}

void add_h264(const MediaSettings& settings, uint32_t account, const Format& usual, StreamOffer& pictures) {
    const VideoStreamSettings& stream = settings.of(pictures.kind);
    H264Parameters parameters = usual_parameters(stream);
    // Reads parameters as they are at the moment of the call, so each variant is set there first
    // and then offered.
    const auto offer = [&](uint32_t payload_type) {
        Format format = usual;
        format.codec = &h264;
        format.payload_type = payload_type;
        format.parameters = parameters.text();
        add(pictures.formats, std::move(format));
    };
    for (const CALL_S_CFG_H264_QUALITY& row : h264_quality_table(account, pictures.kind)) {
        if (!can_be_offered(row)) continue;
        parameters.profile = static_cast<uint8_t>(row.profile_idc);
        parameters.packet_mode = row.packet_mode;
        parameters.levels_may_differ = row.level_asymmetry;
        offer(row.pt);
    }
    // Usable rows of the table replace the single configured payload type. This test needs a list
    // that was empty at the start, which is why H.264 is added before H.263.
    if (!pictures.formats.empty()) return;

    // Many telephones know only one of the two ways of packing.
    const uint32_t payload_type = stream.codecs[h264].payload_type;
    parameters.packet_mode = settings.packet_mode != 0;
    offer(payload_type);
    if (parameters.packet_mode == 0 || settings.h264_single_payload_type) return;
    parameters.packet_mode = 0;
    constexpr uint32_t last_free_type = 127;
    // The second way of packing needs a type of its own, or add would drop the first. It takes the
    // neighbour: 96 gives 97, but 127 gives 126, as there is no higher one.
    offer(payload_type < last_free_type ? payload_type + 1 : payload_type - 1);
}

// H.263 counts the gap between pictures in steps of a thirtieth of a second: 15 pictures a second
// give 2, and 10 give 3. At 60 the division gives 0, which is raised to 1; a rate of 0 also gives
// 1 and is never divided by.
uint32_t interval_of(uint32_t frame_rate) { return frame_rate ? std::clamp(30 / frame_rate, 1U, 32U) : 1; }

// Sizes without a name travel in the newer packets only; beside them those with a name are offered as always.
void add_h263(const CALL_S_VIDEO_DIRECTION_SETTING& wish, uint32_t frame_rate, const Format& usual,
              std::vector<Format>& formats) {
    const auto offer = [&](const Codec& codec, const H263Parameters& sizes) {
        // Without a single size there is nothing to offer, for instance when the client has set no
        // bit and no custom size.
        if (sizes.pictures.empty()) return;
        Format format = usual;
        format.codec = &codec;
        format.payload_type = codec.payload_type;
        format.parameters = sizes.text();
        add(formats, std::move(format));
    };
    // Bit n of ulH263Formats stands for entry n of h263_sizes: a value of 5 takes entries 0 and 2.
    // They all get the stream's configured rate, while custom sizes bring their own.
    H263Parameters named;
    for (size_t size = 0; size < h263_sizes.size(); ++size)
        if (wish.ulH263Formats >> size & 1)
            named.add({h263_sizes[size].width, h263_sizes[size].height, interval_of(frame_rate)});
    H263Parameters all = named;
    // The client's count is limited to the length of the array, so a larger number can't lead past
    // its end. Entries without a frame rate are passed over.
    for (const CALL_S_H263_SETTING& one :
         std::span(wish.astH263Custom).first(std::min<size_t>(wish.ulH263CustomNum, std::size(wish.astH263Custom))))
        if (one.ulFrameRate) all.add({one.usMaxWidth, one.usMaxHeight, interval_of(one.ulFrameRate)});
    constexpr uint32_t newer_packets = 2429;
    // A client that wants the older packets but has a custom size gets both: H263_1998 with all
    // sizes, and H263 with the named ones. If it wants the newer packets, only the first is
    // offered.
    if (wish.ulH263Rfc == newer_packets || all.has_custom()) offer(codec_named("H263_1998"), all);
    if (wish.ulH263Rfc != newer_packets) offer(h263, named);
}

}  // namespace

StreamOffer offered_picture(const MediaSettings& settings, uint32_t account, uint32_t bandwidth,
                            media::MediaType stream) {
    const VideoStreamSettings& own = settings.of(stream);
    StreamOffer offer{.kind = stream, .resends = own.arq, .corrects = own.error_correcting};
    const uint32_t wanted = own.data_rate.max_bw;
    const Format usual{.feedback = feedback_of(settings),
                       .bit_rate = wanted && bandwidth ? std::min(wanted, bandwidth) : std::max(wanted, bandwidth)};
    if (is_chosen(own, h264)) add_h264(settings, account, usual, offer);
    if (is_chosen(own, h263)) {
        Format format = usual;
        format.codec = &h263;
        format.payload_type = h263.payload_type;
        H263Parameters sizes;
        for (const H263Size& size : h263_sizes)
            sizes.add({size.width, size.height, interval_of(own.frame_rate.frame_rate)});
        format.parameters = sizes.text();
        add(offer.formats, std::move(format));
    }
    return offer;
}

StreamOffer offered_picture(const MediaSettings& settings, const CALL_S_VIDEO_SETTING& wish, media::MediaType stream) {
    const VideoStreamSettings& own = settings.of(stream);
    StreamOffer offer{.kind = stream, .resends = own.arq, .corrects = own.error_correcting};
    const CALL_S_VIDEO_DIRECTION_SETTING& taken = wish.stDecoder;  // an offer says what this side can receive
    const Format usual{.feedback = feedback_of(settings), .bit_rate = taken.ulBandwidth};
    // Slots may be empty in between, so all are visited. An unusable one is left out without an
    // error, and the list may end up empty.
    for (size_t slot = 0; slot < std::size(taken.astH264); ++slot) {
        const CALL_S_H264_SETTING& one = taken.astH264[slot];
        if (!one.bIsExist || !runs(own, h264) || one.ucPacketMode >= interleaved) continue;
        Format format = usual;
        format.codec = &h264;
        format.payload_type = one.pt;
        // Limits that the client has not marked as present become 0, whatever the fields hold.
        format.parameters = H264Parameters{.profile = one.ucProfile,
                                           .level = one.usLevel,
                                           .packet_mode = one.ucPacketMode,
                                           .max_mbps = one.bHasMBPS ? one.ulMBPS : 0,
                                           .max_fs = one.bHasFS ? one.ulFS : 0}
                                .text();
        add(offer.formats, std::move(format));
    }
    if (runs(own, h263)) add_h263(taken, own.frame_rate.frame_rate, usual, offer.formats);
    return offer;
}

PicturePriorities picture_priorities(const MediaSettings& settings, uint32_t account, media::MediaType stream) {
    const VideoStreamSettings& own = settings.of(stream);
    PicturePriorities priorities;
    // Every format starts with the rank of H.263; the H.264 formats are then overwritten, first
    // with their codec's rank and last with that of a table row. The order of these steps matters,
    // as the most specific has to come last.
    priorities.fill(own.codecs[h263].order[bandwidth_normal]);
    for (const PictureFormat format :
         {PictureFormat::h264_baseline, PictureFormat::h264_main, PictureFormat::h264_high, PictureFormat::h264_svc})
        priorities[static_cast<size_t>(format)] = own.codecs[h264].order[bandwidth_normal];
    // If several usable rows share a profile, the last one sets its rank.
    for (const CALL_S_CFG_H264_QUALITY& row : h264_quality_table(account, stream))
        if (can_be_offered(row)) priorities[static_cast<size_t>(*format_of_profile(row.profile_idc))] = row.priority;
    return priorities;
}

void put_in_order(std::vector<Format>& pictures, const PicturePriorities& priorities) {
    // Lower ranks come first, and formats of equal rank keep the order in which they were added.
    std::ranges::stable_sort(pictures, {}, [&](const Format& picture) {
        uint32_t best = not_offered;
        // One entry can stand for several formats and is placed by its best: ranks 3 and 1 count
        // as 1. An entry that stands for none keeps not_offered.
        for (const PictureFormat format : formats_of(picture))
            best = std::min(best, priorities[static_cast<size_t>(format)]);
        return best;
    });
}

}  // namespace zan
