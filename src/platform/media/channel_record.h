// One direction of one stream as it was negotiated: filled by the signalling side, completed by call control, run by
// the media engine. Plain values: copy it, compare it with ==.
#pragma once

#include <array>
#include <cstdint>

#include "common/stream_offer.h"

namespace zan::media {

enum Direction : uint32_t { receive = 0, send = 1, send_receive = 2 };

enum AddressFamily : uint32_t { no_address = 0, ipv4 = 2, ipv6 = 23 };

struct MediaAddress {
    uint32_t uiFamily = no_address;
    std::array<char, 44> acAddr{};  // text, ends with NUL
    uint16_t usRtpPort = 0;
    uint16_t usRtcpPort = 0;  // 0: the port after usRtpPort

    bool operator==(const MediaAddress&) const = default;
};

struct AudioParams {
    const Codec* codec = &codec_named("G711U");
    uint32_t uiPayloadType = 0;
    uint32_t uiPacketTime = 20;             // ms a packet: 10, 20, 30, 40 or 60
    uint32_t uiBitRate = 0;                 // bit/s for codecs with a choice, 0: the codec's usual rate
    uint32_t uiTelephoneEventPt = 0;        // 0: none agreed, digits go out as tones
    uint32_t uiTelephoneEventClock = 8000;  // Hz
    uint32_t bOpusFec = 0;
    uint32_t bOpusDtx = 0;
    uint32_t bConstantBitRate = 0;
    uint32_t bCompatible = 0;
    MediaAddress stRemoteAddr{};
    MediaAddress stLocalAddr{};

    bool operator==(const AudioParams&) const = default;
};

struct DecodePayload {
    const Codec* codec = &codec_named("H264");
    uint16_t usPayloadType = 0;
    uint16_t usProfile = 0;
    uint16_t usLevel = 0;
    uint32_t uiFrameWidth = 0;
    uint32_t uiFrameHeight = 0;
    uint32_t uiFrameRate = 0;

    bool operator==(const DecodePayload&) const = default;
};

struct ResolutionStep {
    uint32_t uiFrameWidth = 0;
    uint32_t uiFrameHeight = 0;
    uint32_t uiFrameRate = 0;
    uint32_t uiMinFrameRate = 0;
    uint32_t uiMaxBitRate = 0;
    uint32_t uiMinBitRate = 0;

    bool operator==(const ResolutionStep&) const = default;
};

struct SvcLayer {
    uint32_t uiSsrc = 0;
    uint32_t uiFrameWidth = 0;
    uint32_t uiFrameHeight = 0;
    uint32_t uiFrameRate = 0;

    bool operator==(const SvcLayer&) const = default;
};

struct VideoParams {
    uint32_t enVideoStreamSrcType = 1;  // 1 ordinary, 3 the wireless presentation
    const Codec* codec = &codec_named("H264");
    uint32_t uiPayloadType = 0;
    uint32_t bIsVideoPreview = 0;
    uint8_t h264profile = 0;
    uint16_t h264level = 0;  // level_idc
    uint32_t uiFrameWidth = 0;
    uint32_t uiFrameHeight = 0;
    uint32_t uiMinDataRate = 0;  // kbit/s
    uint32_t uiMaxDataRate = 0;
    uint32_t uiFrameRate = 0;
    uint32_t uiMinFrameRate = 0;
    uint32_t bRtcpFir = 0;  // the two ways of asking for a key frame
    uint32_t bRtcpPli = 0;
    uint32_t ulAuxEncFormatCap = 0;
    MediaAddress stRemoteAddr{};
    MediaAddress stLocalAddr{};
    std::array<DecodePayload, 18> astDecodePt{};
    uint16_t usPtNum = 0;
    uint32_t uiAdjNum = 0;
    std::array<ResolutionStep, 4> astResolutionAdj{};
    uint32_t enPacketMode = 0;
    uint32_t bCustomMaxFs = 0;
    uint16_t usMaxFs = 0;  // macroblocks
    uint32_t uiOrient = 0;
    uint32_t uiOrientAngle = 0;
    uint32_t bSenderAux = 0;
    uint32_t bPeerIsMCU = 0;
    uint32_t bPeerIsVantorx0 = 0;
    uint32_t bSvc = 0;
    uint32_t uiSvcCount = 0;
    std::array<SvcLayer, 4> astSvc{};
    uint32_t bRtcpTmmbr = 0;  // the two ways of telling a rate to the sender
    uint32_t bRtcpRemb = 0;
    uint32_t bAutoAdjSpeedEnabled = 0;
    uint32_t uiComplexityCtrl = 0;
    uint32_t uiFirRspInterval = 0;
    uint32_t uiPictureMode = 0;
    uint32_t uiCaptureFrameSlice = 0;

    bool operator==(const VideoParams&) const = default;
};

struct ChannelRecord {
    uint32_t enMediaType = audio;
    uint32_t enDir = receive;
    uint32_t bEncrypted = 0;
    uint32_t bSrtpEncrypted = 0;
    uint32_t uiBandwidth = 0;     // kbit/s
    uint32_t bIsVirtualChan = 0;  // opened, never started
    uint32_t uiEncryptBandwidth = 0;
    uint32_t uiAsBandwidth = 0;  // the peer's limit, 0 none
    uint32_t uiCallBandwidth = 0;
    AudioParams stAudioParams;  // for audio
    VideoParams stVideoParams;  // for both kinds of video

    bool operator==(const ChannelRecord&) const = default;
};

// The key of one direction: the peer's for receive, our own for send.
enum CryptoType : uint32_t { no_crypto = 0, h235 = 1, srtp = 2 };

enum CryptoSuite : uint32_t {
    aes_cm_128_hmac_sha1_80 = 0,
    aes_cm_128_hmac_sha1_32 = 1,
    aes_256_cm_hmac_sha1_80 = 2,
    aes_256_cm_hmac_sha1_32 = 3,
};

struct CryptoRecord {
    uint32_t enCryptoType = no_crypto;
    uint32_t enSuite = aes_cm_128_hmac_sha1_80;
    uint32_t uiKeyLength = 0;  // bytes of key and salt together: 30, or 46 for the 256-bit suites
    std::array<uint8_t, 64> aucKey{};
    uint32_t uiMkiLength = 0;  // 0: packets carry no key index
    std::array<uint8_t, 16> aucMki{};

    bool operator==(const CryptoRecord&) const = default;
};

}  // namespace zan::media
