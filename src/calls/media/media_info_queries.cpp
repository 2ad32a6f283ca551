// What a client may ask about the media of one call.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/media/channels.h"
#include "calls/media/codec_catalogue.h"
#include "common/log.h"
#include "common/text.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The call, when there is somewhere to write to and a session to ask.
CALL_S_BASIC_CALL* call_with_session(uint32_t call_id, const void* answer, uint32_t& result) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    result = 0;
    if (!answer)
        result = CALL_E_ERR_PARAM_ERROR;
    else if (!call)
        result = CALL_E_ERR_CALLID_NOEXIT_ERROR;
    else if (call->ulMediassd == no_id)
        result = 1;
    if (result) LOG_ERROR("no media to ask of call 0x%x: 0x%x", call_id, result);
    return result ? nullptr : call;
}

uint32_t shown_audio_codec(const media::AudioParams& audio, uint32_t bandwidth) {
    if (audio.enCodec == media::g722) {
        if (bandwidth < 56) return codec::G722_48K;
        return bandwidth < 64 ? codec::G722_56K : codec::G722_64K;
    }
    // By media::AudioCodec.
    static constexpr codec::Audio shown[] = {codec::G711U, codec::G711A, codec::G719,  codec::G722_64K, codec::G7221,
                                             codec::G7222, codec::G7231, codec::G728,  codec::G729,     codec::G729AB,
                                             codec::AMR,   codec::QXALD, codec::AACLD, codec::ILBC,     codec::OPUS};
    return audio.enCodec < std::size(shown) ? shown[audio.enCodec] : codec::no_audio;
}

uint32_t sample_rate_of(uint32_t audio_codec) {
    switch (audio_codec) {
        case media::opus:
        case media::g719:
            return 48000;
        case media::g722:
        case media::g7221:
        case media::g7222:
            return 16000;
        default:
            return 8000;
    }
}

CALL_S_AUDIO_CHAN_INFO shown_audio(const media::ChannelRecord& channel, bool is_open) {
    CALL_S_AUDIO_CHAN_INFO info{};
    info.is_encrypt = channel.bEncrypted || channel.bSrtpEncrypted;
    info.protocol = codec::no_audio;
    if (!is_open) return info;
    info.bit_rate = channel.uiBandwidth;
    info.protocol = shown_audio_codec(channel.stAudioParams, channel.uiBandwidth);
    info.sample_rate = sample_rate_of(channel.stAudioParams.enCodec);
    info.channel_num = 1;
    return info;
}

uint32_t shown_video_format(const media::VideoParams& video) {
    if (video.enProtocolType == media::h264) switch (video.h264profile) {
            case 66:
                return codec::H264_BASE;
            case 77:
                return codec::H264_MAIN;
            case 100:
                return codec::H264_HIGH;
            case 80:
                return codec::H264_SVC;
            default:
                return 0;
        }
    for (uint32_t format = 0; format < codec::video_count; ++format) {
        uint32_t width = 0;
        uint32_t height = 0;
        MEDIA_GetH263Pixel(format, &width, &height);
        if (width && width == video.uiFrameWidth && height == video.uiFrameHeight) return format;
    }
    return 0;
}

CALL_S_VIDEO_CHAN_INFO shown_video(const CALL_S_BASIC_CALL& call, const media::ChannelRecord& channel, bool is_open) {
    CALL_S_VIDEO_CHAN_INFO info{};
    info.is_encrypt = channel.bEncrypted || channel.bSrtpEncrypted;
    info.protocol = codec::no_video;
    if (!is_open) return info;
    const media::VideoParams& video = channel.stVideoParams;
    info.bit_rate = channel.uiBandwidth;
    info.frame_rate = video.uiFrameRate;
    info.width = video.uiFrameWidth;
    info.height = video.uiFrameHeight;
    info.protocol = shown_video_format(video);
    info.profile = video.h264profile;
    info.level = video.h264level;
    info.multi_slice_mode = CallBasicGetMultiSliceMode(&call);
    return info;
}

void add_nonstandard(const CALL_S_BASIC_CALL& call, CALL_S_MEDIA_CHAN_INFO& info) {
    PA_S_NON_STD_CAP peer;
    if (PA_GetCommNonStdCap(call.ulConnectionId, call.enProtocol, &peer)) return;
    const auto& w = peer.aulWord;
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

CALL_S_AUDIO_QOS shown_quality(const media::StreamFigures& figures) {
    return {figures.bit_rate, figures.loss * 10, figures.lost_packets, figures.jitter, figures.delay};
}

CALL_S_VIDEO_QOS shown_quality(const media::VideoRealTime& video) {
    const media::StreamFigures& figures = video.figures;
    return {figures.bit_rate, video.frame_rate, figures.loss * 10, figures.lost_packets, figures.jitter, figures.delay};
}

}  // namespace

uint32_t CallBasicGetSessionCapInfo(uint32_t call_id, CALL_S_SESSION_CAP_INFO* info) {
    uint32_t result = 0;
    CALL_S_BASIC_CALL* call = call_with_session(call_id, info, result);
    if (!call) return result;
    const CALL_S_STREAM_INFO streams = streams_of(*call);
    *info = {};
    info->tx_rate = info->rx_rate = call->media.local_bandwidth;
    copy_text(info->audio_encodec, text_of(streams.stAudioStreamInfo.acEncodeProtocol));
    copy_text(info->audio_decodec, text_of(streams.stAudioStreamInfo.acDecodeProtocol));
    copy_text(info->video_encodec, text_of(streams.stVideoStreamInfo.acEncodeName));
    copy_text(info->video_decodec, text_of(streams.stVideoStreamInfo.acDecodeName));
    copy_text(info->aux_encodec, text_of(streams.stDataStreamInfo.acEncodeName));
    copy_text(info->aux_decodec, text_of(streams.stDataStreamInfo.acDecodeName));
    return 0;
}

uint32_t CallBasicGetAllMediaChanInfo(uint32_t call_id, CALL_S_MEDIA_CHAN_INFO* info) {
    uint32_t result = 0;
    const CALL_S_BASIC_CALL* call = call_with_session(call_id, info, result);
    if (!call) return result;
    media::ChannelInfo channels;
    if (const uint32_t refused = MEDIA_GetChannelInfo(call->ulMediassd, &channels)) {
        LOG_WARNING("MEDIA_GetChannelInfo error 0x%x", refused);
        return 1;
    }
    using enum media::MediaType;
    using enum media::Direction;
    const auto open = [&](uint32_t type, uint32_t direction) { return call->media.is_open(type, direction); };
    *info = {};
    info->audio_send = shown_audio(channels.audio_send, open(audio, send));
    info->audio_recv = shown_audio(channels.audio_receive, open(audio, receive));
    info->video_send = shown_video(*call, channels.video_send, open(main_video, send));
    info->video_recv = shown_video(*call, channels.video_receive, open(main_video, receive));
    info->aux_send = shown_video(*call, channels.presentation_send, open(presentation, send));
    info->aux_recv = shown_video(*call, channels.presentation_receive, open(presentation, receive));
    info->video_send_frame_rate = info->video_send.frame_rate;
    info->video_recv_frame_rate = info->video_recv.frame_rate;
    info->aux_send_frame_rate = info->aux_send.frame_rate;
    info->aux_recv_frame_rate = info->aux_recv.frame_rate;
    add_nonstandard(*call, *info);
    return 0;
}

uint32_t CallBasicGetActualChanInfo(uint32_t call_id, CALL_S_ACTUAL_CHAN_INFO* info) {
    uint32_t result = 0;
    const CALL_S_BASIC_CALL* call = call_with_session(call_id, info, result);
    if (!call) return result;
    media::RealTimeInfo now;
    if ((result = MEDIA_GetRealTimeInfo(call->ulMediassd, &now))) return result;

    using enum media::MediaType;
    using enum media::Direction;
    const CallMediaState& media = call->media;
    *info = {};
    if (media.is_open(main_video, send)) info->video_send = shown_size(now.video_send);
    if (media.is_open(main_video, receive)) info->video_recv = shown_size(now.video_receive);
    if (media.is_open(presentation, send)) info->aux_send = shown_size(now.presentation_send);
    if (media.is_open(presentation, receive)) info->aux_recv = shown_size(now.presentation_receive);
    return 0;
}

uint32_t CallBasicGetAllMediaQosInfo(uint32_t call_id, CALL_S_MEDIA_QOS_INFO* info) {
    uint32_t result = 0;
    const CALL_S_BASIC_CALL* call = call_with_session(call_id, info, result);
    if (!call) return result;
    media::RealTimeInfo now;
    if ((result = MEDIA_GetRealTimeInfo(call->ulMediassd, &now))) return result;

    using enum media::MediaType;
    using enum media::Direction;
    const CallMediaState& media = call->media;
    *info = {};
    if (media.is_open(audio, send)) info->audio_send = shown_quality(now.audio_send);
    if (media.is_open(audio, receive)) info->audio_recv = shown_quality(now.audio_receive);
    if (media.is_open(main_video, send)) info->video_send = shown_quality(now.video_send);
    if (media.is_open(main_video, receive)) info->video_recv = shown_quality(now.video_receive);
    if (media.is_open(presentation, send)) info->aux_send = shown_quality(now.presentation_send);
    if (media.is_open(presentation, receive)) info->aux_recv = shown_quality(now.presentation_receive);
    info->video_send.lost_packets = info->aux_send.lost_packets = 0;
    info->send_rate = info->audio_send.bit_rate + info->video_send.bit_rate + info->aux_send.bit_rate;
    info->recv_rate = info->audio_recv.bit_rate + info->video_recv.bit_rate + info->aux_recv.bit_rate;

    const CALL_S_STREAM_MOS& mos = media.mos;
    info->send_mos = {mos.ucSendMOSValidFlag, mos.fSendAverageMosQ, mos.fSendMaxMosQ, mos.fSendMinMosQ,
                      mos.fSendCurMosQ};
    info->recv_mos = {mos.ucRecvMOSValidFlag, mos.fRecvAverageMosQ, mos.fRecvMaxMosQ, mos.fRecvMinMosQ,
                      mos.fRecvCurMosQ};
    return 0;
}

uint32_t CallBasicGetCurrentStateInfo(uint32_t call_id, CALL_S_CURRENT_STATE_INFO* info) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!info) return CALL_E_ERR_PARAM_ERROR;
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    *info = {};
    info->call_class = CallServiceGetTerminalCallState();
    info->call_type = call->enCallType;
    info->call_state = call->enCallState;
    return 0;
}

uint32_t CallBasicGetVideoOrientType(uint32_t call_id, uint32_t* orient) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call || !orient) return CALL_E_ERR_PARAM_ERROR;
    return SIP_GetVideoOrientType(call->ulConnectionId, orient);
}

}  // namespace zan
