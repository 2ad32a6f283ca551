// What one side of a call can send and receive. Call control fills it before every offer and answer, the signalling
// writes and compares it. Rates are kbit/s; flags are 0 or 1; fields keep the names that the traces print.
#pragma once

#include <array>
#include <cstdint>

namespace zan {

// In the order in which offers, answers and directions list the streams of a call.
enum StreamIndex : uint32_t { stream_audio, stream_video, stream_app, stream_aux, stream_count };

enum StreamDirection : uint32_t { dir_sendrecv, dir_sendonly, dir_recvonly, dir_inactive };

// ---- Sound

// What aulPriority is indexed by.
enum AudioPriority : uint32_t {
    priority_aacld,
    priority_g722_48k,
    priority_g722_56k,
    priority_g722_64k,
    priority_g7221,
    priority_g7222,
    priority_g711a,
    priority_g711u,
    priority_g729,
    priority_g729ab,
    priority_g726,
    priority_ilbc,
    priority_opus,
    priority_dtmf,
    priority_g719,
    priority_g728,
    priority_g7231,
    priority_aaclc,
    priority_qxald,
    priority_amr,
    audio_priority_count,
};

struct AacCapability {
    uint8_t bIsExist = 0;
    uint32_t udwMaxBitRate = 0;
    uint8_t ucProfileLevel = 0;
    uint8_t bFormatType = 0;
    uint16_t uwMaxAl_sduFrames = 0;
    uint16_t uwPayloadType = 0;
    uint8_t bAudioObjectType = 0;
    uint8_t ucAudioObjectType = 0;  // 23 AAC-LD, 2 AAC-LC
    uint8_t bAudioSpecificConfig = 0;
    uint32_t ulAudioSpecificConfig = 0;  // bytes used of the text below, as for the two others
    std::array<uint8_t, 128> aucAudioSpecificConfig{};
    uint8_t bMaxAudioObjects = 0;
    uint8_t ucMaxAudioObjects = 0;
    uint8_t bMuxConfigPresent = 0;
    uint8_t bEP_DataPresent = 0;
    uint8_t bStreamMuxConfig = 0;
    uint32_t ulStreamMuxConfig = 0;
    std::array<uint8_t, 128> aucStreamMuxConfig{};
    uint8_t bErrorProtection_SpecificConfig = 0;
    uint32_t ulErrorProtection_SpecificConfig = 0;
    std::array<uint8_t, 128> aucErrorProtection_SpecificConfig{};
    uint32_t ulPriority = 0;
    uint32_t stereo = 0;
    uint32_t triple = 0;
};

struct G7221Capability {
    uint32_t ulMaxBitRate = 0;
    uint16_t usSampleRate = 0;
    uint16_t usMaxFramesPerPacket = 0;
    uint8_t ucSupportedExtendedModes = 0;
    uint16_t usPayloadType = 0;
};

struct AudioCapability {
    uint8_t bG711Alaw64k = 0, bG711Alaw56k = 0, bG711Ulaw64k = 0, bG711Ulaw56k = 0;
    uint8_t bG722_64k = 0, bG722_56k = 0, bG722_48k = 0;
    uint8_t bG728 = 0, bG7231 = 0, bsilenceSuppression = 0, bG729 = 0, bG729AnnexA = 0;
    uint8_t bG7221Ex = 0, bG7221B24 = 0, bG7221B32 = 0;
    uint8_t bH2833 = 0, bH2833Encry = 0;  // digits as telephone events

    // Frames a packet.
    uint8_t ucG711Alaw64k = 0, ucG711Alaw56k = 0, ucG711Ulaw64k = 0, ucG711Ulaw56k = 0;
    uint8_t ucG722_64k = 0, ucG722_56k = 0, ucG722_48k = 0;
    uint8_t ucG728 = 0, ucmaxal_sduAudioFrames = 0, ucG729 = 0, ucG729AnnexA = 0;

    uint32_t udwH2833PTValue = 0;  // payload type of the telephone events

    uint8_t bAAC = 0;
    uint8_t nAAC = 0;
    std::array<AacCapability, 8> astAAC{};

    uint8_t bQXALD = 0;
    uint32_t udwQXALDMaxBitRate = 0;
    uint16_t uwQXALDSoundTrack = 0;
    uint8_t nQXALDSamplingRate = 0;
    std::array<uint16_t, 3> uwQXALDSamplingRate{};
    uint16_t uwQXALDFrameLen = 0;

    G7221Capability G7221Ex, G7221B24, G7221B32;

    uint8_t bG719 = 0;
    uint8_t ucG719SoundTrack = 0;
    uint8_t ucG719SupportBitRate = 0;
    uint16_t usG719FramesPerPacket = 0;
    uint32_t ulG719MaxBitRate = 0;

    uint8_t bILBC = 0;
    uint16_t usILBCPayloadType = 0;
    uint32_t ulILBCPacketMode = 0;  // ms a frame: 20 or 30
    uint32_t ulILBCMaxBitRate = 0;

    uint8_t bOPUS = 0;
    uint16_t usOPUSPayloadType = 0;
    uint32_t ulOPUSSampleRate = 0;
    uint32_t ulOPUSMaxBitRate = 0;

    uint8_t bRfc2198 = 0;
    uint32_t ulRedPt = 0;
    uint32_t ulRedLevel = 0;

    std::array<uint32_t, audio_priority_count> aulPriority{};  // the smallest comes first in an offer

    uint32_t ulPtime = 0;  // ms a packet, 0: not said
    uint32_t AudioCN = 0;
    uint32_t bAudArqCap = 0, bAudFecCap = 0, bAudFec2Cap = 0;

    uint16_t usRmtMediaPort = 0, usLocalMediaPort = 0;
};

// ---- Picture

// The ways of asking the other encoder for something, over RTCP.
struct RtcpFeedback {
    uint8_t bSupportFir = 0, bSupportTmmbr = 0, bSupportPli = 0;
};

struct H263Capability {
    uint8_t bFlag = 0;
    uint8_t bTemporalSpatialTradeOfCapability = 0, bAdvancedIntraCodingMode = 0, bDeblockingFilterMode = 0;
    uint8_t bImprovedPBFramesMode = 0, bFullPictureFreeze = 0, bPartialPictureFreezeAndRelease = 0;
    uint8_t bResizingPartPicFreezeAndRelease = 0, bFullPictureSnapshot = 0, bPartialPictureSnapshot = 0;
    uint8_t bAlternateInterVLCMode = 0, bModifiedQuanizationMode = 0;
    uint8_t ucMPI = 0;  // 29.97 / MPI pictures a second
    uint32_t udwMaxBitRate = 0;
    uint8_t ucRoleLabel = 0;
    RtcpFeedback stRtcpfbCcmCap;
    uint16_t uwPayloadType = 0;
    uint32_t ulPriority = 0;
};

struct H264Capability {
    uint8_t bIsExist = 0;
    uint8_t profile = 0;  // 66 baseline, 77 main, 100 high, 80 scalable
    uint16_t level = 0;   // level_idc
    uint16_t uwPayloadType = 0;
    uint8_t ucFrameRate = 0;
    uint32_t bHasCustomMaxMBPS = 0, nCustomMaxMBPS = 0;  // macroblocks a second
    uint32_t bHasCustomMaxFS = 0, nCustomMaxFS = 0;      // macroblocks a picture
    uint32_t bHasCustomMaxBR_CPB = 0, nCustomMaxBR_CPB = 0;
    uint32_t bHasMaxStaticMBPS = 0, nMaxStaticMBPS = 0;
    uint32_t udwMaxBitRate = 0;
    uint8_t ucRoleLabel = 0;
    RtcpFeedback stRtcpfbCcmCap;
    uint8_t bPktMode = 0;
    uint32_t ulPriority = 0;
};

struct H263CustomCapability {
    uint16_t maxCustomPictureWidth = 0, maxCustomPictureHeight = 0;
    uint16_t minCustomPictureWidth = 0, minCustomPictureHeight = 0;
    uint32_t FrameRate = 0;  // 0: an empty entry
    uint8_t bAnyPixelAspectRate = 0;
    uint8_t bExtendedPAR = 0;
    uint16_t nExtendedPARNum = 0;
    std::array<std::array<uint8_t, 2>, 256> pExtendedPAR{};
    uint32_t udwMaxBitRate = 0;
    uint8_t ucRoleLabel = 0;
    RtcpFeedback stRtcpfbCcmCap;
    uint16_t uwPayloadType = 0;
    std::array<uint32_t, 14> pPixelAspectCode{};
    uint8_t bPixelAspectCode = 0, nPixelAspectCodeNum = 0;
    uint32_t ulPriority = 0;
};

struct SvcLayerCapability {
    uint32_t ulId = 0;
    uint32_t ulFlag = 0;
};

struct SvcCapability {
    uint8_t bIsExist = 0;
    uint32_t ulBandWidth = 0;
    std::array<SvcLayerCapability, 10> astLayer{};
};

struct VideoOptions {
    uint32_t bSendLargerCameraView = 0, bRecvLargerCameraVide = 0;
    uint32_t bAntiLostPackets = 0, bSuperAntiLostPackets = 0;
    uint32_t bSEC20SuperAntiLostPackets = 0, bSEC30SuperAntiLostPackets = 0;
    uint32_t bSvcVideo = 0, bH263MultiPic = 0, bAnnexLW = 0;
    uint32_t bDeblockingFilterMode = 0, bModifiedQuantizationMode = 0;
    uint32_t bFollowReflash = 0, bReturnFlag = 0, bVidArqCap = 0, bVidFecCap = 0;
    uint32_t bTIPVideo = 0, bTIPCodCap = 0, bTipStreamFlag = 0, bMultiPic = 0;
    uint8_t ucAuxInPic = 0, ucLocmainInPic = 0;
    uint32_t bExtendAntiLostPackets = 0;
};

struct H264EcCapability {
    uint8_t bIsExist = 0;
    uint8_t ucPayLoad = 0;
    uint16_t usLevel = 0;
    uint8_t ucSendcount = 0, ucRecvcount = 0;
    RtcpFeedback stRtcpfbCcmCap;
};

// One direction of one picture.
struct VideoCapability {
    uint8_t bH261Cif = 0, bH261Qcif = 0;
    uint32_t udwH261MaxBitRate = 0;
    uint32_t udwMaxBitRate = 0;
    std::array<H263Capability, 5> H263Caps{};  // SQCIF, QCIF, CIF, 4CIF, 16CIF
    std::array<H264Capability, 4> H264Caps{};
    uint8_t ucMpeg4 = 0;  // the further codec: its profile, level and rate
    uint16_t usMpeg4Level = 0;
    uint32_t udwMpeg4MaxBitRate = 0;
    uint8_t bMpeg4 = 0;
    VideoOptions VideoOptionCaps;
    std::array<H263CustomCapability, 8> H263CustomPictureCaps{};
    SvcCapability stSvc;
    H264EcCapability H264EcCaps;
    uint32_t udwVideoRole = 0;
    uint32_t nRfc = 0;  // 2190 or 2429: how H.263 is packed
    uint16_t usMediaPort = 0;
    uint32_t enVideoOrient = 0;
};

// ---- The rest

struct DataCapability {
    uint8_t bRdc = 0, bT120 = 0, bSeparateLANStack = 0, bT140 = 0;
    uint32_t ulDevStatusValue = 0;
    uint32_t udwT120MaxBitRate = 0;
    uint16_t usRdcPayload = 0;
    uint16_t usLocalMediaPort = 0, usRmtMediaPort = 0;
};

struct FecCapability {
    uint32_t bFecSupportVideo = 0, bFecSupportAudio = 0, bFecSupportAux = 0;
    uint32_t bFecScheme = 0, ulFecSchemeOidLen = 0;
    std::array<char, 128> acFecSchemeOid{};
    uint32_t enFecFormat = 0;
    uint8_t ucFecRfc2733FormatValue = 0;
    uint32_t bFecSupportForwardShift = 0, ulFecForwardShift = 0;
};

// The channel over which the right to present is asked for.
struct BfcpCapability {
    uint32_t ulTransType = 0;  // 1 UDP, 2 TCP, 4 TLS
    uint32_t ulRole = 0;
    uint32_t ulSetup = 0;
};

// ---- The outcome of a comparison

struct PA_S_CAP_SET {
    AudioCapability AudioCaps;
    VideoCapability VideoCaps;
    VideoCapability SecondVideoCaps;
    DataCapability DataCaps;
};

// Call control may take codecs out of the common set: what remains there is what the call uses.
struct PA_S_CAP_RESULT {
    PA_S_CAP_SET stRemote;
    PA_S_CAP_SET stLocal;
    PA_S_CAP_SET stCommon;
    uint32_t ulBandWidth = 0;                              // of the session, 0: not said
    std::array<uint32_t, stream_count> enDir{0, 3, 3, 3};  // StreamDirection, as this side sees it
    BfcpCapability stBfcp;
    uint8_t bRemoteBfcp = 0;  // the far end offers a presentation channel
    SvcCapability stSvc;
    uint32_t bIsAnswer = 0;  // this side answered the far end's offer
    uint32_t bSrtp = 0;      // media is encrypted
    uint32_t bRemoteKeyChanged = 0;
    uint16_t usRemoteAuxPort = 0;
    std::array<uint32_t, 5> aulSipWords{};       // for the client's record, as the client knows them
    uint8_t ucUserInput = 0, ucUserInputPt = 0;  // H.323: bit 0 H.245, 3 tones, 5 telephone events
};

}  // namespace zan
