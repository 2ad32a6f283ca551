/* The records that settings take and give back: zan_call_set_cfg() and zan_call_get_cfg() with these ids.
 * Texts end with NUL. Rows that a record points to are copied before the function returns. */
#ifndef ZAN_CALL_CONFIG_RECORDS_H
#define ZAN_CALL_CONFIG_RECORDS_H

#include <stdint.h>

#include "service_rights.h"

/* CALL_D_CFG_SERVER_*: a registrar, proxy or other server. */
struct CALL_S_CFG_SERVER {
    char address[256];
    uint32_t port;
};

/* CALL_D_CFG_NET_NETADDRESS: the address of this host. IPv4 uses the first four bytes of each field. */
struct CALL_S_CFG_NET_ADDRESS {
    uint32_t ip_type; /* 0 IPv4, otherwise IPv6 */
    uint8_t address[16];
    uint8_t mask[4]; /* IPv6: the prefix length in the first byte */
    uint8_t gateway[16];
};

/* CALL_D_CFG_SERVRIGHT_TYPE(right): what an account may use, and the codes that switch it by a call. */
struct call_s_service_info {
    uint32_t right;
    uint32_t registered; /* 1: switched on */
    char activeaccesscode[32];
    char deactiveaccesscode[32];
};

/* CALL_D_CFG_SERVPARAM: numbers and switches that belong to the rights. */
struct call_s_service_param {
    char callforwardunconditionnum[256];
    char callforwardonbusynum[256];
    char callforwardnoreplynum[256];
    char callforwardofflinenum[256];
    char voicemailgetnum[256];
    char turnphonenum[256];
    char turnmobilenum[256];
    uint32_t eaddrsearchtype;
    char abbrdial[32];
    uint32_t voicemailsupporttype; /* 1 visual voicemail, 0 plain */
    char voicemailnumber[256];
    char voicemailspin[256];
    uint32_t vvmhttpssupport;
    uint32_t calllimittype;
    char calllimitcode[256];
    uint32_t hotlineenable;
    char hotlinenumber[128];
    uint32_t hotlinedelaytime;
    uint32_t hotlinetype;
    uint32_t ischangecfunum;
    uint32_t linkageflag;
    char linkagebindnum[256];
};

/* All rights of one account. */
struct call_s_serviceright_cfg {
    struct call_s_service_info rights[CALL_E_SERVICE_RIGHT_TYPE_BUTT];
    struct call_s_service_param param;
    char intercomnum[256];
};

/* CALL_D_CFG_SIP_TRUST_IP_LIST: senders that are trusted beside the account's servers. */
struct CALL_S_CFG_TRUST_ADDRESS {
    char address[256];
    uint16_t port;
    uint16_t reserved;
};

struct CALL_S_CFG_TRUST_LIST {
    struct CALL_S_CFG_TRUST_ADDRESS entries[20];
    uint32_t count;
};

/* CALL_D_CFG_H323_PORT */
struct CALL_S_CFG_H323_PORT {
    uint32_t h245_port;
    uint32_t ras_port;
    uint32_t q931_port;
};

/* CALL_D_CFG_H323_STATIC_NAT: the public addresses in front of this host. */
struct CALL_S_CFG_IP_ADDRESS {
    uint32_t family; /* 0 IPv4, 1 IPv6 */
    uint8_t address[16];
};

struct CALL_S_CFG_H323_STATIC_NAT {
    uint32_t enable;
    uint32_t count;
    struct CALL_S_CFG_IP_ADDRESS addresses[3];
};

/* CALL_D_CFG_H323_PRODUCT_INFO */
struct CALL_S_CFG_H323_PRODUCT_INFO {
    char product_id[64];
    char version_id[64];
    char endpoint_id[64];
};

/* CALL_D_CFG_H323_SET_BAND_WIDTH_FOR_RMX */
struct CALL_S_CFG_H323_RMX_BANDWIDTH {
    uint32_t enable;
    uint32_t bandwidth;
};

/* CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE: a kind of body that the client wants to see; the id's last byte is its slot. */
struct CALL_S_CFG_CONTENT_TYPE {
    char media_type[64];
    char sub_type[64];
};

/* CALL_D_CFG_ACCOUNT_AUTH_SIP, CALL_D_CFG_ACCOUNT_AUTH_H323 */
struct CALL_S_CFG_ACCOUNT_AUTH {
    char number[256];
    char username[256];
    char password[256];
};

/* CALL_D_CFG_MAX_CALL_NUM: at most 12 each. */
struct CALL_S_CFG_MAX_CALL_NUM {
    uint32_t video;
    uint32_t audio; /* all calls, with and without video */
    uint32_t encrypted;
};

/* CALL_D_CFG_POLICY */
struct CALL_S_CFG_POLICY {
    uint32_t type; /* 0 to 9 */
    uint32_t value;
    uint32_t second_value;
};

/* CALL_D_CFG_DND_MODE */
struct CALL_S_CFG_DND_MODE {
    uint32_t words[3];
};

/* CALL_D_CFG_CALLCTRL_CIPHERLIST: the cipher suites of TLS, for the portal's https and for SIP. Each id is 0x03000000
 * and the suite's registered number: 0x0300C02F is ECDHE-RSA-AES128-GCM-SHA256. */
struct CALL_S_CFG_CIPHER_LIST {
    uint32_t mode; /* 0 replaces the list, other values add to it */
    uint32_t count;
    const uint32_t* ids;
};

/* CALL_D_CFG_CONF_VIDEO_BANDWIDTH */
struct CALL_S_CFG_CONF_VIDEO_BANDWIDTH {
    uint32_t high_resolution;
    uint32_t low_resolution;
    uint32_t bandwidth;
};

/* CALL_D_CFG_MEDIA_SDP_OLINE_INFO: the origin line of a session description. */
struct CALL_S_CFG_SDP_ORIGIN {
    char user_name[256];
    char session_id[256];
    char session_version[256];
};

/* CALL_D_CFG_MEDIA_RECORDFILE_INFO: a sample frequency of 0 and an empty name keep what was set before. */
struct CALL_S_CFG_RECORD_FILE {
    uint32_t capture_index;
    uint32_t file_size;
    uint32_t sample_freq;
    uint32_t rate;
    char codec_name[32];
};

/* CALL_D_CFG_MEDIA_WND_PARAM */
struct CALL_S_CFG_WINDOW {
    uint32_t render_type; /* 0 remote, 1 local, 2 preview, 3 data */
    uint32_t display_type;
    uint32_t mirror_type;
};

/* CALL_D_CFG_MEDIA_TIP_PARAM */
struct CALL_S_CFG_TIP {
    uint8_t tip;
    uint8_t tip_enc;
    uint8_t tip_stream_flag;
};

/* CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE */
struct CALL_S_CFG_MULTISLICE_ROW {
    int32_t protocol_type;
    char product_id[64];
    char version_id[64];
    uint32_t multi_mode;
};

struct CALL_S_CFG_MULTISLICE_TABLE {
    const struct CALL_S_CFG_MULTISLICE_ROW* multi_slice_param_set;
    uint32_t ulTableLineNum;
};

/* CALL_D_CFG_MEDIA_BW_CALC_POLICY */
struct CALL_S_CFG_BANDWIDTH_POLICY {
    uint32_t is_video_bw_include_audio;
    uint32_t is_video_bw_subduct_aux;
    uint32_t is_h264_hp_same_with_bp;
    uint32_t is_video_bw_subduct_aux_recv;
};

/* CALL_D_CFG_MEDIA_SCREEN_SIZE */
struct CALL_S_CFG_SCREEN_SIZE {
    uint32_t width;
    uint32_t height;
    uint32_t frame_rate;
};

/* CALL_D_CFG_AUDIO_PORT_RANGE, CALL_D_CFG_VIDEO_PORT_RANGE, CALL_D_CFG_DATA_PORT_RANGE */
struct CALL_S_CFG_PORT_RANGE {
    uint32_t min_port;
    uint32_t max_port;
};

/* CALL_D_CFG_AUDIO_PLAYFILE_ADDITIONINFO */
struct CALL_S_CFG_PLAY_FILE {
    uint32_t file_format;
};

/* CALL_D_CFG_AUDIO_RFC2198: redundant audio */
struct CALL_S_CFG_REDUNDANCY {
    uint32_t enable;
    uint32_t pt;
    uint32_t level;
    uint32_t loose_nego;
};

/* CALL_D_CFG_AUDIO_BAND_LIMIT: the codecs offered at low bandwidths (kbit/s) */
struct CALL_S_AUDIO_BAND_LIMIT {
    uint32_t lowest;
    char lowest_codec[128];
    uint32_t lower;
    char lower_codec[128];
};

/* CALL_D_CFG_AUDIO_PRIORITY, CALL_D_CFG_AUDIO_ENABLE: one value for each codec of the list */
struct CALL_S_CFG_AUDIO_CODECS {
    uint32_t values[20];
};

/* CALL_D_CFG_AUDIO_VOICEVALUE */
struct CALL_S_CFG_VOICE_VALUE {
    uint32_t volumes[10];
};

/* CALL_D_CFG_AUDIO_SIGNALVALUE: which country's signal tones are played */
struct CALL_S_CFG_SIGNAL_VALUE {
    uint32_t signal_type;
    char country[256];
};

/* CALL_D_CFG_AUDIO_NETATE */
struct CALL_S_CFG_NETATE {
    uint32_t words[9];
};

/* CALL_D_CFG_AUDIO_JITTER_BUF */
struct CALL_S_CFG_JITTER_BUFFER {
    uint32_t minimum;
    uint32_t maximum;
    uint32_t interval;
};

/* CALL_D_CFG_VIDEO_LEVEL, CALL_D_CFG_DATA_LEVEL */
struct CALL_S_CFG_VIDEO_LEVEL {
    uint32_t level;
    uint32_t max_mbps;
    uint32_t max_fs;
    uint32_t max_br;
};

/* CALL_D_CFG_VIDEO_FRAMESIZE, CALL_D_CFG_DATA_FRAMESIZE */
struct CALL_S_CFG_FRAME_SIZE {
    uint32_t framesize;
    uint32_t min_framesize;
    uint32_t decode_framesize;
};

/* CALL_D_CFG_VIDEO_DATARATE, CALL_D_CFG_DATA_DATARATE (kbit/s) */
struct CALL_S_CFG_DATA_RATE {
    uint32_t data_rate;
    uint32_t min_data_rate;
    uint32_t max_data_rate;
    uint32_t max_bw;
};

/* CALL_D_CFG_VIDEO_HDACCELERATE, CALL_D_CFG_DATA_HDACCELERATE */
struct CALL_S_CFG_HD_ACCELERATE {
    uint32_t hd_encoder;
    uint32_t hd_decoder;
};

/* CALL_D_CFG_VIDEO_FRAMERATE, CALL_D_CFG_DATA_FRAMERATE */
struct CALL_S_CFG_FRAME_RATE {
    uint32_t frame_rate;
    uint32_t min_frame_rate;
};

/* CALL_D_CFG_VIDEO_ARS, CALL_D_CFG_DATA_ARS: what adapts to the network by itself */
struct CALL_S_CFG_ARS {
    uint32_t bArs;
    uint32_t bArsCtrlFec;
    uint32_t ulMaxFecProFac;
    uint32_t bArsCtrlBitRate;
    uint32_t bArsCtrlFrameRate;
    uint32_t bArsCtrlFrameSize;
};

/* CALL_D_CFG_VIDEO_PARAM_TABLE, CALL_D_CFG_DATA_PARAM_TABLE, CALL_D_CFG_VIDEO_BANDWIDTH_*_TABLE:
 * what to send at a bandwidth (kbit/s) */
struct CALL_S_CFG_VIDEO_PARAM {
    uint32_t bandwidth;
    uint32_t width;
    uint32_t height;
    uint32_t frame_rate;
    uint32_t max_bitrate;
};

struct CALL_S_CFG_VIDEO_PARAM_TABLE {
    const struct CALL_S_CFG_VIDEO_PARAM* pstVideoParamSet;
    uint32_t ulTableLineNum;
    uint32_t table_type; /* 1 fluency, otherwise clarity */
    uint32_t bLowLevel;
    uint32_t h264_type; /* 66 baseline profile, 100 high profile */
};

struct CALL_S_CFG_SPEED_TABLE {
    const struct CALL_S_CFG_VIDEO_PARAM* pstVideoParamSet;
    uint32_t ulTableLineNum;
    uint32_t h264_type;
    uint32_t enResolutionLevel; /* 0 or 1 */
};

/* CALL_D_CFG_VIDEO_RESOLUTION_TABLE, CALL_D_CFG_DATA_RESOLUTION_TABLE */
struct CALL_S_CFG_RESOLUTION {
    uint32_t bandwidth;
    uint32_t width;
    uint32_t height;
    uint32_t frame_rate;
    uint32_t min_frame_rate;
    uint32_t max_bitrate;
    uint32_t min_bitrate;
};

struct CALL_S_CFG_RESOLUTION_TABLE {
    uint32_t uiTableNum;
    const struct CALL_S_CFG_RESOLUTION* pstParams;
};

/* CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL, CALL_D_CFG_DATA_H264_QUALITY_LEVEL: one H.264 offer each */
struct CALL_S_CFG_H264_QUALITY {
    char codec_name[31];
    uint8_t pt;
    uint16_t profile_idc;
    uint8_t packet_mode;
    uint8_t reserved;
    uint32_t level_asymmetry;
    uint32_t priority;
};

struct CALL_S_CFG_H264_QUALITY_TABLE {
    uint32_t param_setnumber;
    const struct CALL_S_CFG_H264_QUALITY* quality_level_param_set;
};

/* CALL_D_CFG_VIDEO_CT_LEVEL_TABLE */
struct CALL_S_CFG_CT_LEVEL {
    uint32_t ct;
    uint32_t level;
    uint32_t max_mbps;
    uint32_t max_fs;
    uint32_t max_br;
};

struct CALL_S_CFG_CT_LEVEL_TABLE {
    uint32_t len;
    const struct CALL_S_CFG_CT_LEVEL* ct_level_set;
};

/* CALL_D_CFG_VIDEO_H263_CAP, CALL_D_CFG_DATA_H263_CAP: taken, without effect */
struct CALL_S_CFG_H263_CAP {
    uint32_t words[99];
};

/* CALL_D_CFG_VIDEO_SEC_VERSION, CALL_D_CFG_DATA_SEC_VERSION */
struct CALL_S_CFG_SEC_VERSION {
    uint8_t sec10;
    uint8_t sec20;
    uint8_t sec21;
    uint8_t sec30;
};

/* CALL_D_CFG_VIDEO_SVC_CAP */
struct CALL_S_CFG_SVC_CAP {
    uint8_t pay_load;
    uint8_t reserved;
    uint16_t level;
    uint8_t send_count;
    uint8_t recv_count;
};

/* CALL_D_CFG_VIDEO_FEC_RATE */
struct CALL_S_CFG_FEC_RATE {
    uint8_t keyframe_fec_rate;
    uint8_t nokeyframe_fec_rate;
};

/* CALL_D_CFG_BFCP_PARAM: who may send the presentation */
struct CALL_S_CFG_BFCP_PARAM {
    uint32_t trans_type; /* 1 UDP, 2 TCP, 4 TLS */
    uint32_t floor_ctrl; /* 1 client, 2 server, 3 both */
    uint32_t setup;      /* 1 active, 2 passive, 3 either */
};

/* CALL_D_CFG_BFCP_PORT_RANGE */
struct CALL_S_CFG_BFCP_PORT_RANGE {
    uint32_t min_port;
    uint32_t max_port;
    uint32_t ulTlsPort;
};

/* CALL_D_CFG_BFCP_TLS_PARAMS */
struct CALL_S_CFG_BFCP_TLS {
    uint32_t bfcp_tls_ctrl_mode; /* 0 or 1 */
    uint32_t tls_version;        /* one of the three lowest bits at least */
    uint32_t verify_mode;        /* 0 to 2 */
    char root_cert_path[256];
    char srv_cert_file[256];
    char srv_private_kfile[256];
    char srv_private_kfile_pw[256];
    char clt_cert_file[256];
    char clt_private_kfile[256];
    char clt_private_kfile_pw[256];
};

/* CALL_D_CFG_PAGING: a group that hears announcements; the id's last byte is its slot. */
struct CALL_S_CFG_PAGING {
    char aszPagingIP[128]; /* empty: the slot is free */
    uint32_t port;
    char aszGroupName[128];
    char aszGroupNumber[128];
    char aszPagingCodec[32];
    uint32_t ptime;
    uint32_t ignore_dnd;
    uint32_t payload;
    uint32_t ulAccountSet; /* bit n: SIP account n belongs to the group */
};

/* A paging group as a server describes it. */
struct CALL_S_PAGING_GROUP {
    char label[128];
    char number[128];
    char address[128]; /* empty: no group */
    char codec[32];
    uint32_t ptime;
    uint32_t port;
    uint32_t ignore_dnd;
    uint32_t payload;
    uint32_t reserved;
};

/* CALL_D_CFG_MEDIA_SETQOS_INFO */
struct CALL_S_CFG_QOS_INFO {
    uint32_t bIsNotifyQos;
    uint32_t ulQosTime;
    float fMosVal;
    uint32_t ulLostVal;
    uint32_t ulJitterVal;
    uint32_t ulDelayVal;
};

#ifdef __cplusplus
static_assert(sizeof(CALL_S_CFG_SERVER) == 260, "");
static_assert(sizeof(CALL_S_CFG_NET_ADDRESS) == 40, "");
static_assert(sizeof(call_s_service_info) == 72, "");
static_assert(sizeof(call_s_service_param) == 3012, "");
static_assert(sizeof(call_s_serviceright_cfg) == 7084, "");
static_assert(sizeof(CALL_S_CFG_TRUST_LIST) == 5204, "");
static_assert(sizeof(CALL_S_CFG_H323_STATIC_NAT) == 68, "");
static_assert(sizeof(CALL_S_CFG_H323_PRODUCT_INFO) == 192, "");
static_assert(sizeof(CALL_S_CFG_CONTENT_TYPE) == 128, "");
static_assert(sizeof(CALL_S_CFG_ACCOUNT_AUTH) == 768, "");
static_assert(sizeof(CALL_S_CFG_SDP_ORIGIN) == 768, "");
static_assert(sizeof(CALL_S_CFG_RECORD_FILE) == 48, "");
static_assert(sizeof(CALL_S_CFG_TIP) == 3, "");
static_assert(sizeof(CALL_S_CFG_MULTISLICE_ROW) == 136, "");
static_assert(sizeof(CALL_S_AUDIO_BAND_LIMIT) == 264, "");
static_assert(sizeof(CALL_S_CFG_SIGNAL_VALUE) == 260, "");
static_assert(sizeof(CALL_S_CFG_VIDEO_PARAM) == 20, "");
static_assert(sizeof(CALL_S_CFG_RESOLUTION) == 28, "");
static_assert(sizeof(CALL_S_CFG_H264_QUALITY) == 44, "");
static_assert(sizeof(CALL_S_CFG_H263_CAP) == 396, "");
static_assert(sizeof(CALL_S_CFG_SVC_CAP) == 6, "");
static_assert(sizeof(CALL_S_CFG_FEC_RATE) == 2, "");
static_assert(sizeof(CALL_S_CFG_BFCP_TLS) == 1804, "");
static_assert(sizeof(CALL_S_CFG_PAGING) == 436, "");
static_assert(sizeof(CALL_S_PAGING_GROUP) == 436, "");
static_assert(sizeof(CALL_S_CFG_QOS_INFO) == 24, "");
#endif

#endif
