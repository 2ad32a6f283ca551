// Every setting is set once, read back, and tells those whom it concerns.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <set>

#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

using Bytes = std::vector<std::byte>;

// What a new value is applied to at once. All others are read when they are needed.
const std::map<uint32_t, const char*> effects = {
    {CALL_D_CFG_ENV_USEAGENT, "sip::set_user_agent \"text\""},
    {CALL_D_CFG_SERVER_H323_PRIMARY, "signalling::set_gatekeeper \"\" 0"},
    {CALL_D_CFG_NET_NETADDRESS, "on_network_changed ..."},
    {CALL_D_CFG_SERVRIGHT_FIRST, "on_right_changed 0 0; is_logged_in"},
    {CALL_D_CFG_SERVPARAM, "is_logged_in"},
    {CALL_D_CFG_DSCP_ENABLE,
     "sip::set_dscp 0; engine::set_audio_dscp 0; engine::set_video_dscp 0 0; engine::set_video_dscp 0 1; "
     "sip::set_floor_dscp 0"},
    {CALL_D_CFG_DSCP_AUDIO, "engine::set_audio_dscp 0"},
    {CALL_D_CFG_DSCP_VIDEO, "engine::set_video_dscp 0 0"},
    {CALL_D_CFG_DSCP_SIP, "sip::set_dscp 0"},
    {CALL_D_CFG_DSCP_DATA, "engine::set_video_dscp 0 1"},
    {CALL_D_CFG_DSCP_BFCP, "sip::set_floor_dscp 0"},
    {CALL_D_CFG_SIP_PORT, "listen_on_local_address 0 0"},
    {CALL_D_CFG_SIP_SUBSCRIBE_TIMEOUT, "hand_over_to_sip 0 0; refresh_subscriptions_later 0"},
    {CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, "sip::set_session_timer ..."},
    {CALL_D_CFG_SIP_SESSIONTIME, "sip::set_session_timer ..."},
    {CALL_D_CFG_SIP_TLS_ROOTCERTPATH, "sip::set_tls_root_certificate \"text\""},
    {CALL_D_CFG_SIP_TRANS_MODE, "sip::clear_dns_cache; get_sip_server_choice 0 ...; sip::set_server_choice 0 ..."},
    {CALL_D_CFG_SIP_ENABLE_CORPORATE_DIRECTORY, "get_sip_account 0 ...; sip::set_account 0 ... 0"},
    {CALL_D_CFG_SIP_ENABLE_PRESENCE_Vantor, "subscribe 0 11 1"},
    {CALL_D_CFG_SIP_SESSIONTIMER_LENIENT, "sip::set_lenient_session_timer 1"},
    {CALL_D_CFG_SIP_STRICT_CHECK_CSEQ, "sip::set_strict_cseq 1"},
    {CALL_D_CFG_SIP_TLS_SERVERCERTPATH, "sip::set_tls_server_certificate \"text\""},
    {CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, "sip::set_tls_server_key \"text\""},
    {CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE, "sip::set_tls_anonymous 1"},
    {CALL_D_CFG_SIP_TLS_PORT, "listen_on_local_address 0 0"},
    {CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, "sip::set_tls_server_key_password \"text\""},
    {CALL_D_CFG_SIP_TLS_VERSION, "sip::set_tls_version 4 6"},
    {CALL_D_CFG_SIP_TLS_SERVER_VERSION, "sip::set_tls_version 4 4"},
    {CALL_D_CFG_BFCP_TLS_PARAMS, "sip::set_floor_certificates ..."},
    {CALL_D_CFG_SIP_SOCKET_USE_All_ZERO_IP, "sip::set_local_address ... 0"},
    {CALL_D_CFG_SIP_T1, "sip::set_repetition ..."},
    {CALL_D_CFG_SIP_T2, "sip::set_repetition ..."},
    {CALL_D_CFG_SIP_SESSION_UPDATEMODE, "sip::set_session_timer ..."},
    {CALL_D_CFG_SIP_SUB_AUTH_TYPE, "subscribe 0 13 1"},
    {CALL_D_CFG_SIP_MEDIA_COMPARE_MODE, "sip::set_codec_choice 1"},
    {CALL_D_CFG_SIP_NTF_180_INSTEAD, "sip::set_notify_180_instead 1"},
    {CALL_D_CFG_SIP_ENABLE_TCP_LISTEN, "sip::set_local_address ... 0"},
    {CALL_D_CFG_H323_PORT, "signalling::set_h323_signal_port 0 1 0"},
    {CALL_D_CFG_H323_H235_POLICY, "signalling::set_h235_policy 0"},
    {CALL_D_CFG_H323_H460_ENABLE, "signalling::set_h460 0"},
    {CALL_D_CFG_H323_STACK_VER, "signalling::set_stack_version 1"},
    {CALL_D_CFG_H323_GK_TTL, "signalling::set_ras_parameters 1 60"},
    {CALL_D_CFG_H323_Q931_KEEP_ALIVE_SEND_ENABLE, "signalling::set_q931_keepalive 0"},
    {CALL_D_CFG_H323_FAST_START_ENABLE, "signalling::set_h323_fast_start 1 0 0"},
    {CALL_D_CFG_H323_TUNNELING_ENABLE, "signalling::set_h323_fast_start 1 1 0"},
    {CALL_D_CFG_H323_TERMINAL_TYPE, "signalling::set_terminal_type 0"},
    {CALL_D_CFG_H323_STATIC_NAT, "signalling::set_nat_address 1 0 ..."},
    {CALL_D_CFG_H323_RAS_RRQ_INTERVAL, "signalling::set_ras_parameters 1 0"},
    {CALL_D_CFG_H323_MEDIA_LOOP_ENABLE, "signalling::set_media_loop 0 0"},
    {CALL_D_CFG_H323_MEDIA_LOOP_AUTORSP, "signalling::set_media_loop 0 1"},
    {CALL_D_CFG_H323_SNP_ENABLE, "signalling::set_snp 1"},
    {CALL_D_CFG_H323_STACK_LOG_ENABLE, "signalling::set_h323_log 1"},
    {CALL_D_CFG_H323_VIDEO_FAST_START, "signalling::set_h323_fast_start 1 1 1"},
    {CALL_D_CFG_H323_PRODUCT_INFO, "signalling::set_product_info \"\" \"\" \"\""},
    {CALL_D_CFG_H323_KEDA_SWITCH, "signalling::set_keda_switch 1"},
    {CALL_D_CFG_H323_SITE_NAME, "signalling::set_site_name \"text\""},
    {CALL_D_CFG_H323_POLYCOM_AUX_MODE, "signalling::set_polycom_presentation_mode 1"},
    {CALL_D_CFG_H323_DSCP, "signalling::set_qos 1"},
    {CALL_D_CFG_H323_USE_REMOTE_Q931_BAND_WIDTH, "signalling::use_remote_bandwidth 1"},
    {CALL_D_CFG_H323_DOMAIN_CALL, "signalling::set_domain_call 1"},
    {CALL_D_CFG_CALL_PREOPENCHAN_ENABLE, "sip::set_early_channels 0"},
    {CALL_D_CFG_MAX_BAND_WIDTH, "signalling::set_max_bandwidth 0"},
    {CALL_D_CFG_FIREWALL_MODE, "sip::set_local_address ... 0"},
    {CALL_D_CFG_CONF_ZTE_M900, "signalling::set_ztem900 1"},
    {CALL_D_CFG_MEDIA_SRTPMKI, "sip::set_srtp_mki 1"},
    {CALL_D_CFG_MEDIA_SRTP_MODE, "sip::set_srtp_type 2"},
    {CALL_D_CFG_MEDIA_DEL_PORT0_LINE, "sip::drop_unused_media_lines 1"},
    {CALL_D_CFG_MEDIA_ENABLE_SRTP_ONLY_SIPS, "sip::set_srtp_keys_only_over_tls 1"},
    {CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO, "engine::set_loose_ports 1"},
    {CALL_D_CFG_MEDIA_WND_PARAM, "set_rendering 0 ..."},
    {CALL_D_CFG_MEDIA_FORCE_IDR_INFO, "engine::set_forced_key_frames 1"},
    {CALL_D_CFG_MEDIA_SDP_CT, "signalling::set_max_bandwidth 1"},
    {CALL_D_CFG_MEDIA_VIDEO_MTU, "engine::set_video_mtu 1"},
    {CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, "engine::set_loose_addresses 1"},
    {CALL_D_CFG_MEDIA_RTP_KEEPALIVE_INTERVAL, "engine::set_rtp_keep_alive_interval 1"},
    {CALL_D_CFG_AUDIO_ANR, "engine::set_anr_aec_agc 1 0 0"},
    {CALL_D_CFG_AUDIO_AEC, "engine::set_anr_aec_agc 1 1 0"},
    {CALL_D_CFG_AUDIO_AGC, "engine::set_anr_aec_agc 1 1 1"},
    {CALL_D_CFG_AUDIO_DTMF_MODE, "signalling::set_dtmf_mode 1 0"},
    {CALL_D_CFG_AUDIO_PORT_RANGE, "engine::set_audio_ports 11000 11019"},
    {CALL_D_CFG_AUDIO_VOICEVALUE, "engine::set_voice_value ..."},
    {CALL_D_CFG_AUDIO_SIGNALVALUE, "engine::set_tone_parameters ..."},
    {CALL_D_CFG_AUDIO_DTMF_SIGNAL_INPUT, "signalling::set_dtmf_mode 4 0"},
    {CALL_D_CFG_AUDIO_JITTER_BUF, "media::set_jitter_buffer 1 0 0"},
    {CALL_D_CFG_VIDEO_DEFAULT_IMAGE, "engine::set_capture_file \"text\""},
    {CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL, "engine::set_video_key_frame_interval 0 0"},
    {CALL_D_CFG_VIDEO_ARS, "engine::set_video_ars ... 0"},
    {CALL_D_CFG_VIDEO_CAPTURE_ROTATION, "engine::set_capture_rotation 0 0 1"},
    {CALL_D_CFG_VIDEO_PORT_RANGE, "engine::set_video_ports 11000 11019 0"},
    {CALL_D_CFG_VIDEO_NETLOSSRATE, "engine::set_video_net_loss_rate 0 0"},
    {CALL_D_CFG_VIDEO_ARQ_LATENCY, "engine::set_arq_latency 1 0"},
    {CALL_D_CFG_VIDEO_FEC_RATE, "engine::set_video_fec_rate ..."},
    {CALL_D_CFG_DATA_TACTIC, "follow_presentation_policy"},
    {CALL_D_CFG_DATA_KEYFRAMEINTERVAL, "engine::set_video_key_frame_interval 0 1"},
    {CALL_D_CFG_DATA_ARS, "engine::set_video_ars ... 1"},
    {CALL_D_CFG_DATA_PORT_RANGE, "engine::set_video_ports 11000 11019 1"},
    {CALL_D_CFG_DATA_CAPTURE_FUNC, "engine::set_data_capture ..."},
    {CALL_D_CFG_DATA_NETLOSSRATE, "engine::set_video_net_loss_rate 0 1"},
    {CALL_D_CFG_DATA_ARQ_LATENCY, "engine::set_arq_latency 1 1"},
    {CALL_D_CFG_MEDIA_MOS_TIME, "set_mos_time 0"},
    {CALL_D_CFG_MEDIA_SETQOS_INFO, "set_qos_settings 0"},
    {CALL_D_CFG_SIP_TRUST_IP_LIST, "sip::set_trusted_addresses ... 1"},
    {CALL_D_CFG_CALLCTRL_CIPHERLIST, "use_ciphers ... 1; sip::set_cipher_list ... 1"},
    {CALL_D_CFG_MEDIA_CRYPTOSUITE,
     "sip::forget_srtp_suites; sip::set_srtp_suite 0 1; sip::set_srtp_suite 1 1; "
     "sip::set_srtp_suite 2 1; sip::set_srtp_suite 0 1"},
};

// These are part of the line that the SIP stack registers and calls with.
const std::set<uint32_t> line_settings = {
    CALL_D_CFG_SERVER_REG_PRIMARY,   CALL_D_CFG_SERVER_REG_BACKUP1,     CALL_D_CFG_SERVER_REG_BACKUP2,
    CALL_D_CFG_SERVER_REG_BACKUP3,   CALL_D_CFG_SERVER_REG_LOCAL,       CALL_D_CFG_SERVER_PROXY_PRIMARY,
    CALL_D_CFG_SERVER_PROXY_BACKUP1, CALL_D_CFG_SERVER_PROXY_BACKUP2,   CALL_D_CFG_SERVER_PROXY_BACKUP3,
    CALL_D_CFG_SERVER_PROXY_LOCAL,   CALL_D_CFG_SERVER_DRELM_PRIMARY,   CALL_D_CFG_SERVER_DRELM_BACKUP,
    CALL_D_CFG_SIP_REGIST_TIMEOUT,   CALL_D_CFG_SIP_REREGISTER_TIMEOUT, CALL_D_CFG_SIP_SWITCHCALL_TIMEOUT,
    CALL_D_CFG_SIP_REJECT_TYPE,      CALL_D_CFG_SIP_SUPPORT_100REL,     CALL_D_CFG_SIP_ENABLE_REG_SUB,
    CALL_D_CFG_SIP_REQUIRE_100REL,   CALL_D_CFG_SIP_ALLOWMESSAGE,       CALL_D_CFG_SIP_ALLOWPRACK,
    CALL_D_CFG_SIP_ALLOWUPDATE,      CALL_D_CFG_SIP_ALLOWSUBSCRIBE,     CALL_D_CFG_SIP_ALLOWINFO,
    CALL_D_CFG_SIP_ALLOWREFER,       CALL_D_CFG_SIP_ALLOWNOTIFY,        CALL_D_CFG_SIP_URI_SCHEME,
    CALL_D_CFG_SIP_PAI_PRIORITY,     CALL_D_CFG_SIP_USER_TYPE,          CALL_D_CFG_SIP_TLS_NOSTANDARD,
    CALL_D_CFG_SIP_P_EARLY_MEDIA,    CALL_D_CFG_ACCOUNT_AUTH_SIP};

// A reader of these gets zeroes,
const std::set<uint32_t> hidden = {CALL_D_CFG_NET_NETADDRESS,
                                   CALL_D_CFG_ACCOUNT_CONFPWD,
                                   CALL_D_CFG_POLICY,
                                   CALL_D_CFG_DND_MODE,
                                   CALL_D_CFG_CONF_ENABLE_INTERCONF,
                                   CALL_D_CFG_MEDIA_CRYPTOSUITE,
                                   CALL_D_CFG_MEDIA_WND_PARAM,
                                   CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE,
                                   CALL_D_CFG_MEDIA_SPORADIC_ANTIPKT,
                                   CALL_D_CFG_MEDIA_FORCE_IDR_INFO,
                                   CALL_D_CFG_MEDIA_SDP_CT,
                                   CALL_D_CFG_MEDIA_IFRAME_METHOD,
                                   CALL_D_CFG_MEDIA_FLUID_CONTROL,
                                   CALL_D_CFG_AUDIO_CODEC,
                                   CALL_D_CFG_AUDIO_BAND_LIMIT,
                                   CALL_D_CFG_VIDEO_CODEC,
                                   CALL_D_CFG_VIDEO_PARAM_TABLE,
                                   CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL,
                                   CALL_D_CFG_VIDEO_FOLLOW_FLASH,
                                   CALL_D_CFG_VIDEO_20_FRAME_POLICY,
                                   CALL_D_CFG_VIDEO_CT_LEVEL_TABLE,
                                   CALL_D_CFG_VIDEO_CAP_ROTATE_CTRL_MODE,
                                   CALL_D_CFG_VIDEO_SEC_VERSION,
                                   CALL_D_CFG_VIDEO_H264_PT,
                                   CALL_D_CFG_VIDEO_H263CLARITY_FLUENCY_ENABLE,
                                   CALL_D_CFG_VIDEO_RESOLUTION_TABLE,
                                   CALL_D_CFG_VIDEO_RESOLUTION_RANGE_SHIFT,
                                   CALL_D_CFG_DATA_CODEC,
                                   CALL_D_CFG_DATA_H264_QUALITY_LEVEL,
                                   CALL_D_CFG_DATA_PARAM_TABLE,
                                   CALL_D_CFG_DATA_RESOLUTION_TABLE,
                                   CALL_D_CFG_MEDIA_ENABLE_BFCP,
                                   CALL_D_CFG_MEDIA_SETQOS_INFO};

// and of these an error.
const std::map<uint32_t, uint32_t> unreadable = {{CALL_D_CFG_SERVER_REGING_SERVER, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_SESSIONTIMER_LENIENT, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_STRICT_CHECK_CSEQ, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVERCERTPATH, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_SESSION_UPDATEMODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_REFER_AUDVIE_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_RTP_REDIRECTION, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_REFER_AUTO_BYE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_MEDIA_COMPARE_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_IPCALL_TRANS_SERVER, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TRUST_IP_LIST, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_OUT_OF_DIALOG_INFO_CODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_H323_VIDEO_FAST_START, 1},
                                                 {CALL_D_CFG_H323_AUX_TOKEN_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_H323_SET_BAND_WIDTH_FOR_RMX, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_CALLCTRL_CIPHERLIST, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_CONF_ZTE_M900, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_FIR, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_PLI, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_MULTISLICE_MODE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_BW_CALC_POLICY, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_SCREEN_SIZE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETLOSSRATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_JITTER_BUF, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_OPENSLES_MODE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETATE_REDPT_SWITCH, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_H263_CAP, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_SVC_ARQ, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_FEC_RATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H263_CAP, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_FOLLOW_FLASH, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_CLARITY_FLUENCY_ENABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_ENABLE_DATA, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_SEC_VERSION, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H264_PT, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_FORMAT_UPGRADE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H263CLARITY_FLUENCY_ENABLE, CALL_E_ERR_CONFIG_ERROR}};

template <typename T>
Bytes packed(const SettingItem& item, const T& value) {
    return pack_setting(item, &value);
}

Bytes packed_text(const SettingItem& item, const char* text) { return pack_setting(item, text); }

// Something else than the start value.
Bytes sample(const SettingItem& item) {
    constexpr CALL_S_CFG_VIDEO_PARAM param = {512, 768, 432, 30, 768};
    constexpr CALL_S_CFG_RESOLUTION resolution = {512, 768, 432, 25, 10, 600, 192};
    constexpr CALL_S_CFG_H264_QUALITY quality = {"H264", 106, 66, 1, 0, 1, 1};
    constexpr CALL_S_CFG_CT_LEVEL ct_level = {512, 31, 108000, 3600, 14000};
    constexpr CALL_S_CFG_MULTISLICE_ROW slice = {0, "product", "version", 1};
    constexpr uint32_t cipher = 0x1301;
    switch (item.id) {
        case CALL_D_CFG_AUDIO_CODEC:
            return packed_text(item, "8,0,18");
        case CALL_D_CFG_AUDIO_PORT_RANGE:
        case CALL_D_CFG_VIDEO_PORT_RANGE:
        case CALL_D_CFG_DATA_PORT_RANGE:
            return packed(item, CALL_S_CFG_PORT_RANGE{11000, 11019});
        case CALL_D_CFG_VIDEO_CODEC:
        case CALL_D_CFG_DATA_CODEC:
            return packed_text(item, "106,34");
        case CALL_D_CFG_MEDIA_CRYPTOSUITE:
            return packed_text(item, "1,2,3,4");
        case CALL_D_CFG_SIP_TLS_VERSION:
            return packed(item, 4U);
        case CALL_D_CFG_SIP_TLS_SERVER_VERSION:
            return packed(item, 4U);
        case CALL_D_CFG_SIP_TRUST_IP_LIST:
            return packed(item, CALL_S_CFG_TRUST_LIST{{{"127.0.0.7", 5060, 0}}, 1});
        case CALL_D_CFG_CALLCTRL_CIPHERLIST:
            return packed(item, CALL_S_CFG_CIPHER_LIST{0, 1, &cipher});
        case CALL_D_CFG_AUDIO_BAND_LIMIT:
            return packed(item, CALL_S_AUDIO_BAND_LIMIT{64, "18", 128, "8"});
        case CALL_D_CFG_AUDIO_ENABLE:
            return packed(item, CALL_S_CFG_AUDIO_CODECS{{0, 0, 0, 0, 0, 0, 1, 1}});
        case CALL_D_CFG_MEDIA_RECORDFILE_INFO:
            return packed(item, CALL_S_CFG_RECORD_FILE{1, 200, 16000, 64, "PCMA"});
        case CALL_D_CFG_VIDEO_SVC_CAP:
            return packed(item, CALL_S_CFG_SVC_CAP{110, 0, 32, 2, 5});
        case CALL_D_CFG_BFCP_TLS_PARAMS:
            return packed(item,
                          CALL_S_CFG_BFCP_TLS{1, 4, 2, "root", "cert", "key", "secret", "own", "own key", "other"});
        case CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE:
            return packed(item, CALL_S_CFG_MULTISLICE_TABLE{&slice, 1});
        case CALL_D_CFG_VIDEO_CT_LEVEL_TABLE:
            return packed(item, CALL_S_CFG_CT_LEVEL_TABLE{1, &ct_level});
        case CALL_D_CFG_VIDEO_PARAM_TABLE:
        case CALL_D_CFG_DATA_PARAM_TABLE:
            return packed(item, CALL_S_CFG_VIDEO_PARAM_TABLE{&param, 1, 0, 0, 66});
        case CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE:
        case CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE:
            return packed(item, CALL_S_CFG_SPEED_TABLE{&param, 1, 100, 1});
        case CALL_D_CFG_VIDEO_RESOLUTION_TABLE:
        case CALL_D_CFG_DATA_RESOLUTION_TABLE:
            return packed(item, CALL_S_CFG_RESOLUTION_TABLE{1, &resolution});
        case CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL:
        case CALL_D_CFG_DATA_H264_QUALITY_LEVEL:
            return packed(item, CALL_S_CFG_H264_QUALITY_TABLE{1, &quality});
        default:
            break;
    }
    if (item.kind() == SettingKind::text) return packed_text(item, "text");

    Bytes value(item.size ? item.size : sizeof(uint32_t));
    config::get(item.id, value.data(), static_cast<uint32_t>(value.size()));
    uint32_t number = 0;
    if (item.size == 0) std::memcpy(&number, value.data(), sizeof(number));
    std::ranges::fill(value, std::byte{0});
    number = item.kind() == SettingKind::toggle                                   ? !number
             : item.size || (number == item.lowest && item.highest > item.lowest) ? item.lowest + 1
                                                                                  : item.lowest;
    std::memcpy(value.data(), &number, std::min(value.size(), sizeof(number)));
    return value;
}

std::string effect_of(uint32_t id) {
    if (line_settings.contains(id)) return "hand_over_to_sip 0 0";
    const auto found = effects.find(id);
    return found == effects.end() ? "" : found->second;
}

uint32_t result_of_setting(uint32_t id) {
    if (id == CALL_D_CFG_SERVER_REGING_SERVER) return CALL_E_ERR_PARAM_ERROR;
    if (id == CALL_D_CFG_AUDIO_NETLOSSRATE) return CALL_E_ERR_CONFIG_ERROR;
    return 0;
}

bool is_float(uint32_t id) { return id == CALL_D_CFG_VIDEO_NETLOSSRATE || id == CALL_D_CFG_DATA_NETLOSSRATE; }

TEST(Settings, AreStoredReadBackAndApplied) {
    ASSERT_EQ(setting_items().size(), 356U);
    start_settings();
    for (const SettingItem& item : setting_items()) {
        SCOPED_TRACE(item.name);
        Bytes value = sample(item);
        test::heard();
        EXPECT_EQ(set_packed_setting(item.id, value), result_of_setting(item.id));
        EXPECT_EQ(test::heard(), effect_of(item.id));

        Bytes read(item.size ? item.size : 256);
        const uint32_t result = config::get(item.id, read.data(), static_cast<uint32_t>(read.size()));
        const auto refused = unreadable.find(item.id);
        EXPECT_EQ(result, refused == unreadable.end() ? 0 : refused->second);
        if (result != 0) continue;

        value.resize(read.size());
        if (is_float(item.id)) {
            uint32_t number;
            std::memcpy(&number, value.data(), sizeof(number));
            const auto expected = static_cast<float>(number);
            std::memcpy(value.data(), &expected, sizeof(expected));
        }
        if (hidden.contains(item.id)) std::ranges::fill(value, std::byte{0});
        EXPECT_EQ(read, value);
    }
}

}  // namespace
}  // namespace zan
