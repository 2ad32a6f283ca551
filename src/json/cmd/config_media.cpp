// What is offered of sound and pictures, how pictures and the presentation are sent, and how they are shown.

#include "json/cmd/config_sections.h"

namespace zan {

namespace {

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

// An object with the rows of a table, and how many there are.
template <typename Row, const auto& members, typename Make>
Result set_table(const SectionRow& row, const Json::Value& section, const char* count_key, const char* rows_key,
                 Make make) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    const uint32_t count = member_of(object, count_key).asUInt();
    if (count > most_table_rows) return CALL_E_ERR_PARAM_ERROR;
    const std::vector<Row> rows = table_rows<Row, members>(object[rows_key], count);
    const auto value = make(object, count, rows.data());
    return zan_call_set_cfg(row.id, &value);
}

Result video_table(const SectionRow& row, const Json::Value& section) {
    return set_table<CALL_S_CFG_VIDEO_PARAM, video_row>(
        row, section, "table_linenum", "video_param_set", [](const Json::Value& object, uint32_t count, auto* rows) {
            return CALL_S_CFG_VIDEO_PARAM_TABLE{rows, count, member_of(object, "video_smoother").asUInt(),
                                                member_of(object, "lower_level").asUInt(),
                                                member_of(object, "h264_type").asUInt()};
        });
}

template <const auto& members>
Result h264_table(const SectionRow& row, const Json::Value& section) {
    return set_table<CALL_S_CFG_H264_QUALITY, members>(
        row, section, "param_setnumber", "quality_level_param_set",
        [](const Json::Value&, uint32_t count, auto* rows) { return CALL_S_CFG_H264_QUALITY_TABLE{count, rows}; });
}

Result ct_level_table(const SectionRow& row, const Json::Value& section) {
    return set_table<CALL_S_CFG_CT_LEVEL, ct_level>(
        row, section, "len", "ct_level_set",
        [](const Json::Value&, uint32_t count, auto* rows) { return CALL_S_CFG_CT_LEVEL_TABLE{count, rows}; });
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

}  // namespace

constinit const std::span<const SectionRow> media_settings = media_rows;

}  // namespace zan
