// Shows a client what a side of the call can do.

#include <algorithm>
#include <bit>

#include "calls/media/codec_catalogue.h"
#include "calls/media/user_caps.h"
#include "common/protocol.h"

namespace zan {

namespace {

void show(CALL_S_USER_CAP_SET& set, codec::Audio codec, uint32_t bandwidth) {
    set.abAudio[codec] = 1;
    set.aulAudioBandwidth[codec] = bandwidth;
}

void show_aac(const AudioCapability& audio, CALL_S_USER_CAP_SET& set) {
    constexpr uint8_t low_delay = 23;
    constexpr uint8_t low_complexity = 2;
    set.ucAACNum = std::min<uint8_t>(audio.nAAC, audio.astAAC.size());
    for (size_t i = 0; i < set.ucAACNum; ++i) {
        const AacCapability& entry = audio.astAAC[i];
        set.astAAC[i] = std::bit_cast<CALL_S_AAC_CAP>(entry);
        if (entry.ucAudioObjectType != low_delay && entry.ucAudioObjectType != low_complexity) continue;
        const codec::Audio codec = entry.ucAudioObjectType == low_delay ? codec::AACLD : codec::AACLC;
        show(set, codec, std::max(set.aulAudioBandwidth[codec], entry.udwMaxBitRate));
    }
}

// One of its modes remains: the best known first.
void show_g7221(const AudioCapability& audio, CALL_S_USER_CAP_SET& set) {
    enum Mode : size_t { extended, at_24k, at_32k };
    const auto keep = [&](Mode mode, const G7221Capability& from, uint32_t bandwidth) {
        set.abG7221[mode] = 1;
        set.astG7221[mode] = {from.ulMaxBitRate,
                              from.usSampleRate,
                              from.usMaxFramesPerPacket,
                              from.usPayloadType,
                              from.ucSupportedExtendedModes,
                              {}};
        show(set, codec::G7221, bandwidth);
    };
    if (audio.bG7221B32)
        keep(at_32k, audio.G7221B32, 32);
    else if (audio.bG7221Ex)
        keep(extended, audio.G7221Ex, audio.G7221Ex.ulMaxBitRate);
    else if (audio.bG7221B24)
        keep(at_24k, audio.G7221B24, 24);
}

void show_qxald(const AudioCapability& audio, CALL_S_USER_CAP_SET& set) {
    constexpr uint32_t factors[] = {320, 640, 800, 1280};
    const auto first_rate = std::ranges::find_if(audio.uwQXALDSamplingRate, [](uint16_t rate) { return rate != 0; });
    const auto mode = static_cast<size_t>(first_rate - audio.uwQXALDSamplingRate.begin());
    const uint16_t value = audio.uwQXALDFrameLen;
    set.usQXALD = mode < audio.uwQXALDSamplingRate.size() ? static_cast<uint16_t>((mode + 1) * 16) : value;
    show(set, codec::QXALD, value * factors[mode]);
}

void show_audio(const AudioCapability& audio, CALL_S_USER_CAP_SET& set) {
    if (audio.bG711Alaw64k || audio.bG711Alaw56k) show(set, codec::G711A, 64);
    if (audio.bG711Ulaw64k || audio.bG711Ulaw56k) show(set, codec::G711U, 64);
    if (audio.bG722_48k) show(set, codec::G722_48K, 48);
    if (audio.bG722_56k) show(set, codec::G722_56K, 56);
    if (audio.bG722_64k) show(set, codec::G722_64K, 64);
    if (audio.bG7231) show(set, codec::G7231, 6300);
    if (audio.bG728) show(set, codec::G728, 16);
    if (audio.bG729) show(set, codec::G729, 8);
    if (audio.bG729AnnexA) show(set, codec::G729AB, 8);
    if (audio.bAAC) show_aac(audio, set);
    if (audio.bQXALD) show_qxald(audio, set);
    show_g7221(audio, set);
    if (audio.bILBC) {
        set.stILBC = {1, audio.usILBCPayloadType, audio.ulILBCPacketMode, audio.ulILBCMaxBitRate};
        show(set, codec::ILBC, audio.ulILBCMaxBitRate);
    }
    if (audio.bOPUS) {
        set.stOPUS = {1, audio.usOPUSPayloadType, audio.ulOPUSSampleRate, audio.ulOPUSMaxBitRate};
        show(set, codec::OPUS, audio.ulOPUSMaxBitRate);
    }
    set.fec = audio.bAudFecCap;
    set.fec2 = audio.bAudFec2Cap;
}

void show_digits(uint32_t protocol, const AudioCapability& audio, const PA_S_CAP_RESULT& result,
                 CALL_S_USER_CAP_SET& set) {
    if (protocol == protocol_sip) {
        set.inband = 1;
        set.rfc2833 = audio.bH2833;
        set.rfc2833pt = audio.udwH2833PTValue;
        return;
    }
    set.H245 = result.ucUserInput & 1;
    set.inband = result.ucUserInput >> 3 & 1;
    set.rfc2833 = result.ucUserInput >> 5 & 1;
    set.rfc2833pt = result.ucUserInputPt;
}

}  // namespace

CALL_S_USER_CAP_SET user_caps_from(uint32_t protocol, const PA_S_CAP_SET& caps, const PA_S_CAP_RESULT& result) {
    CALL_S_USER_CAP_SET set{};
    show_audio(caps.AudioCaps, set);
    show_digits(protocol, caps.AudioCaps, result, set);
    if (protocol == protocol_sip) std::ranges::copy(result.aulSipWords, set.aulSip);
    return set;
}

}  // namespace zan
