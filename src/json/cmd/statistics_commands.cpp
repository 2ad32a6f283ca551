// How well the call's streams run.

#include "json/cmd/command_rows.h"
#include "zan_call/calls.h"

namespace zan {

namespace {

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
    MEMBER("video_stream_info.encode_name", CALL_S_STREAM_INFO, stVideoStreamInfo.acEncodeName),
    MEMBER("video_stream_info.decode_name", CALL_S_STREAM_INFO, stVideoStreamInfo.acDecodeName),
    MEMBER("video_stream_info.encoder_size", CALL_S_STREAM_INFO, stVideoStreamInfo.acEncoderSize),
    MEMBER("video_stream_info.decoder_size", CALL_S_STREAM_INFO, stVideoStreamInfo.acDecoderSize),
    MEMBER("video_stream_info.is_srtp", CALL_S_STREAM_INFO, stVideoStreamInfo.bIsSRTP),
    MEMBER("video_stream_info.send_fram_rate", CALL_S_STREAM_INFO, stVideoStreamInfo.ulSendFrameRate),
    MEMBER("video_stream_info.recv_fram_rate", CALL_S_STREAM_INFO, stVideoStreamInfo.ulRecvFrameRate),
    MEMBER("video_stream_info.video_send_bit_rate", CALL_S_STREAM_INFO, stVideoStreamInfo.ulVideoSendBitRate),
    MEMBER("video_stream_info.video_recv_bit_rate", CALL_S_STREAM_INFO, stVideoStreamInfo.ulVideoRecvBitRate),
    MEMBER("video_stream_info.encoder_profile", CALL_S_STREAM_INFO, stVideoStreamInfo.acEncoderProfile),
    MEMBER("video_stream_info.decoder_profile", CALL_S_STREAM_INFO, stVideoStreamInfo.acDecoderProfile),
    MEMBER("video_stream_info.send_loss_fraction", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoSendLossFraction),
    MEMBER("video_stream_info.send_jitter", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoSendJitter),
    MEMBER("video_stream_info.send_delay", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoSendDelay),
    MEMBER("video_stream_info.recv_loss_fraction", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoRecvLossFraction),
    MEMBER("video_stream_info.recv_jitter", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoRecvJitter),
    MEMBER("video_stream_info.recv_delay", CALL_S_STREAM_INFO, stVideoStreamInfo.fVideoRecvDelay),
    MEMBER("video_stream_info.width", CALL_S_STREAM_INFO, stVideoStreamInfo.ulWidth),
    MEMBER("video_stream_info.height", CALL_S_STREAM_INFO, stVideoStreamInfo.ulHeight),
    MEMBER("data_stream_info.encode_name", CALL_S_STREAM_INFO, stDataStreamInfo.acEncodeName),
    MEMBER("data_stream_info.decode_name", CALL_S_STREAM_INFO, stDataStreamInfo.acDecodeName),
    MEMBER("data_stream_info.encoder_size", CALL_S_STREAM_INFO, stDataStreamInfo.acEncoderSize),
    MEMBER("data_stream_info.decoder_size", CALL_S_STREAM_INFO, stDataStreamInfo.acDecoderSize),
    MEMBER("data_stream_info.is_srtp", CALL_S_STREAM_INFO, stDataStreamInfo.bIsSRTP),
    MEMBER("data_stream_info.send_fram_rate", CALL_S_STREAM_INFO, stDataStreamInfo.ulSendFrameRate),
    MEMBER("data_stream_info.recv_fram_rate", CALL_S_STREAM_INFO, stDataStreamInfo.ulRecvFrameRate),
    MEMBER("data_stream_info.video_send_bit_rate", CALL_S_STREAM_INFO, stDataStreamInfo.ulVideoSendBitRate),
    MEMBER("data_stream_info.video_recv_bit_rate", CALL_S_STREAM_INFO, stDataStreamInfo.ulVideoRecvBitRate),
    MEMBER("data_stream_info.encoder_profile", CALL_S_STREAM_INFO, stDataStreamInfo.acEncoderProfile),
    MEMBER("data_stream_info.decoder_profile", CALL_S_STREAM_INFO, stDataStreamInfo.acDecoderProfile),
    MEMBER("data_stream_info.send_loss_fraction", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoSendLossFraction),
    MEMBER("data_stream_info.send_jitter", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoSendJitter),
    MEMBER("data_stream_info.send_delay", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoSendDelay),
    MEMBER("data_stream_info.recv_loss_fraction", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoRecvLossFraction),
    MEMBER("data_stream_info.recv_jitter", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoRecvJitter),
    MEMBER("data_stream_info.recv_delay", CALL_S_STREAM_INFO, stDataStreamInfo.fVideoRecvDelay),
    MEMBER("data_stream_info.width", CALL_S_STREAM_INFO, stDataStreamInfo.ulWidth),
    MEMBER("data_stream_info.height", CALL_S_STREAM_INFO, stDataStreamInfo.ulHeight),
    MEMBER("is_in", CALL_S_STREAM_INFO, bIsIn),
    MEMBER("is_end_call", CALL_S_STREAM_INFO, bIsEndCall),
    MEMBER("local_ip", CALL_S_STREAM_INFO, acLocalIP),
    MEMBER("remote_num", CALL_S_STREAM_INFO, acRemoteNum),
    MEMBER("local_num", CALL_S_STREAM_INFO, acLocalNum),
};

void statistics(const Command& command) {
    CALL_S_STREAM_INFO info{};
    const uint32_t result = zan_call_get_callstatics(&info);
    Json::Value param;
    write_members(param, stream_members, &info);
    command.reply_data(result, std::move(param));
}

constexpr JsonCmdEntry rows[] = {
    {17, "zan_call_get_callstatics", statistics},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> statistics_commands = rows;

}  // namespace zan
