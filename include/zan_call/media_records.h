/* Records about a call's sound and picture: what was negotiated, what flows, and what a client may set beforehand.
 * Rates are kbit/s, delays ms, losses percent; texts end with NUL. */
#ifndef ZAN_CALL_MEDIA_RECORDS_H
#define ZAN_CALL_MEDIA_RECORDS_H

#include <stdint.h>

/* ---- What both sides can do (first and tenth callback of zan_call_register_call_event_proc) ---------------------- */

/* Audio codecs count in this order:
 * AAC-LD, G.722 48/56/64, G.722.1, G.722.2, G.711 A, G.711 u, G.729, G.729AB, G.726, iLBC, Opus, DTMF, G.719, G.728,
 * G.723.1, AAC-LC, QXALD, AMR. */
enum { CALL_D_AUDIO_CODEC_NUM = 20, CALL_D_VIDEO_FORMAT_NUM = 22 };

typedef struct CALL_S_H264_CAP {
    uint8_t bIsExist;
    uint8_t ucProfile; /* 66 baseline, 77 main, 100 high, 80 scalable */
    uint16_t usLevel;  /* level_idc */
    uint8_t pt;
    uint8_t ucFrameRate;
    uint16_t bHasMBPS;
    uint32_t ulMBPS;
    uint16_t bHasFS;
    uint16_t usFS; /* macroblocks */
    uint16_t packetMode;
    uint16_t usReserved;
    uint32_t priority;
} CALL_S_H264_CAP;

typedef struct CALL_S_AAC_CAP {
    uint8_t bIsExist;
    uint32_t ulMaxBitRate;
    uint8_t ucProfileLevel;
    uint8_t bFormatType;
    uint16_t usMaxFrames;
    uint16_t usPayloadType;
    uint8_t bAudioObjectType;
    uint8_t ucAudioObjectType; /* 23 AAC-LD, 2 AAC-LC */
    uint8_t bAudioSpecificConfig;
    uint32_t ulAudioSpecificConfig; /* bytes used of the text below, as for the two others */
    uint8_t aucAudioSpecificConfig[128];
    uint8_t bMaxAudioObjects;
    uint8_t ucMaxAudioObjects;
    uint8_t bMuxConfigPresent;
    uint8_t bEP_DataPresent;
    uint8_t bStreamMuxConfig;
    uint32_t ulStreamMuxConfig;
    uint8_t aucStreamMuxConfig[128];
    uint8_t bErrorProtection_SpecificConfig;
    uint32_t ulErrorProtection_SpecificConfig;
    uint8_t aucErrorProtection_SpecificConfig[128];
    uint32_t ulPriority;
    uint32_t stereo;
    uint32_t triple;
} CALL_S_AAC_CAP;

typedef struct CALL_S_H263_CUSTOM_CAP {
    uint16_t maxCustomPictureWidth;
    uint16_t maxCustomPictureHeight;
    uint16_t minCustomPictureWidth;
    uint16_t minCustomPictureHeight;
    uint32_t FrameRate; /* 0: unused entry */
    uint8_t bAnyPixelAspectRate;
    uint8_t bExtendedPAR;
    uint16_t nExtendedPARNum;
    uint8_t pExtendedPAR[256][2];
} CALL_S_H263_CUSTOM_CAP;

typedef struct CALL_S_G7221_CAP {
    uint32_t ulMaxBitRate;
    uint16_t usSampleRate;
    uint16_t usMaxFramesPerPacket;
    uint16_t usPayloadType;
    uint8_t ucSupportedExtendedModes;
    uint8_t aucReserved[5];
} CALL_S_G7221_CAP;

typedef struct CALL_S_DYNAMIC_AUDIO_CAP {
    uint8_t bIsExist;
    uint16_t usPayloadType;
    uint32_t ulMode; /* iLBC: frame length in ms; Opus: sample rate in Hz */
    uint32_t ulMaxBitRate;
} CALL_S_DYNAMIC_AUDIO_CAP;

typedef struct CALL_S_USER_CAP_SET {
    uint32_t totalbandwidth;
    uint32_t aux_tx_bandwidth;
    uint32_t aux_comm_bandwidth;
    uint32_t ulAudioSendMode; /* 0 inactive, 1 send only, 2 receive only, 4 both */
    uint32_t ulVideoSendMode;
    uint32_t ulAuxSendMode;
    uint32_t ulDataSendMode;
    uint32_t ulReserved;
    uint32_t video_comm;

    uint8_t ucH264Num;
    CALL_S_H264_CAP astH264[4];
    uint8_t ucAuxH264Num;
    CALL_S_H264_CAP astAuxH264[4];

    uint8_t ucAACNum;
    CALL_S_AAC_CAP astAAC[8];
    uint8_t abG7221[3]; /* extended, 24 kbit/s, 32 kbit/s */
    CALL_S_G7221_CAP astG7221[3];
    CALL_S_DYNAMIC_AUDIO_CAP stILBC;
    CALL_S_DYNAMIC_AUDIO_CAP stOPUS;
    uint8_t abAudio[CALL_D_AUDIO_CODEC_NUM];
    uint32_t aulAudioBandwidth[CALL_D_AUDIO_CODEC_NUM];
    uint16_t usQXALD;

    uint8_t abVideo[CALL_D_VIDEO_FORMAT_NUM];
    CALL_S_H263_CUSTOM_CAP astH263Custom[8];
    uint32_t aulVideoBandwidth[CALL_D_VIDEO_FORMAT_NUM];
    uint8_t abAux[CALL_D_VIDEO_FORMAT_NUM];
    CALL_S_H263_CUSTOM_CAP astAuxH263Custom[8];
    uint8_t aucAuxPayloadType[CALL_D_VIDEO_FORMAT_NUM];
    uint32_t aulAuxBandwidth[CALL_D_VIDEO_FORMAT_NUM];

    uint32_t inband;
    uint32_t rfc2833;
    uint32_t H245;
    uint32_t rfc2833pt;
    uint32_t T140;
    uint32_t fec;
    uint32_t fec2;
    uint32_t mediaencrypt;
    uint32_t multi_pic;
    uint32_t aux_inpic;
    uint32_t local_main_in_pic;
    uint32_t aulSip[5];
} CALL_S_USER_CAP_SET;

/* ---- What a client may set for one call before it starts or is answered (zan_call_set_call_capability) ------------
 */

typedef struct CALL_S_H264_SETTING {
    uint8_t bIsExist;
    uint8_t ucProfile;
    uint16_t usLevel;
    uint8_t pt;
    uint8_t ucFrameRate;
    uint8_t ucPacketMode;
    uint8_t ucReserved;
    uint32_t bHasMBPS;
    uint32_t ulMBPS;
    uint32_t bHasFS;
    uint32_t ulFS;
    uint32_t priority;
} CALL_S_H264_SETTING;

typedef struct CALL_S_H263_SETTING {
    uint16_t usMaxWidth;
    uint16_t usMaxHeight;
    uint16_t usMinWidth;
    uint16_t usMinHeight;
    uint32_t ulFrameRate;
} CALL_S_H263_SETTING;

/* One direction of a picture stream. */
typedef struct CALL_S_VIDEO_DIRECTION_SETTING {
    CALL_S_H264_SETTING astH264[12]; /* 4 x packetization mode + profile (baseline, main, high, scalable) */
    uint32_t ulH263Formats;          /* bits: SQCIF, QCIF, CIF, 4CIF, 16CIF */
    uint32_t ulH263Rfc;              /* 2190 or 2429 */
    uint32_t ulH263CustomNum;
    CALL_S_H263_SETTING astH263Custom[8];
    uint32_t bSvc;
    uint32_t ulSvcLayers[2];
    uint32_t ulBandwidth;
    uint8_t aucReserved[388];
} CALL_S_VIDEO_DIRECTION_SETTING;

typedef struct CALL_S_VIDEO_SETTING { /* capability id 1 */
    CALL_S_VIDEO_DIRECTION_SETTING stEncoder;
    CALL_S_VIDEO_DIRECTION_SETTING stDecoder;
} CALL_S_VIDEO_SETTING;

typedef struct CALL_S_AUX_PRIORITY_SETTING { /* capability id 2; id 0 is the first table alone, for the main video */
    uint32_t aulPriority[CALL_D_VIDEO_FORMAT_NUM];
    uint32_t aulReserved[22];
} CALL_S_AUX_PRIORITY_SETTING;

typedef struct CALL_S_AUX_VIDEO_SETTING { /* capability id 3 */
    CALL_S_VIDEO_SETTING stAux;
    uint8_t aucReserved[1696];
} CALL_S_AUX_VIDEO_SETTING;

typedef struct CALL_S_G7221_SETTING {
    uint32_t bIsExist;
    uint32_t ulPayloadType;
    uint32_t ulReserved;
} CALL_S_G7221_SETTING;

typedef struct CALL_S_AUDIO_SETTING { /* capability id 5 */
    uint32_t ulEnable;                /* one bit for each audio codec */
    uint32_t ulAACNum;
    CALL_S_AAC_CAP astAAC[8];
    CALL_S_DYNAMIC_AUDIO_CAP stILBC;
    CALL_S_DYNAMIC_AUDIO_CAP stOPUS;
    CALL_S_G7221_SETTING astG7221[3]; /* 24 kbit/s, 32 kbit/s, extended */
    uint32_t bDtmf;
    uint32_t bTelephoneEvent;
    uint32_t bDtmfFurther;
    uint32_t ulTelephoneEventPt;
    uint32_t bConstantBitRate;
    uint32_t ulReserved;
} CALL_S_AUDIO_SETTING;

typedef struct CALL_S_OTHER_SETTING { /* capability id 7 */
    uint32_t ulTotalBandwidth;
    uint32_t ulFurther; /* 0; others are refused, as is capability id 6 */
    uint32_t ulMode;    /* likewise */
    uint32_t bAuxEnable;
} CALL_S_OTHER_SETTING;

typedef struct CALL_S_BFCP_SETTING { /* capability id 8 */
    uint32_t ulTransport;            /* 1 UDP, 2 TCP, 4 TLS */
    uint32_t ulRole;
    uint32_t ulSetup;
} CALL_S_BFCP_SETTING;

typedef struct CALL_S_DIRECTION_SETTING { /* capability id 9: 0 inactive, 1 send only, 2 receive only, 4 both */
    uint32_t ulAudio;
    uint32_t ulVideo;
    uint32_t ulAux;
} CALL_S_DIRECTION_SETTING;

/* ---- Answers of the get-call-information request ------------------------------------------------------------------
 */

typedef struct CALL_S_SESSION_CAP_INFO { /* 1: session capabilities */
    uint32_t tx_rate;
    uint32_t rx_rate;
    char audio_encodec[128];
    char audio_decodec[128];
    char video_encodec[128];
    char video_decodec[128];
    char aux_encodec[128];
    char aux_decodec[128];
} CALL_S_SESSION_CAP_INFO;

typedef struct CALL_S_AUDIO_CHAN_INFO {
    uint32_t bit_rate;
    uint32_t protocol; /* audio codec index, 20 while the channel is closed */
    uint8_t profile_level;
    uint8_t is_encrypt;
    uint32_t sample_rate;
    uint32_t channel_num;
} CALL_S_AUDIO_CHAN_INFO;

typedef struct CALL_S_VIDEO_CHAN_INFO {
    uint32_t bit_rate;
    uint32_t frame_rate;
    uint32_t width;
    uint32_t height;
    uint32_t protocol; /* 22 while the channel is closed */
    uint16_t profile;
    uint16_t level;
    uint8_t packet_mode;
    uint8_t is_enc_feild;
    uint8_t is_encrypt;
    uint32_t multi_slice_mode;
} CALL_S_VIDEO_CHAN_INFO;

typedef struct CALL_S_NONSTANDARD_INFO {
    uint32_t words[3];
    uint32_t fec;
    uint32_t word;
    uint32_t arq;
} CALL_S_NONSTANDARD_INFO;

typedef struct CALL_S_MEDIA_CHAN_INFO { /* 2: all media channels */
    CALL_S_AUDIO_CHAN_INFO audio_send;
    CALL_S_AUDIO_CHAN_INFO audio_recv;
    CALL_S_VIDEO_CHAN_INFO video_send;
    CALL_S_VIDEO_CHAN_INFO video_recv;
    CALL_S_VIDEO_CHAN_INFO aux_send;
    CALL_S_VIDEO_CHAN_INFO aux_recv;
    CALL_S_NONSTANDARD_INFO video_nonstandard;
    CALL_S_NONSTANDARD_INFO aux_nonstandard;
    CALL_S_NONSTANDARD_INFO audio_nonstandard;
    uint32_t video_send_frame_rate;
    uint32_t video_recv_frame_rate;
    uint32_t aux_send_frame_rate;
    uint32_t aux_recv_frame_rate;
} CALL_S_MEDIA_CHAN_INFO;

typedef struct CALL_S_ACTUAL_SIZE {
    char frame_size[32];
    uint32_t width;
    uint32_t height;
} CALL_S_ACTUAL_SIZE;

typedef struct CALL_S_ACTUAL_CHAN_INFO { /* 3: actual channels */
    CALL_S_ACTUAL_SIZE video_send;
    CALL_S_ACTUAL_SIZE video_recv;
    CALL_S_ACTUAL_SIZE aux_send;
    CALL_S_ACTUAL_SIZE aux_recv;
} CALL_S_ACTUAL_CHAN_INFO;

typedef struct CALL_S_MOS_INFO {
    uint8_t mos_valid_flag;
    float average;
    float maximum;
    float minimum;
    float current;
} CALL_S_MOS_INFO;

typedef struct CALL_S_AUDIO_QOS {
    uint32_t bit_rate;
    uint32_t lost_per; /* tenths of a percent */
    uint32_t lost_packets;
    uint32_t jitter;
    uint32_t delay;
} CALL_S_AUDIO_QOS;

typedef struct CALL_S_VIDEO_QOS {
    uint32_t bit_rate;
    uint32_t frame_rate;
    uint32_t lost_per; /* tenths of a percent */
    uint32_t lost_packets;
    uint32_t jitter;
    uint32_t delay;
} CALL_S_VIDEO_QOS;

typedef struct CALL_S_MEDIA_QOS_INFO { /* 4: QoS */
    uint32_t send_rate;
    uint32_t recv_rate;
    CALL_S_MOS_INFO send_mos;
    CALL_S_MOS_INFO recv_mos;
    CALL_S_AUDIO_QOS audio_send;
    CALL_S_AUDIO_QOS audio_recv;
    CALL_S_VIDEO_QOS video_send;
    CALL_S_VIDEO_QOS video_recv;
    CALL_S_VIDEO_QOS aux_send;
    CALL_S_VIDEO_QOS aux_recv;
} CALL_S_MEDIA_QOS_INFO;

typedef struct CALL_S_CURRENT_STATE_INFO { /* 5: current state */
    uint32_t call_class;
    uint32_t call_type;
    uint32_t call_state;
    uint8_t aux_token_status;
} CALL_S_CURRENT_STATE_INFO;

/* ---- Statistics of an account's current call (zan_call_get_callstatics, zan_call_get_channelinfo) -----------------
 */

typedef struct CALL_S_STREAM_MOS {
    uint8_t ucSendMOSValidFlag;
    uint8_t ucRecvMOSValidFlag;
    uint8_t uwResv;
    float fSendAverageMosQ;
    float fSendMaxMosQ;
    float fSendMinMosQ;
    float fSendCurMosQ;
    float fRecvAverageMosQ;
    float fRecvMaxMosQ;
    float fRecvMinMosQ;
    float fRecvCurMosQ;
} CALL_S_STREAM_MOS;

typedef struct CALL_S_AUDIO_STREAM_INFO {
    int8_t bIsSRTP;
    char acEncodeProtocol[30];
    char acDecodeProtocol[30];
    uint32_t ulChannelID;
    uint32_t ulSendBitRate;
    uint32_t ulRecvBitRate;
    uint32_t ulSendTotalLostPacket;
    float fSendLossFraction;
    float fSendNetLossFraction;
    float fSendJitter;
    float fSendDelay;
    uint32_t ulRecvTotalLostPacket;
    float fRecvLossFraction;
    float fRecvNetLossFraction;
    float fRecvJitter;
    float fRecvDelay;
    CALL_S_STREAM_MOS stMos;
} CALL_S_AUDIO_STREAM_INFO;

typedef struct CALL_S_VIDEO_STREAM_INFO {
    char acEncodeName[31];
    char acDecodeName[31];
    char acEncoderSize[32];
    char acDecoderSize[32];
    int8_t bIsSRTP;
    uint32_t ulSendFrameRate;
    uint32_t ulRecvFrameRate;
    uint32_t ulVideoSendBitRate;
    uint32_t ulVideoRecvBitRate;
    char acEncoderProfile[8];
    char acDecoderProfile[8];
    float fVideoSendLossFraction;
    float fVideoSendJitter;
    float fVideoSendDelay;
    float fVideoRecvLossFraction;
    float fVideoRecvJitter;
    float fVideoRecvDelay;
    uint32_t ulWidth;
    uint32_t ulHeight;
    uint32_t ulSsrc;
} CALL_S_VIDEO_STREAM_INFO;

typedef struct CALL_S_STREAM_INFO {
    uint32_t ct; /* the call's bandwidth */
    char acAudioCodec[128];
    char acVideoCodec[128];
    uint32_t bIsCalling;
    CALL_S_AUDIO_STREAM_INFO stAudioStreamInfo;
    CALL_S_VIDEO_STREAM_INFO stVideoStreamInfo;
    CALL_S_VIDEO_STREAM_INFO stDataStreamInfo;
    uint32_t bIsIn;
    uint32_t bIsEndCall;
    char acLocalIP[16];
    char acRemoteNum[256];
    char acLocalNum[256];
    CALL_S_VIDEO_STREAM_INFO astSvcVideoStreamInfo[7];
} CALL_S_STREAM_INFO;

/* ---- Quality report, event CALL_E_EVT_STATISTIC_QOS ---------------------------------------------------------------
 */

typedef struct CALL_S_STATISTIC_QOS {
    uint32_t ulCallId;
    float fMos; /* 1 to 5, what is heard here */
    float fJitterBufferLoss;
    float fNetLoss;
    float fJitter;
    float fDelay;
    float fRtpLoss;
    float afReserved[2];
    uint32_t ulBytesReceived;
    float fSendMos;
    float fSendLoss;
    float fSendJitter;
    uint32_t aulReserved[2];
    uint32_t ulBytesSent;
    uint32_t ulAbnormalTime;
    uint32_t ulTcErrorCount;
    uint32_t bIsCallEnd;
    char acConfIndex[52];
    uint32_t ulActiveTime;
    uint32_t aulFurther[11];
    char acCodec[352];
} CALL_S_STATISTIC_QOS;

#ifdef __cplusplus
/* The service copies these byte for byte. */
static_assert(sizeof(CALL_S_VIDEO_SETTING) == 1696, "");
static_assert(sizeof(CALL_S_AUX_PRIORITY_SETTING) == 176, "");
static_assert(sizeof(CALL_S_AUX_VIDEO_SETTING) == 3392, "");
static_assert(sizeof(CALL_S_AUDIO_SETTING) == 3612, "");
static_assert(sizeof(CALL_S_SESSION_CAP_INFO) == 776, "");
static_assert(sizeof(CALL_S_MEDIA_CHAN_INFO) == 256, "");
static_assert(sizeof(CALL_S_ACTUAL_CHAN_INFO) == 160, "");
static_assert(sizeof(CALL_S_MEDIA_QOS_INFO) == 184, "");
static_assert(sizeof(CALL_S_CURRENT_STATE_INFO) == 16, "");
static_assert(sizeof(CALL_S_STREAM_INFO) == 2716, "");
static_assert(sizeof(CALL_S_STATISTIC_QOS) == 528, "");
#endif

#endif
