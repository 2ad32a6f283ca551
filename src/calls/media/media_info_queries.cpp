// What a client may ask about the media of one call.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/find_call.h"
#include "calls/media/channels.h"
#include "calls/media/figures.h"
#include "calls/media/picture_formats.h"
#include "common/log.h"
#include "common/text.h"
#include "config/video_policy_tables.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Gives 1 for a call without a media session and 0 otherwise. The queries that read the engine's
// channels or figures call this before they write to the client's structure.
Result refuse_without_session(const Call& call) {
    if (call.media_session != no_id) return 0;
    LOG_ERROR("no media to ask of call 0x%x", call.id);
    return 1;
}

// The encryption flag is filled even for a closed channel; the other figures wait until the
// channel is known to be open.
CALL_S_AUDIO_CHAN_INFO shown_audio(const media::ChannelRecord& channel, bool is_open) {
    CALL_S_AUDIO_CHAN_INFO info{};
    info.is_encrypt = channel.encrypted || channel.srtp_encrypted;
    // One past the last codec number, so a closed channel can't be mistaken for one that uses
    // codec 0.
    info.protocol = sound_codec_count;
    if (!is_open) return info;
    info.bit_rate = channel.bandwidth;
    // The codec pointer is followed without a test, which is why the return for closed channels
    // has to come first.
    const Codec& codec = *channel.audio_parameters.codec;
    info.protocol = codec.number;
    // Some codecs have an RTP clock slower than their sampling. With a clock of 8000 and a
    // sampling rate of 16000, 16000 is shown.
    info.sample_rate = std::max(codec.clock_rate, codec.sample_rate);
    info.channel_num = 1;
    return info;
}

// The first row that fits decides, so the order of the table matters. No table, no fitting row, or
// a row that says 4 all give 0.
uint32_t multi_slice_mode_of(const Call& call) {
    constexpr uint32_t not_known = 4;
    const RemoteParty& peer = call.remote;
    const MultisliceRows* rows = multislice_table(call.account);
    if (!rows) return 0;
    for (const CALL_S_CFG_MULTISLICE_ROW& row : *rows) {
        if (static_cast<uint32_t>(row.protocol_type) != as_number(call.protocol)) continue;
        // Row texts are looked for anywhere in what the peer says of itself. "R1" fits a version
        // "V5R1", but "V5R10" as well, so narrower rows must stand before wider ones.
        if (peer.product.find(text_of(row.product_id)) == std::string::npos) continue;
        // A peer that gave no version is matched by protocol and product alone.
        if (!peer.version.empty() && peer.version.find(text_of(row.version_id)) == std::string::npos) continue;
        return row.multi_mode == not_known ? 0 : row.multi_mode;
    }
    return 0;
}

// H.263 pictures are told apart by their size, all others by the H.264 profile. If neither lookup
// finds a format, a default one is returned.
PictureFormat shown_video_format(const media::VideoParams& video) {
    const auto format = is_h263(video.codec) ? format_of_h263(video.frame_width, video.frame_height)
                                             : format_of_profile(video.h264profile);
    return format.value_or(PictureFormat{});
}

CALL_S_VIDEO_CHAN_INFO shown_video(const Call& call, const media::ChannelRecord& channel, bool is_open) {
    CALL_S_VIDEO_CHAN_INFO info{};
    info.is_encrypt = channel.encrypted || channel.srtp_encrypted;
    // The answer for a closed channel, replaced further down when the channel is open.
    info.protocol = uint32_t(PictureFormat::none);
    if (!is_open) return info;
    const media::VideoParams& video = channel.video_parameters;
    info.bit_rate = channel.bandwidth;
    info.frame_rate = video.frame_rate;
    info.width = video.frame_width;
    info.height = video.frame_height;
    info.protocol = uint32_t(shown_video_format(video));
    info.profile = video.h264profile;
    info.level = video.h264level;
    // True for the H.263 variants but not for plain H.263. Codecs are compared by address, so
    // video.codec must point at the same entry that codec_named returns.
    info.packet_mode = is_h263(video.codec) && video.codec != &codec_named("H263");
    info.multi_slice_mode = multi_slice_mode_of(call);
    return info;
}

// If the peer's words can't be had, info stays as it is. The caller has zeroed it before, and its
// query still succeeds.
void add_nonstandard(const Call& call, CALL_S_MEDIA_CHAN_INFO& info) {
    NonStandardCapabilities peer;
    if (signalling::get_non_standard_capabilities(call.connection, call.protocol, &peer)) return;
    // Words 0 to 4 belong to the main picture, 5 to 9 to slides, 10 to 12 to sound. Within each
    // group the order changes: for the main picture word 3 goes last and word 4 directly behind
    // the first three. Sound has no leading three, and only sound fills the field that is 0 for
    // pictures.
    const auto& w = peer.words;
    info.video_nonstandard = {{w[0], w[1], w[2]}, w[4], 0, w[3]};
    info.aux_nonstandard = {{w[5], w[6], w[7]}, w[9], 0, w[8]};
    info.audio_nonstandard = {{0, 0, 0}, w[11], w[12], w[10]};
}

CALL_S_ACTUAL_SIZE shown_size(const media::VideoRealTime& video) {
    CALL_S_ACTUAL_SIZE size{};
    copy_text(size.frame_size, text_of(video.frame_size.data(), video.frame_size.size()));
    size.width = video.width;
    size.height = video.height;
    return size;
}

// Loss is given in tenths of the engine's unit: a loss of 3 becomes 30. The values follow the
// order of the fields in the structure, so they can't be rearranged freely.
CALL_S_AUDIO_QOS shown_quality(const media::StreamFigures& figures) {
    return {figures.bit_rate, figures.loss * 10, figures.lost_packets, figures.jitter, figures.delay};
}

// As for sound, but with the frame rate in second place.
CALL_S_VIDEO_QOS shown_quality(const media::VideoRealTime& video) {
    const media::StreamFigures& figures = video.figures;
    return {figures.bit_rate, video.frame_rate, figures.loss * 10, figures.lost_packets, figures.jitter, figures.delay};
}

// The figures in now may be used only if this returns no error.
Result read_figures(const Call& call, media::RealTimeInfo& now) {
    if (const Result refused = refuse_without_session(call)) return refused;
    return media::get_real_time_info(call.media_session, &now);
}

}  // namespace

// Needs a media session, and info must not be null. Codec names come from the streams of the call,
// not from a list of what it could use.
Result get_session_capabilities(Call& call, CALL_S_SESSION_CAP_INFO* info) {
    if (const uint32_t refused = refuse_without_session(call)) return refused;
    const CALL_S_STREAM_INFO streams = streams_of(call);
    *info = {};
    // There is one bandwidth for the call, so both directions show the same value.
    info->tx_rate = info->rx_rate = call.media.local_bandwidth;
    copy_text(info->audio_encodec, text_of(streams.stAudioStreamInfo.acEncodeProtocol));
    copy_text(info->audio_decodec, text_of(streams.stAudioStreamInfo.acDecodeProtocol));
    copy_text(info->video_encodec, text_of(streams.stVideoStreamInfo.acEncodeName));
    copy_text(info->video_decodec, text_of(streams.stVideoStreamInfo.acDecodeName));
    copy_text(info->aux_encodec, text_of(streams.stDataStreamInfo.acEncodeName));
    copy_text(info->aux_decodec, text_of(streams.stDataStreamInfo.acDecodeName));
    return 0;
}

Result get_media_channels(const Call& call, CALL_S_MEDIA_CHAN_INFO* info) {
    if (const uint32_t refused = refuse_without_session(call)) return refused;
    media::ChannelInfo channels;
    // The engine's own error goes to the log only; the client gets 1.
    if (const uint32_t refused = media::get_channel_info(call.media_session, &channels)) {
        LOG_WARNING("MEDIA_GetChannelInfo error 0x%x", refused);
        return 1;
    }
    using enum media::MediaType;
    using enum media::Direction;
    // Whether a channel is open is taken from the call's own state, not from the engine's answer.
    const auto open = [&](media::MediaType type, media::Direction way) { return call.media.is_open(type, way); };
    *info = {};
    info->audio_send = shown_audio(channels.audio_send, open(audio, send));
    info->audio_recv = shown_audio(channels.audio_receive, open(audio, receive));
    info->video_send = shown_video(call, channels.video_send, open(main_video, send));
    info->video_recv = shown_video(call, channels.video_receive, open(main_video, receive));
    info->aux_send = shown_video(call, channels.presentation_send, open(presentation, send));
    info->aux_recv = shown_video(call, channels.presentation_receive, open(presentation, receive));
    // These repeat what shown_video has filled in, so they must come after it. For a closed
    // channel they are 0.
    info->video_send_frame_rate = info->video_send.frame_rate;
    info->video_recv_frame_rate = info->video_recv.frame_rate;
    info->aux_send_frame_rate = info->aux_send.frame_rate;
    info->aux_recv_frame_rate = info->aux_recv.frame_rate;
    add_nonstandard(call, *info);
    return 0;
}

Result get_actual_channels(const Call& call, CALL_S_ACTUAL_CHAN_INFO* info) {
    media::RealTimeInfo now;
    if (const Result refused = read_figures(call, now)) return refused;

    using enum media::MediaType;
    using enum media::Direction;
    const CallMediaState& media = call.media;
    *info = {};
    // Closed channels keep the zeros from the clearing above, whatever figures the engine still
    // returns for them.
    if (media.is_open(main_video, send)) info->video_send = shown_size(now.video_send);
    if (media.is_open(main_video, receive)) info->video_recv = shown_size(now.video_receive);
    if (media.is_open(presentation, send)) info->aux_send = shown_size(now.presentation_send);
    if (media.is_open(presentation, receive)) info->aux_recv = shown_size(now.presentation_receive);
    return 0;
}

// Rates, loss and delay come from the engine at this moment, the scores from what the call has
// kept.
Result get_media_quality(const Call& call, CALL_S_MEDIA_QOS_INFO* info) {
    media::RealTimeInfo now;
    if (const Result refused = read_figures(call, now)) return refused;

    using enum media::MediaType;
    using enum media::Direction;
    const CallMediaState& media = call.media;
    *info = {};
    if (media.is_open(audio, send)) info->audio_send = shown_quality(now.audio_send);
    if (media.is_open(audio, receive)) info->audio_recv = shown_quality(now.audio_receive);
    if (media.is_open(main_video, send)) info->video_send = shown_quality(now.video_send);
    if (media.is_open(main_video, receive)) info->video_recv = shown_quality(now.video_receive);
    if (media.is_open(presentation, send)) info->aux_send = shown_quality(now.presentation_send);
    if (media.is_open(presentation, receive)) info->aux_recv = shown_quality(now.presentation_receive);
    // Lost packets are not shown for sent pictures and slides; sound keeps its figure in both
    // directions.
    info->video_send.lost_packets = info->aux_send.lost_packets = 0;
    // Closed channels add 0: sound at 64 and a picture at 960 without slides give 1024.
    info->send_rate = info->audio_send.bit_rate + info->video_send.bit_rate + info->aux_send.bit_rate;
    info->recv_rate = info->audio_recv.bit_rate + info->video_recv.bit_rate + info->aux_recv.bit_rate;

    // The scores were stored by the handler of MosValue notices. After a notice of 0, or before
    // the first one, the valid flags are 0 and the figures mean nothing.
    const CALL_S_STREAM_MOS& mos = media.mos;
    info->send_mos = {mos.ucSendMOSValidFlag, mos.fSendAverageMosQ, mos.fSendMaxMosQ, mos.fSendMinMosQ,
                      mos.fSendCurMosQ};
    info->recv_mos = {mos.ucRecvMOSValidFlag, mos.fRecvAverageMosQ, mos.fRecvMaxMosQ, mos.fRecvMinMosQ,
                      mos.fRecvCurMosQ};
    return 0;
}

// Works without a media session, as nothing here is asked of the engine.
Result get_current_state(const Call& call, CALL_S_CURRENT_STATE_INFO* info) {
    if (!info) return CALL_E_ERR_PARAM_ERROR;
    *info = {};
    // This is the state of the whole endpoint, not of this call; the three fields after it belong
    // to the call.
    info->call_class = as_number(endpoint_call_state());
    info->call_type = as_number(call.type);
    info->call_state = as_number(call.state);
    info->aux_token_status = static_cast<uint8_t>(call.media.presentation.token);
    return 0;
}

// The answer comes from the signalling connection, so a call without a media session isn't refused
// here.
Result get_video_orientation(const Call& call, uint32_t* orient) {
    if (!orient) return CALL_E_ERR_PARAM_ERROR;
    return sip::get_video_orientation(call.connection, orient);
}

// An id that no longer belongs to a call gives false, just like silence from the far end.
bool hears_far_end(uint32_t call_id) {
    const Call* call = find_call(call_id);
    return call && media::hears_far_end(call->media_session);
}

}  // namespace zan
