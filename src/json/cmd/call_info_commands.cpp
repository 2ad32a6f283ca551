// What is known of a call, for a client that asks: six kinds of information, each with a form of its own.

#include <arpa/inet.h>

#include "json/cmd/command_rows.h"
#include "zan_call/calls.h"

namespace zan {

namespace {

constexpr Member call_members[] = {
    MEMBER("call_info.CallStateInfo.SipAccountID", CALL_S_CALL_INFO, stCallStateInfo.ulSipAccountID),
    MEMBER("call_info.CallStateInfo.CallID", CALL_S_CALL_INFO, stCallStateInfo.ulCallID),
    SIGNED_MEMBER("call_info.CallStateInfo.CallType", CALL_S_CALL_INFO, stCallStateInfo.enCallType),
    SIGNED_MEMBER("call_info.CallStateInfo.CallState", CALL_S_CALL_INFO, stCallStateInfo.enCallState),
    SIGNED_MEMBER("call_info.CallStateInfo.AuxTokenState", CALL_S_CALL_INFO, stCallStateInfo.enAuxTokenState),
    MEMBER("call_info.CallStateInfo.ucM", CALL_S_CALL_INFO, stCallStateInfo.ucM),
    MEMBER("call_info.CallStateInfo.ucT", CALL_S_CALL_INFO, stCallStateInfo.ucT),
    MEMBER("call_info.CallStateInfo.TelNum", CALL_S_CALL_INFO, stCallStateInfo.acTelNum),
    MEMBER("call_info.CallStateInfo.DisplayName", CALL_S_CALL_INFO, stCallStateInfo.acDisplayName),
    MEMBER("call_info.CallStateInfo.Domain", CALL_S_CALL_INFO, stCallStateInfo.bIsDomain),
    MEMBER("call_info.CallStateInfo.DomainIp", CALL_S_CALL_INFO, stCallStateInfo.acDomainIp),
    MEMBER("call_info.CallStateInfo.ReasonCode", CALL_S_CALL_INFO, stCallStateInfo.ulReasonCode),
    MEMBER("call_info.CallStateInfo.NonStdReason", CALL_S_CALL_INFO, stCallStateInfo.ulNonStdReason),
    MEMBER("call_info.CallStateInfo.IsIn", CALL_S_CALL_INFO, stCallStateInfo.bIsIn),
    MEMBER("call_info.CallStateInfo.IsPassiveEnd", CALL_S_CALL_INFO, stCallStateInfo.bIsPassiveEnd),
    SIGNED_MEMBER("call_info.CallStateInfo.AlertType", CALL_S_CALL_INFO, stCallStateInfo.enAlertType),
    MEMBER("call_info.CallStateInfo.IsAccept", CALL_S_CALL_INFO, stCallStateInfo.bIsAccept),
    MEMBER("call_info.CallStateInfo.IsTimeout", CALL_S_CALL_INFO, stCallStateInfo.bIsTimeout),
    MEMBER("call_info.CallStateInfo.IsInLocalConf", CALL_S_CALL_INFO, stCallStateInfo.bIsInLocalConf),
    MEMBER("call_info.CallStateInfo.IsInBridgeConf", CALL_S_CALL_INFO, stCallStateInfo.bIsInBridgeConf),
    MEMBER("call_info.CallStateInfo.AutoAnswerTime", CALL_S_CALL_INFO, stCallStateInfo.ulAutoAnswerTime),
    MEMBER("call_info.CallStateInfo.CompletedElsewhere", CALL_S_CALL_INFO, stCallStateInfo.bCompletedElsewhere),
    MEMBER("call_info.CallStateInfo.IsAutoAnswer", CALL_S_CALL_INFO, stCallStateInfo.bIsAutoAnswer),
    MEMBER("call_info.CallStateInfo.Cause", CALL_S_CALL_INFO, stCallStateInfo.ulCause),
    MEMBER("call_info.CallStateInfo.PresetMsg", CALL_S_CALL_INFO, stCallStateInfo.acPresetMsg),
    MEMBER("call_info.CallStateInfo.IsPaging", CALL_S_CALL_INFO, stCallStateInfo.bIsPaging),
    MEMBER("call_info.CallStateInfo.HaveSDP", CALL_S_CALL_INFO, stCallStateInfo.bHaveSDP),
    MEMBER("call_info.CallStateInfo.IsPAIHeader", CALL_S_CALL_INFO, stCallStateInfo.bIsPAIHeader),
    MEMBER("call_info.CallStateInfo.OtherAlertInfo", CALL_S_CALL_INFO, stCallStateInfo.acOtherAlertInfo),
    SIGNED_MEMBER("call_info.UriType", CALL_S_CALL_INFO, enUriType),
    MEMBER("call_info.IsFwdCallForbidden", CALL_S_CALL_INFO, bIsFwdCallForbidden),
    MEMBER("call_info.IsFwdCall", CALL_S_CALL_INFO, bIsFwdCall),
    MEMBER("call_info.FwdFromNum", CALL_S_CALL_INFO, acFwdFromNum),
    MEMBER("call_info.FwdFromName", CALL_S_CALL_INFO, acFwdFromName),
    MEMBER("call_info.TelNumTel", CALL_S_CALL_INFO, acTelNumTel),
    MEMBER("call_info.DisplayNameTel", CALL_S_CALL_INFO, acDisplayNameTel),
    MEMBER("call_info.IsShareLine", CALL_S_CALL_INFO, bIsShareLine),
    MEMBER("call_info.SCALineID", CALL_S_CALL_INFO, ulSCALineID),
    MEMBER("call_info.BossLineID", CALL_S_CALL_INFO, ulBossLineID),
    MEMBER("call_info.IsReplace", CALL_S_CALL_INFO, bIsReplaceCall),
    MEMBER("call_info.ReplaceID", CALL_S_CALL_INFO, ulReplaceCallID),
    MEMBER("call_info.BossNum", CALL_S_CALL_INFO, acBossNum),
    MEMBER("call_info.RmtCtrl", CALL_S_CALL_INFO, bRmtCtrl),
    MEMBER("call_info.SwitchId", CALL_S_CALL_INFO, ulSwitchId),
    MEMBER("call_info.IsFocus", CALL_S_CALL_INFO, bIsFocus),
    MEMBER("call_info.ServerConfType", CALL_S_CALL_INFO, acServerConfType),
    MEMBER("call_info.ServerConfID", CALL_S_CALL_INFO, acServerConfID),
    MEMBER("call_info.OrientType", CALL_S_CALL_INFO, ulOrientType),
    MEMBER("call_info.LocalAddr", CALL_S_CALL_INFO, acLocalAddr),
    MEMBER("call_info.RemoteAddr", CALL_S_CALL_INFO, acRemoteAddr),
    MEMBER("call_info.UserAgent", CALL_S_CALL_INFO, acUserAgent),
    SIGNED_MEMBER("call_info.AudioSendMode", CALL_S_CALL_INFO, enAudioSendMode),
    SIGNED_MEMBER("call_info.VideoSendMode", CALL_S_CALL_INFO, enVideoSendMode),
    SIGNED_MEMBER("call_info.DataSendMode", CALL_S_CALL_INFO, enDataSendMode),
    MEMBER("call_info.IsLowBWSwitchToAudio", CALL_S_CALL_INFO, bIsLowBWSwitchToAudio),
    MEMBER("call_info.RemProductID", CALL_S_CALL_INFO, acRemProductID),
    MEMBER("call_info.RemVersionID", CALL_S_CALL_INFO, acRemVersionID),
    MEMBER("call_info.RemSiteName", CALL_S_CALL_INFO, acRemSiteName),
    MEMBER("call_info.BandWidth", CALL_S_CALL_INFO, ulBandWidth),
    SIGNED_MEMBER("call_info.Protocol", CALL_S_CALL_INFO, enProtocol),
    MEMBER("call_info.IsProtocolEncrypt", CALL_S_CALL_INFO, bIsProtocolEncrypt),
    MEMBER("call_info.IsIPCall", CALL_S_CALL_INFO, bIsIPCall),
    SIGNED_MEMBER("call_info.TransportType", CALL_S_CALL_INFO, enTransportType),
    MEMBER("call_info.ConfMediaType", CALL_S_CALL_INFO, ulConfMediaType),
    SIGNED_MEMBER("call_info.ConfTopology", CALL_S_CALL_INFO, enConfTopology),
    MEMBER("call_info.IsEmergencyCall", CALL_S_CALL_INFO, bIsEmergencyCall),
};

constexpr Member session_members[] = {
    MEMBER("totalRate.rx_rate", CALL_S_SESSION_CAP_INFO, rx_rate),
    MEMBER("totalRate.tx_rate", CALL_S_SESSION_CAP_INFO, tx_rate),
    MEMBER("commonCodec.audio_decodec", CALL_S_SESSION_CAP_INFO, audio_decodec),
    MEMBER("commonCodec.audio_encodec", CALL_S_SESSION_CAP_INFO, audio_encodec),
    MEMBER("commonCodec.aux_decodec", CALL_S_SESSION_CAP_INFO, aux_decodec),
    MEMBER("commonCodec.aux_encodec", CALL_S_SESSION_CAP_INFO, aux_encodec),
    MEMBER("commonCodec.video_decodec", CALL_S_SESSION_CAP_INFO, video_decodec),
    MEMBER("commonCodec.video_encodec", CALL_S_SESSION_CAP_INFO, video_encodec),
};

#define AUDIO_CHANNEL(object, channel)                                                  \
    MEMBER(object ".bit_rate", CALL_S_MEDIA_CHAN_INFO, channel.bit_rate),               \
        SIGNED_MEMBER(object ".protocol", CALL_S_MEDIA_CHAN_INFO, channel.protocol),    \
        MEMBER(object ".profile_level", CALL_S_MEDIA_CHAN_INFO, channel.profile_level), \
        MEMBER(object ".is_encrypt", CALL_S_MEDIA_CHAN_INFO, channel.is_encrypt),       \
        MEMBER(object ".sample_rate", CALL_S_MEDIA_CHAN_INFO, channel.sample_rate),     \
        MEMBER(object ".channel_num", CALL_S_MEDIA_CHAN_INFO, channel.channel_num)
#define VIDEO_CHANNEL(object, channel)                                                \
    MEMBER(object ".bit_rate", CALL_S_MEDIA_CHAN_INFO, channel.bit_rate),             \
        MEMBER(object ".frame_rate", CALL_S_MEDIA_CHAN_INFO, channel.frame_rate),     \
        MEMBER(object ".width", CALL_S_MEDIA_CHAN_INFO, channel.width),               \
        MEMBER(object ".height", CALL_S_MEDIA_CHAN_INFO, channel.height),             \
        SIGNED_MEMBER(object ".protocol", CALL_S_MEDIA_CHAN_INFO, channel.protocol),  \
        MEMBER(object ".h264_profile", CALL_S_MEDIA_CHAN_INFO, channel.profile),      \
        MEMBER(object ".h264_level", CALL_S_MEDIA_CHAN_INFO, channel.level),          \
        MEMBER(object ".is_h263_plus", CALL_S_MEDIA_CHAN_INFO, channel.packet_mode),  \
        MEMBER(object ".is_enc_feild", CALL_S_MEDIA_CHAN_INFO, channel.is_enc_feild), \
        MEMBER(object ".is_encrypt", CALL_S_MEDIA_CHAN_INFO, channel.is_encrypt),     \
        MEMBER(object ".multi_slice_mode", CALL_S_MEDIA_CHAN_INFO, channel.multi_slice_mode)
#define FURTHER_ABILITIES(object, channel)                                 \
    MEMBER(object ".sec10", CALL_S_MEDIA_CHAN_INFO, channel.words[0]),     \
        MEMBER(object ".sec20", CALL_S_MEDIA_CHAN_INFO, channel.words[1]), \
        MEMBER(object ".sec30", CALL_S_MEDIA_CHAN_INFO, channel.words[2]), \
        MEMBER(object ".fec", CALL_S_MEDIA_CHAN_INFO, channel.fec),        \
        MEMBER(object ".fec2", CALL_S_MEDIA_CHAN_INFO, channel.word),      \
        MEMBER(object ".arq", CALL_S_MEDIA_CHAN_INFO, channel.arq)

constexpr Member channel_members[] = {
    AUDIO_CHANNEL("tx_audio", audio_send),
    AUDIO_CHANNEL("rx_audio", audio_recv),
    VIDEO_CHANNEL("tx_main_video", video_send),
    VIDEO_CHANNEL("rx_main_video", video_recv),
    VIDEO_CHANNEL("tx_aux_video", aux_send),
    VIDEO_CHANNEL("rx_aux_video", aux_recv),
    FURTHER_ABILITIES("nonstd_main_video", video_nonstandard),
    FURTHER_ABILITIES("nonstd_aux_video", aux_nonstandard),
    FURTHER_ABILITIES("nonstd_audio", audio_nonstandard),
    MEMBER("chan_framerate.video_send_chan_framerate", CALL_S_MEDIA_CHAN_INFO, video_send_frame_rate),
    MEMBER("chan_framerate.video_recv_chan_framerate", CALL_S_MEDIA_CHAN_INFO, video_recv_frame_rate),
    MEMBER("chan_framerate.aux_send_chan_framerate", CALL_S_MEDIA_CHAN_INFO, aux_send_frame_rate),
    MEMBER("chan_framerate.aux_recv_chan_framerate", CALL_S_MEDIA_CHAN_INFO, aux_recv_frame_rate),
};

constexpr Member size_members[] = {
    MEMBER("tx_main_video.frame_size", CALL_S_ACTUAL_CHAN_INFO, video_send.frame_size),
    MEMBER("tx_main_video.width", CALL_S_ACTUAL_CHAN_INFO, video_send.width),
    MEMBER("tx_main_video.height", CALL_S_ACTUAL_CHAN_INFO, video_send.height),
    MEMBER("rx_main_video.frame_size", CALL_S_ACTUAL_CHAN_INFO, video_recv.frame_size),
    MEMBER("rx_main_video.width", CALL_S_ACTUAL_CHAN_INFO, video_recv.width),
    MEMBER("rx_main_video.height", CALL_S_ACTUAL_CHAN_INFO, video_recv.height),
    MEMBER("tx_aux_video.frame_size", CALL_S_ACTUAL_CHAN_INFO, aux_send.frame_size),
    MEMBER("tx_aux_video.width", CALL_S_ACTUAL_CHAN_INFO, aux_send.width),
    MEMBER("tx_aux_video.height", CALL_S_ACTUAL_CHAN_INFO, aux_send.height),
    MEMBER("rx_aux_video.frame_size", CALL_S_ACTUAL_CHAN_INFO, aux_recv.frame_size),
    MEMBER("rx_aux_video.width", CALL_S_ACTUAL_CHAN_INFO, aux_recv.width),
    MEMBER("rx_aux_video.height", CALL_S_ACTUAL_CHAN_INFO, aux_recv.height),
};

#define VOICE_QUALITY(object, channel)                                               \
    MEMBER(object ".mos_valid_flag", CALL_S_MEDIA_QOS_INFO, channel.mos_valid_flag), \
        MEMBER(object ".average_mosQ", CALL_S_MEDIA_QOS_INFO, channel.average),      \
        MEMBER(object ".max_mosQ", CALL_S_MEDIA_QOS_INFO, channel.maximum),          \
        MEMBER(object ".min_mosQ", CALL_S_MEDIA_QOS_INFO, channel.minimum),          \
        MEMBER(object ".cur_mosQ", CALL_S_MEDIA_QOS_INFO, channel.current)
#define AUDIO_FIGURES(object, channel)                                               \
    MEMBER(object ".bit_rate", CALL_S_MEDIA_QOS_INFO, channel.bit_rate),             \
        MEMBER(object ".lost_per", CALL_S_MEDIA_QOS_INFO, channel.lost_per),         \
        MEMBER(object ".lost_packets", CALL_S_MEDIA_QOS_INFO, channel.lost_packets), \
        MEMBER(object ".jitter", CALL_S_MEDIA_QOS_INFO, channel.jitter),             \
        MEMBER(object ".delay", CALL_S_MEDIA_QOS_INFO, channel.delay)

constexpr Member quality_members[] = {
    MEMBER("rt_total_rate.rt_rx_rate", CALL_S_MEDIA_QOS_INFO, recv_rate),
    MEMBER("rt_total_rate.rt_tx_rate", CALL_S_MEDIA_QOS_INFO, send_rate),
    VOICE_QUALITY("tx_audio_mos", send_mos),
    VOICE_QUALITY("rx_audio_mos", recv_mos),
    AUDIO_FIGURES("rt_tx_audio", audio_send),
    AUDIO_FIGURES("rt_rx_audio", audio_recv),
    AUDIO_FIGURES("rt_tx_main_video", video_send),
    MEMBER("rt_tx_main_video.frame_rate", CALL_S_MEDIA_QOS_INFO, video_send.frame_rate),
    AUDIO_FIGURES("rt_rx_main_video", video_recv),
    MEMBER("rt_rx_main_video.frame_rate", CALL_S_MEDIA_QOS_INFO, video_recv.frame_rate),
    AUDIO_FIGURES("rt_tx_aux_video", aux_send),
    MEMBER("rt_tx_aux_video.frame_rate", CALL_S_MEDIA_QOS_INFO, aux_send.frame_rate),
    AUDIO_FIGURES("rt_rx_aux_video", aux_recv),
    MEMBER("rt_rx_aux_video.frame_rate", CALL_S_MEDIA_QOS_INFO, aux_recv.frame_rate),
};

constexpr Member state_members[] = {
    SIGNED_MEMBER("call_class.call_class", CALL_S_CURRENT_STATE_INFO, call_class),
    SIGNED_MEMBER("call_type.call_type", CALL_S_CURRENT_STATE_INFO, call_type),
    SIGNED_MEMBER("call_state.call_state", CALL_S_CURRENT_STATE_INFO, call_state),
    MEMBER("aux_token_status.aux_token_status", CALL_S_CURRENT_STATE_INFO, aux_token_status),
};

void add_address(Json::Value& param, const CALL_S_CALL_STATE_INFO& state) {
    char text[INET6_ADDRSTRLEN] = "";
    if (state.bIsIPv6 < 2) inet_ntop(state.bIsIPv6 ? AF_INET6 : AF_INET, state.aucIpAddr, text, sizeof text);
    param["call_info"]["CallStateInfo"]["IpAddr"] = text;
}

template <typename Record, const auto& members>
void answer(const Command& command, uint32_t call_id, uint32_t kind) {
    Record record{};
    const uint32_t result = zan_call_get_call_info(call_id, kind, &record);
    Json::Value param;
    write_members(param, members, &record);
    if constexpr (std::is_same_v<Record, CALL_S_CALL_INFO>) add_address(param, record.stCallStateInfo);
    command.reply_data(result, std::move(param));
}

// Other kinds get no answer.
void get_call_info(const Command& command) {
    constexpr decltype(&answer<CALL_S_CALL_INFO, call_members>) answers[] = {
        answer<CALL_S_CALL_INFO, call_members>,          answer<CALL_S_SESSION_CAP_INFO, session_members>,
        answer<CALL_S_MEDIA_CHAN_INFO, channel_members>, answer<CALL_S_ACTUAL_CHAN_INFO, size_members>,
        answer<CALL_S_MEDIA_QOS_INFO, quality_members>,  answer<CALL_S_CURRENT_STATE_INFO, state_members>,
    };
    const uint32_t call_id = U<"callid">::read(command.param()), kind = U<"infoid">::read(command.param());
    if (kind < std::size(answers)) answers[kind](command, call_id, kind);
}

constexpr Parameter answered[] = {
    {"infoid 0", As::uint32, call_members},    {"infoid 1", As::uint32, session_members},
    {"infoid 2", As::uint32, channel_members}, {"infoid 3", As::uint32, size_members},
    {"infoid 4", As::uint32, quality_members}, {"infoid 5", As::uint32, state_members},
};

constexpr JsonCmdEntry rows[] = {
    {304, "zan_call_get_call_info", {get_call_info, names<U<"callid">, U<"infoid">>, answered}},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> call_info_commands = rows;

}  // namespace zan
