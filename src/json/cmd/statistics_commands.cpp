// How well the call's streams run.

#include "json/cmd/command_rows.h"
#include "zan_call/calls.h"

namespace zan {

namespace {

// The main video and the presentation have the same figures.
#define PICTURES(object, stream)                                                                 \
    MEMBER(object ".encode_name", CALL_S_STREAM_INFO, stream.acEncodeName),                      \
        MEMBER(object ".decode_name", CALL_S_STREAM_INFO, stream.acDecodeName),                  \
        MEMBER(object ".encoder_size", CALL_S_STREAM_INFO, stream.acEncoderSize),                \
        MEMBER(object ".decoder_size", CALL_S_STREAM_INFO, stream.acDecoderSize),                \
        MEMBER(object ".is_srtp", CALL_S_STREAM_INFO, stream.bIsSRTP),                           \
        MEMBER(object ".send_fram_rate", CALL_S_STREAM_INFO, stream.ulSendFrameRate),            \
        MEMBER(object ".recv_fram_rate", CALL_S_STREAM_INFO, stream.ulRecvFrameRate),            \
        MEMBER(object ".video_send_bit_rate", CALL_S_STREAM_INFO, stream.ulVideoSendBitRate),    \
        MEMBER(object ".video_recv_bit_rate", CALL_S_STREAM_INFO, stream.ulVideoRecvBitRate),    \
        MEMBER(object ".encoder_profile", CALL_S_STREAM_INFO, stream.acEncoderProfile),          \
        MEMBER(object ".decoder_profile", CALL_S_STREAM_INFO, stream.acDecoderProfile),          \
        MEMBER(object ".send_loss_fraction", CALL_S_STREAM_INFO, stream.fVideoSendLossFraction), \
        MEMBER(object ".send_jitter", CALL_S_STREAM_INFO, stream.fVideoSendJitter),              \
        MEMBER(object ".send_delay", CALL_S_STREAM_INFO, stream.fVideoSendDelay),                \
        MEMBER(object ".recv_loss_fraction", CALL_S_STREAM_INFO, stream.fVideoRecvLossFraction), \
        MEMBER(object ".recv_jitter", CALL_S_STREAM_INFO, stream.fVideoRecvJitter),              \
        MEMBER(object ".recv_delay", CALL_S_STREAM_INFO, stream.fVideoRecvDelay),                \
        MEMBER(object ".width", CALL_S_STREAM_INFO, stream.ulWidth),                             \
        MEMBER(object ".height", CALL_S_STREAM_INFO, stream.ulHeight)

constexpr Member stream_members[] = {
    MEMBER("media_stream_info.ct", CALL_S_STREAM_INFO, ct),
    MEMBER("media_stream_info.audio_codec", CALL_S_STREAM_INFO, acAudioCodec),
    MEMBER("media_stream_info.video_codec", CALL_S_STREAM_INFO, acVideoCodec),
    MEMBER("audio_stream_info.is_calling", CALL_S_STREAM_INFO, bIsCalling),
    MEMBER("audio_stream_info.is_srtp", CALL_S_STREAM_INFO, stAudioStreamInfo.bIsSRTP),
    MEMBER("audio_stream_info.encode_protocol", CALL_S_STREAM_INFO, stAudioStreamInfo.acEncodeProtocol),
    MEMBER("audio_stream_info.decode_protocol", CALL_S_STREAM_INFO, stAudioStreamInfo.acDecodeProtocol),
    MEMBER("audio_stream_info.channel_id", CALL_S_STREAM_INFO, stAudioStreamInfo.ulChannelID),
    MEMBER("audio_stream_info.send_bit_rate", CALL_S_STREAM_INFO, stAudioStreamInfo.ulSendBitRate),
    MEMBER("audio_stream_info.recv_bit_rate", CALL_S_STREAM_INFO, stAudioStreamInfo.ulRecvBitRate),
    MEMBER("audio_stream_info.send_total_lost_packet", CALL_S_STREAM_INFO, stAudioStreamInfo.ulSendTotalLostPacket),
    MEMBER("audio_stream_info.send_loss_fraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendLossFraction),
    MEMBER("audio_stream_info.send_net_loss_fraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendNetLossFraction),
    MEMBER("audio_stream_info.send_jitter", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendJitter),
    MEMBER("audio_stream_info.send_delay", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendDelay),
    MEMBER("audio_stream_info.recv_total_lost_packet", CALL_S_STREAM_INFO, stAudioStreamInfo.ulRecvTotalLostPacket),
    MEMBER("audio_stream_info.recv_loss_fraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvLossFraction),
    MEMBER("audio_stream_info.recv_net_loss_fraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvNetLossFraction),
    MEMBER("audio_stream_info.recv_jitter", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvJitter),
    MEMBER("audio_stream_info.recv_delay", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvDelay),
    MEMBER("audio_stream_info.send_mos_valid_flag", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.ucSendMOSValidFlag),
    MEMBER("audio_stream_info.recv_mos_valid_flag", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.ucRecvMOSValidFlag),
    MEMBER("audio_stream_info.resv", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.uwResv),
    MEMBER("audio_stream_info.send_average_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendAverageMosQ),
    MEMBER("audio_stream_info.send_max_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendMaxMosQ),
    MEMBER("audio_stream_info.send_min_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendMinMosQ),
    MEMBER("audio_stream_info.send_cur_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendCurMosQ),
    MEMBER("audio_stream_info.recv_average_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvAverageMosQ),
    MEMBER("audio_stream_info.recv_max_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvMaxMosQ),
    MEMBER("audio_stream_info.recv_min_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvMinMosQ),
    MEMBER("audio_stream_info.recv_cur_mos", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvCurMosQ),
    PICTURES("video_stream_info", stVideoStreamInfo),
    PICTURES("data_stream_info", stDataStreamInfo),
    MEMBER("is_in", CALL_S_STREAM_INFO, bIsIn),
    MEMBER("is_end_call", CALL_S_STREAM_INFO, bIsEndCall),
    MEMBER("local_ip", CALL_S_STREAM_INFO, acLocalIP),
    MEMBER("remote_num", CALL_S_STREAM_INFO, acRemoteNum),
    MEMBER("local_num", CALL_S_STREAM_INFO, acLocalNum),
};

#define PICTURES_OF_CHANNEL(suffix, stream)                                                         \
    MEMBER("acEncodeName" suffix, CALL_S_STREAM_INFO, stream.acEncodeName),                         \
        MEMBER("acDecodeName" suffix, CALL_S_STREAM_INFO, stream.acDecodeName),                     \
        MEMBER("acEncoderSize" suffix, CALL_S_STREAM_INFO, stream.acEncoderSize),                   \
        MEMBER("acDecoderSize" suffix, CALL_S_STREAM_INFO, stream.acDecoderSize),                   \
        MEMBER("bIsSRTP_v" suffix, CALL_S_STREAM_INFO, stream.bIsSRTP),                             \
        MEMBER("ulSendFrameRate" suffix, CALL_S_STREAM_INFO, stream.ulSendFrameRate),               \
        MEMBER("ulRecvFrameRate" suffix, CALL_S_STREAM_INFO, stream.ulRecvFrameRate),               \
        MEMBER("ulVideoSendBitRate" suffix, CALL_S_STREAM_INFO, stream.ulVideoSendBitRate),         \
        MEMBER("ulVideoRecvBitRate" suffix, CALL_S_STREAM_INFO, stream.ulVideoRecvBitRate),         \
        MEMBER("acEncoderProfile" suffix, CALL_S_STREAM_INFO, stream.acEncoderProfile),             \
        MEMBER("acDecoderProfile" suffix, CALL_S_STREAM_INFO, stream.acDecoderProfile),             \
        MEMBER("fVideoSendLossFraction" suffix, CALL_S_STREAM_INFO, stream.fVideoSendLossFraction), \
        MEMBER("fVideoSendJitter" suffix, CALL_S_STREAM_INFO, stream.fVideoSendJitter),             \
        MEMBER("fVideoSendDelay" suffix, CALL_S_STREAM_INFO, stream.fVideoSendDelay),               \
        MEMBER("fVideoRecvLossFraction" suffix, CALL_S_STREAM_INFO, stream.fVideoRecvLossFraction), \
        MEMBER("fVideoRecvJitter" suffix, CALL_S_STREAM_INFO, stream.fVideoRecvJitter),             \
        MEMBER("fVideoRecvDelay" suffix, CALL_S_STREAM_INFO, stream.fVideoRecvDelay),               \
        MEMBER("ulWidth" suffix, CALL_S_STREAM_INFO, stream.ulWidth),                               \
        MEMBER("ulHeight" suffix, CALL_S_STREAM_INFO, stream.ulHeight)

// The same under the names of the fields.
constexpr Member channel_members[] = {
    MEMBER("uiCt", CALL_S_STREAM_INFO, ct),
    MEMBER("szAudioCodec", CALL_S_STREAM_INFO, acAudioCodec),
    MEMBER("szVideoCodec", CALL_S_STREAM_INFO, acVideoCodec),
    MEMBER("bIsCalling", CALL_S_STREAM_INFO, bIsCalling),
    MEMBER("bIsSRTP_a", CALL_S_STREAM_INFO, stAudioStreamInfo.bIsSRTP),
    MEMBER("acEncodeProtocol", CALL_S_STREAM_INFO, stAudioStreamInfo.acEncodeProtocol),
    MEMBER("acDecodeProtocol", CALL_S_STREAM_INFO, stAudioStreamInfo.acDecodeProtocol),
    MEMBER("ulChannelID", CALL_S_STREAM_INFO, stAudioStreamInfo.ulChannelID),
    MEMBER("ulSendBitRate", CALL_S_STREAM_INFO, stAudioStreamInfo.ulSendBitRate),
    MEMBER("ulRecvBitRate", CALL_S_STREAM_INFO, stAudioStreamInfo.ulRecvBitRate),
    MEMBER("ulSendTotalLostPacket", CALL_S_STREAM_INFO, stAudioStreamInfo.ulSendTotalLostPacket),
    MEMBER("fSendLossFraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendLossFraction),
    MEMBER("fSendNetLossFraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendNetLossFraction),
    MEMBER("fSendJitter", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendJitter),
    MEMBER("fSendDelay", CALL_S_STREAM_INFO, stAudioStreamInfo.fSendDelay),
    MEMBER("ulRecvTotalLostPacket", CALL_S_STREAM_INFO, stAudioStreamInfo.ulRecvTotalLostPacket),
    MEMBER("fRecvLossFraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvLossFraction),
    MEMBER("fRecvNetLossFraction", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvNetLossFraction),
    MEMBER("fRecvJitter", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvJitter),
    MEMBER("fRecvDelay", CALL_S_STREAM_INFO, stAudioStreamInfo.fRecvDelay),
    MEMBER("ucSendMOSValidFlag", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.ucSendMOSValidFlag),
    MEMBER("ucRecvMOSValidFlag", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.ucRecvMOSValidFlag),
    MEMBER("uwResv", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.uwResv),
    DECIMALS_MEMBER("fSendAverageMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendAverageMosQ),
    DECIMALS_MEMBER("fSendMaxMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendMaxMosQ),
    DECIMALS_MEMBER("fSendMinMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendMinMosQ),
    DECIMALS_MEMBER("fSendCurMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fSendCurMosQ),
    DECIMALS_MEMBER("fRecvAverageMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvAverageMosQ),
    DECIMALS_MEMBER("fRecvMaxMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvMaxMosQ),
    DECIMALS_MEMBER("fRecvMinMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvMinMosQ),
    DECIMALS_MEMBER("fRecvCurMosQ", CALL_S_STREAM_INFO, stAudioStreamInfo.stMos.fRecvCurMosQ),
    PICTURES_OF_CHANNEL("", stVideoStreamInfo),
    PICTURES_OF_CHANNEL("_fl", stDataStreamInfo),
    MEMBER("bIsIn", CALL_S_STREAM_INFO, bIsIn),
    MEMBER("bIsEndCall", CALL_S_STREAM_INFO, bIsEndCall),
    MEMBER("acLocalIP", CALL_S_STREAM_INFO, acLocalIP),
    MEMBER("acRemoteNum", CALL_S_STREAM_INFO, acRemoteNum),
    MEMBER("acLocalNum", CALL_S_STREAM_INFO, acLocalNum),
};

constexpr JsonCmdEntry rows[] = {
    {17, "zan_call_get_callstatics", telling<zan_call_get_callstatics, Spread<CALL_S_STREAM_INFO, stream_members>>},
    {136, "zan_call_get_channelinfo",
     telling<zan_call_get_channelinfo, U<"accountid">, Spread<CALL_S_STREAM_INFO, channel_members>>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> statistics_commands = rows;

}  // namespace zan
