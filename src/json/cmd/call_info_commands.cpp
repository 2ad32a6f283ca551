// What is known of a call, for a client that asks: six kinds of information, each with a form of its own.

#include "json/cmd/command_rows.h"
#include "zan_call/calls.h"

namespace zan {

namespace {

constexpr Member call_members[] = {
#define ZAN_CALL_STATE(kind, type, name, field) \
    kind("call_info.CallStateInfo." #name, CALL_S_CALL_INFO, stCallStateInfo.field),
#define ZAN_CALL(kind, type, name, field) kind("call_info." #name, CALL_S_CALL_INFO, field),
#include "json/base/call_fields.def"
#undef ZAN_CALL_STATE
#undef ZAN_CALL
    MEMBER("call_info.CallStateInfo.ucM", CALL_S_CALL_INFO, stCallStateInfo.ucM),
    MEMBER("call_info.CallStateInfo.ucT", CALL_S_CALL_INFO, stCallStateInfo.ucT),
    ADDRESS_MEMBER("call_info.CallStateInfo.IpAddr", CALL_S_CALL_INFO, stCallStateInfo.bIsIPv6),
    MEMBER("call_info.BandWidth", CALL_S_CALL_INFO, ulBandWidth),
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

template <typename Record, const auto& members>
void answer(const Command& command, uint32_t call_id, uint32_t kind) {
    Record record{};
    const uint32_t result = zan_call_get_call_info(call_id, kind, &record);
    Json::Value param;
    write_members(param, members, &record);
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
