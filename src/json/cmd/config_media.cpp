// Sound, pictures and the presentation: what is offered, sent and shown.

#include "json/cmd/config_sections.h"

namespace zan {

namespace {

constexpr Member port_range[] = {
    MEMBER("min_port", CALL_S_CFG_PORT_RANGE, min_port),
    MEMBER("max_port", CALL_S_CFG_PORT_RANGE, max_port),
};

constexpr Member play_file[] = {
    MEMBER("file_format", CALL_S_CFG_PLAY_FILE, file_format),
};

constexpr Member redundancy[] = {
    MEMBER("switch", CALL_S_CFG_REDUNDANCY, enable),
    MEMBER("red_pt", CALL_S_CFG_REDUNDANCY, pt),
    MEMBER("red_level", CALL_S_CFG_REDUNDANCY, level),
};

constexpr Member band_limit[] = {
    MEMBER("lowest_bandwidth", CALL_S_AUDIO_BAND_LIMIT, lowest),
    MEMBER("lowest_audio_codec", CALL_S_AUDIO_BAND_LIMIT, lowest_codec),
    MEMBER("lower_bandwidth", CALL_S_AUDIO_BAND_LIMIT, lower),
    MEMBER("lower_audio_codec", CALL_S_AUDIO_BAND_LIMIT, lower_codec),
};

constexpr Member network_adaptation[] = {
    SIGNED_MEMBER("iMaxCodecBitrate", CALL_S_CFG_NETATE, words[0]),
    SIGNED_MEMBER("iMinCodecBitrate", CALL_S_CFG_NETATE, words[1]),
    SIGNED_MEMBER("iMaxIPBitrate", CALL_S_CFG_NETATE, words[2]),
    SIGNED_MEMBER("iMaxFramerate", CALL_S_CFG_NETATE, words[3]),
    SIGNED_MEMBER("iMinFramerate", CALL_S_CFG_NETATE, words[4]),
    SIGNED_MEMBER("iRedDepth", CALL_S_CFG_NETATE, words[5]),
    SIGNED_MEMBER("iMaxRedDepth", CALL_S_CFG_NETATE, words[6]),
    SIGNED_MEMBER("iLongSolvePercent", CALL_S_CFG_NETATE, words[7]),
    SIGNED_MEMBER("iEnableThreshold", CALL_S_CFG_NETATE, words[8]),
};

constexpr Member jitter_buffer[] = {
    MEMBER("uiMinJitterBuf", CALL_S_CFG_JITTER_BUFFER, minimum),
    MEMBER("uiMaxJitterBuf", CALL_S_CFG_JITTER_BUFFER, maximum),
    MEMBER("uiPeakJitterInter", CALL_S_CFG_JITTER_BUFFER, interval),
};

constexpr Member sdp_origin[] = {
    MEMBER("user_name", CALL_S_CFG_SDP_ORIGIN, user_name),
    MEMBER("session_id", CALL_S_CFG_SDP_ORIGIN, session_id),
    MEMBER("session_version", CALL_S_CFG_SDP_ORIGIN, session_version),
};

constexpr Member record_file[] = {
    MEMBER("capture_index", CALL_S_CFG_RECORD_FILE, capture_index),
    MEMBER("file_size", CALL_S_CFG_RECORD_FILE, file_size),
    MEMBER("sample_freq", CALL_S_CFG_RECORD_FILE, sample_freq),
    MEMBER("rate", CALL_S_CFG_RECORD_FILE, rate),
    SHORT_MEMBER("codec_name", CALL_S_CFG_RECORD_FILE, codec_name, 31),
};

constexpr Member window[] = {
    MEMBER("render_type", CALL_S_CFG_WINDOW, render_type),
    MEMBER("display_type", CALL_S_CFG_WINDOW, display_type),
    MEMBER("mirror_type", CALL_S_CFG_WINDOW, mirror_type),
};

constexpr Member tip[] = {
    MEMBER("tip", CALL_S_CFG_TIP, tip),
    MEMBER("tip_enc", CALL_S_CFG_TIP, tip_enc),
    MEMBER("tip_stream_flag", CALL_S_CFG_TIP, tip_stream_flag),
};

constexpr Member bandwidth_policy[] = {
    FLAG_MEMBER("is_video_bw_include_audio", CALL_S_CFG_BANDWIDTH_POLICY, is_video_bw_include_audio),
    FLAG_MEMBER("is_video_bw_subduct_aux", CALL_S_CFG_BANDWIDTH_POLICY, is_video_bw_subduct_aux),
    FLAG_MEMBER("is_h264_hp_same_with_bp", CALL_S_CFG_BANDWIDTH_POLICY, is_h264_hp_same_with_bp),
    FLAG_MEMBER("is_video_bw_subduct_aux_recv", CALL_S_CFG_BANDWIDTH_POLICY, is_video_bw_subduct_aux_recv),
};

constexpr Member quality[] = {
    MEMBER("is_notify_qos", CALL_S_CFG_QOS_INFO, bIsNotifyQos),
    MEMBER("qos_time", CALL_S_CFG_QOS_INFO, ulQosTime),
    MEMBER("mos_val", CALL_S_CFG_QOS_INFO, fMosVal),
    MEMBER("lost_val", CALL_S_CFG_QOS_INFO, ulLostVal),
    MEMBER("jitter_val", CALL_S_CFG_QOS_INFO, ulJitterVal),
    MEMBER("delay_val", CALL_S_CFG_QOS_INFO, ulDelayVal),
};

constexpr Member video_level[] = {
    MEMBER("level", CALL_S_CFG_VIDEO_LEVEL, level),
    MEMBER("max_mbps", CALL_S_CFG_VIDEO_LEVEL, max_mbps),
    MEMBER("max_fs", CALL_S_CFG_VIDEO_LEVEL, max_fs),
    MEMBER("max_br", CALL_S_CFG_VIDEO_LEVEL, max_br),
};

constexpr Member frame_size[] = {
    MEMBER("framesize", CALL_S_CFG_FRAME_SIZE, framesize),
    MEMBER("min_framesize", CALL_S_CFG_FRAME_SIZE, min_framesize),
    MEMBER("decode_framesize", CALL_S_CFG_FRAME_SIZE, decode_framesize),
};

constexpr Member data_rate[] = {
    MEMBER("data_rate", CALL_S_CFG_DATA_RATE, data_rate),
    MEMBER("min_data_rate", CALL_S_CFG_DATA_RATE, min_data_rate),
    MEMBER("max_data_rate", CALL_S_CFG_DATA_RATE, max_data_rate),
    MEMBER("max_bw", CALL_S_CFG_DATA_RATE, max_bw),
};

constexpr Member hd_accelerate[] = {
    MEMBER("hd_encoder", CALL_S_CFG_HD_ACCELERATE, hd_encoder),
    MEMBER("hd_decoder", CALL_S_CFG_HD_ACCELERATE, hd_decoder),
};

constexpr Member frame_rate[] = {
    MEMBER("frame_rate", CALL_S_CFG_FRAME_RATE, frame_rate),
    MEMBER("min_frame_rate", CALL_S_CFG_FRAME_RATE, min_frame_rate),
};

constexpr Member adaptation[] = {
    MEMBER("ars", CALL_S_CFG_ARS, bArs),
    MEMBER("ars_ctrl_fec", CALL_S_CFG_ARS, bArsCtrlFec),
    MEMBER("max_fec_profac", CALL_S_CFG_ARS, ulMaxFecProFac),
    MEMBER("ars_ctrl_bitrate", CALL_S_CFG_ARS, bArsCtrlBitRate),
    MEMBER("ars_ctrl_framerate", CALL_S_CFG_ARS, bArsCtrlFrameRate),
    MEMBER("ars_ctrl_framesize", CALL_S_CFG_ARS, bArsCtrlFrameSize),
};

constexpr Member multislice_row[] = {
    MEMBER("protocol_type", CALL_S_CFG_MULTISLICE_ROW, protocol_type),
    MEMBER("product_id", CALL_S_CFG_MULTISLICE_ROW, product_id),
    MEMBER("version_id", CALL_S_CFG_MULTISLICE_ROW, version_id),
    MEMBER("multi_mode", CALL_S_CFG_MULTISLICE_ROW, multi_mode),
};

constexpr Member video_row[] = {
    MEMBER("bps", CALL_S_CFG_VIDEO_PARAM, bandwidth),           MEMBER("width", CALL_S_CFG_VIDEO_PARAM, width),
    MEMBER("height", CALL_S_CFG_VIDEO_PARAM, height),           MEMBER("fps", CALL_S_CFG_VIDEO_PARAM, frame_rate),
    MEMBER("max_bitrate", CALL_S_CFG_VIDEO_PARAM, max_bitrate),
};

constexpr Member video_quality[] = {
    MEMBER("codec_name", CALL_S_CFG_H264_QUALITY, codec_name),
    MEMBER("pt", CALL_S_CFG_H264_QUALITY, pt),
    MEMBER("profile_idc", CALL_S_CFG_H264_QUALITY, profile_idc),
    MEMBER("packet_mode", CALL_S_CFG_H264_QUALITY, packet_mode),
    MEMBER("level_asymmetry", CALL_S_CFG_H264_QUALITY, level_asymmetry),
    MEMBER("priority", CALL_S_CFG_H264_QUALITY, priority),
};

constexpr Member data_quality[] = {
    MEMBER("codec_name", CALL_S_CFG_H264_QUALITY, codec_name),
    MEMBER("pt", CALL_S_CFG_H264_QUALITY, pt),
    MEMBER("width", CALL_S_CFG_H264_QUALITY, profile_idc),
    MEMBER("packet_mode", CALL_S_CFG_H264_QUALITY, packet_mode),
    MEMBER("level_asymmetry", CALL_S_CFG_H264_QUALITY, level_asymmetry),
    MEMBER("priority", CALL_S_CFG_H264_QUALITY, priority),
};

constexpr Member ct_level[] = {
    MEMBER("ct", CALL_S_CFG_CT_LEVEL, ct),
    MEMBER("level", CALL_S_CFG_CT_LEVEL, level),
    MEMBER("max_mbps", CALL_S_CFG_CT_LEVEL, max_mbps),
    MEMBER("max_fs", CALL_S_CFG_CT_LEVEL, max_fs),
    MEMBER("max_br", CALL_S_CFG_CT_LEVEL, max_br),
};

constexpr Member sec_version[] = {
    MEMBER("sec10", CALL_S_CFG_SEC_VERSION, sec10),
    MEMBER("sec20", CALL_S_CFG_SEC_VERSION, sec20),
    MEMBER("sec21", CALL_S_CFG_SEC_VERSION, sec21),
    MEMBER("sec30", CALL_S_CFG_SEC_VERSION, sec30),
};

constexpr Member svc_capability[] = {
    MEMBER("pay_load", CALL_S_CFG_SVC_CAP, pay_load),
    MEMBER("level", CALL_S_CFG_SVC_CAP, level),
    MEMBER("send_count", CALL_S_CFG_SVC_CAP, send_count),
    MEMBER("recv_count", CALL_S_CFG_SVC_CAP, recv_count),
};

constexpr Member floor_control[] = {
    MEMBER("trans_type", CALL_S_CFG_BFCP_PARAM, trans_type),
    MEMBER("floor_ctrl", CALL_S_CFG_BFCP_PARAM, floor_ctrl),
    MEMBER("setup", CALL_S_CFG_BFCP_PARAM, setup),
};

constexpr Member floor_ports[] = {
    MEMBER("min_port", CALL_S_CFG_BFCP_PORT_RANGE, min_port),
    MEMBER("max_port", CALL_S_CFG_BFCP_PORT_RANGE, max_port),
    MEMBER("ulTlsPort", CALL_S_CFG_BFCP_PORT_RANGE, ulTlsPort),
};

constexpr Member floor_tls[] = {
    MEMBER("bfcp_tls_ctrl_mode", CALL_S_CFG_BFCP_TLS, bfcp_tls_ctrl_mode),
    MEMBER("tls_version", CALL_S_CFG_BFCP_TLS, tls_version),
    MEMBER("bfcp_tls_ctrl_mode", CALL_S_CFG_BFCP_TLS, verify_mode),
    MEMBER("root_cert_path", CALL_S_CFG_BFCP_TLS, root_cert_path),
    MEMBER("srv_cert_file", CALL_S_CFG_BFCP_TLS, srv_cert_file),
    MEMBER("srv_private_kfile", CALL_S_CFG_BFCP_TLS, srv_private_kfile),
    MEMBER("srv_private_kfile_pw", CALL_S_CFG_BFCP_TLS, srv_private_kfile_pw),
    MEMBER("clt_cert_file", CALL_S_CFG_BFCP_TLS, clt_cert_file),
    MEMBER("clt_private_kfile", CALL_S_CFG_BFCP_TLS, clt_private_kfile),
    MEMBER("clt_private_kfile_pw", CALL_S_CFG_BFCP_TLS, clt_private_kfile_pw),
};

Result quality_limits(const SectionRow& row, const Json::Value& section) {
    const Json::Value& limits = section[row.key];
    if (limits.isObject() && member_of(limits, "is_notify_qos").asUInt() > 1) return 1;
    return set_record<CALL_S_CFG_QOS_INFO, quality>(row, section);
}

Result multislice_table(const SectionRow& row, const Json::Value& section) {
    const Json::Value& count = section[row.key];
    const Json::Value& rows = section["multi_slice_table"];
    if (!count.isUInt() || !rows.isArray()) return 0;
    if (count.asUInt() > most_table_rows) return CALL_E_ERR_PARAM_ERROR;
    const auto table = table_rows<CALL_S_CFG_MULTISLICE_ROW, multislice_row>(rows, count.asUInt());
    const CALL_S_CFG_MULTISLICE_TABLE value{table.data(), count.asUInt()};
    return zan_call_set_cfg(row.id, &value);
}

Result video_table(const SectionRow& row, const Json::Value& section) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    const uint32_t count = member_of(object, "table_linenum").asUInt();
    if (count > most_table_rows) return CALL_E_ERR_PARAM_ERROR;
    const auto table = table_rows<CALL_S_CFG_VIDEO_PARAM, video_row>(object["video_param_set"], count);
    const CALL_S_CFG_VIDEO_PARAM_TABLE value{table.data(), count, member_of(object, "video_smoother").asUInt(),
                                             member_of(object, "lower_level").asUInt(),
                                             member_of(object, "h264_type").asUInt()};
    return zan_call_set_cfg(row.id, &value);
}

template <const auto& members>
Result h264_table(const SectionRow& row, const Json::Value& section) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    const uint32_t count = member_of(object, "param_setnumber").asUInt();
    if (count > most_table_rows) return CALL_E_ERR_PARAM_ERROR;
    const auto table = table_rows<CALL_S_CFG_H264_QUALITY, members>(object["quality_level_param_set"], count);
    const CALL_S_CFG_H264_QUALITY_TABLE value{count, table.data()};
    return zan_call_set_cfg(row.id, &value);
}

Result ct_level_table(const SectionRow& row, const Json::Value& section) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    const uint32_t count = member_of(object, "len").asUInt();
    if (count > most_table_rows) return CALL_E_ERR_PARAM_ERROR;
    const auto table = table_rows<CALL_S_CFG_CT_LEVEL, ct_level>(object["ct_level_set"], count);
    const CALL_S_CFG_CT_LEVEL_TABLE value{count, table.data()};
    return zan_call_set_cfg(row.id, &value);
}

// A number from a text never becomes the address of code; 0 takes the function away.
Result capture_function(const SectionRow& row, const Json::Value& section) {
    const Json::Value& address = section[row.key];
    if (!address.isUInt()) return 0;
    if (address.asUInt() != 0) return CALL_E_ERR_PARAM_ERROR;
    void* const none = nullptr;
    return zan_call_set_cfg(row.id, &none);
}

constexpr SectionRow media_rows[] = {
    {"srtp_mki", CALL_D_CFG_MEDIA_SRTPMKI, number},
    {"srtp_mode", CALL_D_CFG_MEDIA_SRTP_MODE, readable<number_below<3>>},
    {"merge_srtp_rtp", CALL_D_CFG_MEDIA_MERGE_SRTP_RTP, number},
    {"rtp_priority", CALL_D_CFG_MEDIA_RTP_PRIORITY, number},
    {"cryptosuite", CALL_D_CFG_MEDIA_CRYPTOSUITE, text},
    {"user_name", CALL_D_CFG_MEDIA_SDP_OLINE_INFO, spread_record<CALL_S_CFG_SDP_ORIGIN, sdp_origin>},
    {"sendonly_free", CALL_D_CFG_MEDIA_SENDONLYFREE, number},
    {"use_pack_mode", CALL_D_CFG_MEDIA_USEPACKMODE, number},
    {"del_porto_line", CALL_D_CFG_MEDIA_DEL_PORT0_LINE, number},
    {"codec_name", CALL_D_CFG_MEDIA_RECORDFILE_INFO, spread_record<CALL_S_CFG_RECORD_FILE, record_file>},
    {"loose_port_nego", CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO, number},
    {"render_type", CALL_D_CFG_MEDIA_WND_PARAM, spread_record<CALL_S_CFG_WINDOW, window>},
    {"video_preview_type", CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE, number},
    {"sporadic_antipkt", CALL_D_CFG_MEDIA_SPORADIC_ANTIPKT, number},
    {"force_idr_info", CALL_D_CFG_MEDIA_FORCE_IDR_INFO, number},
    {"sdp_ct", CALL_D_CFG_MEDIA_SDP_CT, number},
    {"iframe_method", CALL_D_CFG_MEDIA_IFRAME_METHOD, number},
    {"fluid_control", CALL_D_CFG_MEDIA_FLUID_CONTROL, number},
    {"sec_closetime", CALL_D_CFG_MEDIA_SEC_CLOSETIME, number},
    {"tip", CALL_D_CFG_MEDIA_TIP_PARAM, spread_record<CALL_S_CFG_TIP, tip>},
    {"rtp_bw_limit_mode", CALL_D_CFG_MEDIA_RTP_BW_LIMIT_MODE, number},
    {"video_mtu", CALL_D_CFG_MEDIA_VIDEO_MTU, number},
    {"table_line_num", CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE, multislice_table},
    {"multislice_mode", CALL_D_CFG_MEDIA_MULTISLICE_MODE, number},
    {"bandwidth_calc_policy", CALL_D_CFG_MEDIA_BW_CALC_POLICY, record<CALL_S_CFG_BANDWIDTH_POLICY, bandwidth_policy>},
    {"dscp_enable", CALL_D_CFG_DSCP_ENABLE, number},
    {"dscp_audio", CALL_D_CFG_DSCP_AUDIO, number},
    {"dscp_video", CALL_D_CFG_DSCP_VIDEO, number},
    {"dscp_sip", CALL_D_CFG_DSCP_SIP, number},
    {"dscp_data", CALL_D_CFG_DSCP_DATA, number},
    {"vqm_enable", CALL_D_CFG_CALL_VQM_ENABLE, number},
    {"vqm_interval", CALL_D_CFG_CALL_VQM_INTERVAL, number},
    {"mos_time", CALL_D_CFG_MEDIA_MOS_TIME, number},
    {"mos_threshold", CALL_D_CFG_MEDIA_MOS_THRESHOLD, number},
    {"mos_sendinfo_switch", CALL_D_CFG_MEDIA_MOS_SENDINFOSWITCH, number},
    {"qos_info", CALL_D_CFG_MEDIA_SETQOS_INFO, quality_limits},
    {"video_level", CALL_D_CFG_VIDEO_LEVEL, record<CALL_S_CFG_VIDEO_LEVEL, video_level>},
    {"video_default_image", CALL_D_CFG_VIDEO_DEFAULT_IMAGE, text},
    {"video_arq", CALL_D_CFG_VIDEO_ARQ, number},
    {"video_tatic", CALL_D_CFG_VIDEO_TACTIC, number},
    {"video_codec", CALL_D_CFG_VIDEO_CODEC, text},
    {"video_errorcorrecting", CALL_D_CFG_VIDEO_ERRORCORRECTING, number},
    {"video_framesize", CALL_D_CFG_VIDEO_FRAMESIZE, record<CALL_S_CFG_FRAME_SIZE, frame_size>},
    {"video_datarate", CALL_D_CFG_VIDEO_DATARATE, record<CALL_S_CFG_DATA_RATE, data_rate>},
    {"video_hdaccelerate", CALL_D_CFG_VIDEO_HDACCELERATE, record<CALL_S_CFG_HD_ACCELERATE, hd_accelerate>},
    {"video_framerate", CALL_D_CFG_VIDEO_FRAMERATE, record<CALL_S_CFG_FRAME_RATE, frame_rate>},
    {"keyframe_interval", CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL, number},
    {"video_ars", CALL_D_CFG_VIDEO_ARS, record<CALL_S_CFG_ARS, adaptation>},
    {"capture_rotation", CALL_D_CFG_VIDEO_CAPTURE_ROTATION, number},
    {"port_range", CALL_D_CFG_VIDEO_PORT_RANGE, record<CALL_S_CFG_PORT_RANGE, port_range>},
    {"net_lossrate", CALL_D_CFG_VIDEO_NETLOSSRATE, number},
    {"video_param_table", CALL_D_CFG_VIDEO_PARAM_TABLE, video_table},
    {"lowbandwidth_ability", CALL_D_CFG_VIDEO_LOWBANDWIDTH_ABILITY, number},
    {"h264_quality_level_table", CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL, h264_table<video_quality>},
    {"follow_flash_ability", CALL_D_CFG_VIDEO_FOLLOW_FLASH, number},
    {"frame_20_policy", CALL_D_CFG_VIDEO_20_FRAME_POLICY, number},
    {"clarity_fluency_enable", CALL_D_CFG_VIDEO_CLARITY_FLUENCY_ENABLE, number},
    {"ct_level_table", CALL_D_CFG_VIDEO_CT_LEVEL_TABLE, ct_level_table},
    {"cap_rotate_ctrl_mode", CALL_D_CFG_VIDEO_CAP_ROTATE_CTRL_MODE, number},
    {"sec_version", CALL_D_CFG_VIDEO_SEC_VERSION, record<CALL_S_CFG_SEC_VERSION, sec_version>},
    {"h264_pt", CALL_D_CFG_VIDEO_H264_PT, number},
    {"arq_latency", CALL_D_CFG_VIDEO_ARQ_LATENCY, flag},
    {"video_h264_force_single_pt", CALL_D_CFG_VIDEO_H264_FORCE_SINGLE_PT, flag},
    {"data_level", CALL_D_CFG_DATA_LEVEL, record<CALL_S_CFG_VIDEO_LEVEL, video_level>},
    {"data_arq", CALL_D_CFG_DATA_ARQ, number},
    {"data_tactic", CALL_D_CFG_DATA_TACTIC, number},
    {"data_codec", CALL_D_CFG_DATA_CODEC, text},
    {"data_errorcorrecting", CALL_D_CFG_DATA_ERRORCORRECTING, number},
    {"data_framesize", CALL_D_CFG_DATA_FRAMESIZE, record<CALL_S_CFG_FRAME_SIZE, frame_size>},
    {"data_datarate", CALL_D_CFG_DATA_DATARATE, record<CALL_S_CFG_DATA_RATE, data_rate>},
    {"data_hdaccelerate", CALL_D_CFG_DATA_HDACCELERATE, record<CALL_S_CFG_HD_ACCELERATE, hd_accelerate>},
    {"data_framerate", CALL_D_CFG_DATA_FRAMERATE, record<CALL_S_CFG_FRAME_RATE, frame_rate>},
    {"data_keyframe_interval", CALL_D_CFG_DATA_KEYFRAMEINTERVAL, number},
    {"data_ars", CALL_D_CFG_DATA_ARS, record<CALL_S_CFG_ARS, adaptation>},
    {"data_port_range", CALL_D_CFG_DATA_PORT_RANGE, record<CALL_S_CFG_PORT_RANGE, port_range>},
    {"video_svc_enable", CALL_D_CFG_VIDEO_SVC_ENABLE, number},
    {"video_svc_arq", CALL_D_CFG_VIDEO_SVC_ARQ, number},
    {"data_video_svc_cap", CALL_D_CFG_VIDEO_SVC_CAP, record<CALL_S_CFG_SVC_CAP, svc_capability>},
    {"data_capture_func", CALL_D_CFG_DATA_CAPTURE_FUNC, capture_function},
    {"data_net_lossrate", CALL_D_CFG_DATA_NETLOSSRATE, number},
    {"data_h264_quality_level_table", CALL_D_CFG_DATA_H264_QUALITY_LEVEL, h264_table<data_quality>},
    {"data_follow_flash", CALL_D_CFG_DATA_FOLLOW_FLASH, number},
    {"data_clarity_fluency_enable", CALL_D_CFG_DATA_CLARITY_FLUENCY_ENABLE, number},
    {"enable_data", CALL_D_CFG_MEDIA_ENABLE_DATA, number},
    {"data_sec_version", CALL_D_CFG_DATA_SEC_VERSION, record<CALL_S_CFG_SEC_VERSION, sec_version>},
    {"data_h264_pt", CALL_D_CFG_DATA_H264_PT, number},
    {"data_format_upgrade", CALL_D_CFG_DATA_FORMAT_UPGRADE, number},
    {"data_arq_latency", CALL_D_CFG_DATA_ARQ_LATENCY, flag},
    {"data_param_table", CALL_D_CFG_DATA_PARAM_TABLE, video_table},
    {"data_vyre_priority", CALL_D_CFG_DATA_VYRE_PRIORITY, number},
    {"bfcp_param", CALL_D_CFG_BFCP_PARAM, record<CALL_S_CFG_BFCP_PARAM, floor_control>},
    {"bfcp_port_range", CALL_D_CFG_BFCP_PORT_RANGE, record<CALL_S_CFG_BFCP_PORT_RANGE, floor_ports>},
    {"enable_bfcp", CALL_D_CFG_MEDIA_ENABLE_BFCP, number},
    {"bfcp_tls_param", CALL_D_CFG_BFCP_TLS_PARAMS, record<CALL_S_CFG_BFCP_TLS, floor_tls>},
    {"chan_upd_dyn", CALL_D_CFG_MEDIA_CHAN_UPDATE_DYNAMIC, zero_or_one},
};

constexpr SectionRow audio_rows[] = {
    {"audio_codec", CALL_D_CFG_AUDIO_CODEC, text},
    {"audio_anr", CALL_D_CFG_AUDIO_ANR, number},
    {"audio_aec", CALL_D_CFG_AUDIO_AEC, number},
    {"audio_agc", CALL_D_CFG_AUDIO_AGC, number},
    {"dtmf_mode", CALL_D_CFG_AUDIO_DTMF_MODE, number},
    {"dtmf_pt", CALL_D_CFG_AUDIO_DTMF_PT, number},
    {"ilbcmode", CALL_D_CFG_AUDIO_ILBCMODE, number},
    {"packet_time", CALL_D_CFG_AUDIO_PACKETTIME, number},
    {"net_ate_level", CALL_D_CFG_AUDIO_NETATELEVEL, number},
    {"vad_flag", CALL_D_CFG_AUDIO_VADFLAG, number},
    {"clock_rate", CALL_D_CFG_AUDIO_CLOCKRATE, number},
    {"channels", CALL_D_CFG_AUDIO_CHANNELS, number},
    {"audio_bits", CALL_D_CFG_AUDIO_BITS, number},
    {"audio_port_range", CALL_D_CFG_AUDIO_PORT_RANGE, record<CALL_S_CFG_PORT_RANGE, port_range>},
    {"audio_playfile_additioninfo", CALL_D_CFG_AUDIO_PLAYFILE_ADDITIONINFO, record<CALL_S_CFG_PLAY_FILE, play_file>},
    {"netloss_rate", CALL_D_CFG_AUDIO_NETLOSSRATE, number},
    {"audio_rfc2198", CALL_D_CFG_AUDIO_RFC2198, record<CALL_S_CFG_REDUNDANCY, redundancy>},
    {"audio_band_limit", CALL_D_CFG_AUDIO_BAND_LIMIT, record<CALL_S_AUDIO_BAND_LIMIT, band_limit>},
    {"syndelay_enable", CALL_D_CFG_AUDIO_SYNDELAY_ENABLE, number},
    {"syndelay_time", CALL_D_CFG_AUDIO_SYNDELAY_TIME, number},
    {"audio_ilbc_pt", CALL_D_CFG_AUDIO_ILBC_PT, number},
    {"audio_aacld_pt", CALL_D_CFG_AUDIO_AACLD_PT, number},
    {"audio_g7221_pt", CALL_D_CFG_AUDIO_G7221_PT, number},
    {"audio_g7222_pt", CALL_D_CFG_AUDIO_G7222_PT, number},
    {"audio_opus_sample", CALL_D_CFG_AUDIO_OPUS_SAMPLE, number},
    {"audio_opus_pt", CALL_D_CFG_AUDIO_OPUS_PT, number},
    {"audio_cbr", CALL_D_CFG_AUDIO_CBR, number},
    {"audio_disable2833", CALL_D_CFG_AUDIO_DISABLE2833_ON_USEH235, number},
    {"audio_close_wait", 0x0F011F00, number},
    {"max_localconf_call_num", CALL_D_CFG_MAX_LOCALCONF_CALL_NUM, number},
    {"audio_netate_param", CALL_D_CFG_AUDIO_NETATE, record<CALL_S_CFG_NETATE, network_adaptation>},
    {"audio_jitter_buf", CALL_D_CFG_AUDIO_JITTER_BUF, record<CALL_S_CFG_JITTER_BUFFER, jitter_buffer>},
};

}  // namespace

constinit const std::span<const SectionRow> media_settings = media_rows;
constinit const std::span<const SectionRow> audio_settings = audio_rows;

}  // namespace zan
