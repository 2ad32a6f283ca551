// What is heard and seen in a call, and how well.
#pragma once

#include "events/event_of_call.h"

namespace zan::events {

// Picture and presentation

inline constexpr Event<CallId, AccountId> rtp_created{CALL_E_EVT_CALL_RTP_CREATED};
inline constexpr EventOfCall<Value> video_added{CALL_E_EVT_CALL_ADD_VIDEO};  // its orientation
inline constexpr EventOfCall<> video_removed{CALL_E_EVT_CALL_DEL_VIDEO};
inline constexpr Event<CallId, Result, CALL_S_MODIFY_VIDEO_RESULT> video_modify_result{
    CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT};
inline constexpr EventOfCall<CALL_S_DECODE_SUCCESS> decode_success{CALL_E_EVT_DECODE_SUCCESS};
inline constexpr EventOfCall<CALL_S_FRAME_SIZE> video_frame_size_changed{CALL_E_EVT_VIDEO_FRAMESIZE_CHANGE};
inline constexpr EventOfCall<CALL_S_FRAME_SIZE> data_frame_size_changed{CALL_E_EVT_DATA_FRAMESIZE_CHANGE};
inline constexpr EventOfCall<Flag> data_ready{CALL_E_EVT_DATA_READY};
inline constexpr EventOfCall<> data_sending{CALL_E_EVT_DATA_SENDING};
inline constexpr EventOfCall<> data_receiving{CALL_E_EVT_DATA_RECVING};
inline constexpr EventOfCall<Flag> data_stopped{CALL_E_EVT_DATA_STOPPED};  // whether it was sent
inline constexpr Event<CallId, CALL_S_LOGIC_CHANNEL_INFO> logic_channel{CALL_E_EVT_CHAN};

// A stream is led back to whoever sends it

inline constexpr Event<CALL_S_LOOPBACK_INFO> loop_wanted{CALL_E_EVT_LOOPBACK_REQUEST};
inline constexpr Event<CALL_S_LOOPBACK_INFO> loop_refused{CALL_E_EVT_LOOPBACK_REJECT};
inline constexpr Event<CALL_S_LOOPBACK_INFO> loop_started{CALL_E_EVT_LOOPBACK_ON};
inline constexpr Event<CALL_S_LOOPBACK_INFO> loop_ended{CALL_E_EVT_LOOPBACK_OFF};

// Sound

inline constexpr Event<CallId, Flag> mic_mute_state{CALL_E_EVT_MIC_MUTE_STATE_IND};
inline constexpr EventOfCall<Flag> srtp_state{CALL_E_EVT_CALL_SRTP_STATE};
inline constexpr EventOfCall<CALL_S_SESSION_CODEC> session_codec{CALL_E_EVT_SESSION_CODEC};
inline constexpr EventOfCall<Value> no_stream_duration{CALL_E_EVT_NO_STREAM_DURATION};  // seconds
inline constexpr Event<Value, CALL_S_VOLUME_SCALE> volume_scale_changed{CALL_E_EVT_VOLUMESCALE_CHANGE_NTF};

// Quality

inline constexpr EventOfCall<CALL_S_NET_QUALITY> net_quality_changed{CALL_E_EVT_NET_QUALITY_CHANGE};
inline constexpr EventOfCall<CALL_S_NET_INFO> audio_net_info{CALL_E_EVT_STATISTIC_NETINFO};
inline constexpr EventOfCall<CALL_S_NET_INFO> video_net_info{CALL_E_EVT_VIDEO_STATISTIC_NETINFO};
inline constexpr EventOfCall<Value> mean_opinion_score{CALL_E_EVT_STATISTIC_MOS};
inline constexpr EventOfCall<CALL_S_STATISTIC_QOS> quality_report{CALL_E_EVT_STATISTIC_QOS};
inline constexpr EventOfCall<CALL_S_LOCAL_QOS_INFO> local_quality_report{CALL_E_EVT_STATISTIC_LOCAL_QOS};
inline constexpr Event<CallId, CALL_S_QOS_BASE_INFO> quality_base_info{CALL_E_EVT_QOS_BASE_INFO};
inline constexpr Event<CallId, Value, Value, CALL_S_VIDEO_QUALITY> video_quality{CALL_E_EVT_VIDEO_QUALITY};

}  // namespace zan::events
