// A renegotiation often changes nothing. Only a channel that must run differently is interrupted.

#include <algorithm>
#include <span>

#include "calls/call_record.h"
#include "calls/media/channels.h"
#include "calls/media/picture_fitting.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

// Covers the codec's own parameters only. Addresses and sources are compared in video_differs,
// keys and bandwidth in channel_differs.
bool codec_differs(const media::VideoParams& before, const media::VideoParams& now) {
    return before.payload_type != now.payload_type || before.resent_payload_type != now.resent_payload_type ||
           before.h264profile != now.h264profile || before.h264level != now.h264level ||
           before.frame_width != now.frame_width || before.frame_height != now.frame_height ||
           before.frame_rate != now.frame_rate || before.packet_mode != now.packet_mode;
}

// The count is capped at the array's size, so a larger number can't lead past its end. The result
// is a view and lives no longer than the parameters it was made from.
std::span<const media::DecodePayload> payloads(const media::VideoParams& video) {
    return {video.decode_payload_type.data(),
            std::min<size_t>(video.payload_type_number, video.decode_payload_type.size())};
}

bool decoder_differs(const media::VideoParams& before, const media::VideoParams& now) {
    if (before.decoder_setup != now.decoder_setup) return true;
    // With a different count the lists aren't compared: the main parameters alone decide.
    if (before.payload_type_number != now.payload_type_number) return codec_differs(before, now);
    // With equal counts the order doesn't matter: 96, 97 before and 97, 96 now is no difference. A
    // payload type that is new, or known with other details, is one.
    return !std::ranges::all_of(payloads(now), [&](const media::DecodePayload& wanted) {
        const auto known =
            std::ranges::find(payloads(before), wanted.payload_type, &media::DecodePayload::payload_type);
        // The iterator was found through a temporary span. It stays valid because a span only
        // points into the array, and both spans here cover the same one.
        return known != payloads(before).end() && *known == wanted;
    });
}

// What counts depends on the direction: a sender is judged by its codec parameters, a receiver by
// the list of what it can decode.
bool video_differs(media::Direction direction, const media::VideoParams& before, const media::VideoParams& now) {
    if (before.video_stream_src_type != now.video_stream_src_type || before.codec != now.codec) return true;
    if (direction == media::send && codec_differs(before, now)) return true;
    if (direction == media::receive && decoder_differs(before, now)) return true;
    if (before.remote_address != now.remote_address || before.local_address != now.local_address) return true;
    return before.source_count != now.source_count || before.sources != now.sources;
}

}  // namespace

bool channel_differs(const Call& call, const media::ChannelRecord& now) {
    const auto& before = call.media.last_parameters[now.media_type][now.direction];
    // A channel that has never been opened has nothing to compare with. All lines below rely on
    // this check before they read the earlier parameters.
    if (!before) return true;
    // New keys need a new channel even if every other parameter is the same.
    if (media::keys_changed(call.media_session, now.media_type, now.direction)) return true;
    if (before->encrypted != now.encrypted || before->srtp_encrypted != now.srtp_encrypted ||
        before->bandwidth != now.bandwidth)
        return true;
    // Equal parameters aren't enough: a channel that isn't started has to be opened to run at all.
    if (!call.media.channels[now.media_type][now.direction].started) return true;

    // Sound is compared as a whole record, so the constant bit rate counts too. complete_channel
    // must have filled it in beforehand, or an unchanged channel could look different.
    if (now.media_type == media::audio) return before->audio_parameters != now.audio_parameters;
    return video_differs(now.direction, before->video_parameters, now.video_parameters);
}

void complete_channel(const Call& call, media::ChannelRecord& channel) {
    if (channel.media_type == media::audio) {
        channel.audio_parameters.constant_bit_rate = call.media.capabilities.sound.constant_bit_rate;
        return;
    }
    obey_far_end(call, channel);
    // The far end offers two ways of asking for a key frame: one is enough.
    media::VideoParams& video = channel.video_parameters;
    const CallSettings* settings = config::call_settings_of(call.account);
    // Applies only if both ways are on; a single one is kept whatever the setting says. Priority 0
    // keeps FIR, 1 keeps PLI, and any other value leaves both.
    if (settings && video.rtcp_fir && video.rtcp_pli) {
        if (settings->rtcp_idr_priority == 0) video.rtcp_pli = false;
        if (settings->rtcp_idr_priority == 1) video.rtcp_fir = false;
    }
}

}  // namespace zan
