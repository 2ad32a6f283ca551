// What a call may offer of sound, as the signalling stacks want to hear it.

#include <algorithm>
#include <bit>

#include "calls/media/caps_to_adapter.h"
#include "calls/media/codec_catalogue.h"
#include "config/regions.h"

namespace zan {

namespace {

constexpr uint16_t extended_frames[] = {96, 96, 112};  // of the three modes of G.722.1

// The three records of the call have no rate of their own that is read here: their place decides
// it, 24, 32 and 48 kbit/s in this order. Changing the order on either side would offer a mode
// under the wrong rate.
void offer_g7221(const CALL_S_AUDIO_SETTING& from, AudioCapability& to) {
    struct Mode {
        uint8_t& is_offered;
        G7221Capability& details;
        uint32_t bit_rate;
        uint16_t sample_rate;  // kHz
    };
    // The first two members are references into the offer, so writing to a row fills the offer
    // itself. Each row needs its counterpart at the same place in extended_frames.
    Mode modes[] = {
        {to.bG7221B24, to.G7221B24, 24, 16}, {to.bG7221B32, to.G7221B32, 32, 16}, {to.bG7221Ex, to.G7221Ex, 48, 32}};
    for (size_t i = 0; i < std::size(modes); ++i) {
        const CALL_S_G7221_SETTING& setting = from.astG7221[i];
        modes[i].is_offered = setting.bIsExist != 0;
        // The details are written for a mode that is off as well; only the flag tells whether it
        // is offered.
        modes[i].details = {modes[i].bit_rate, modes[i].sample_rate, 1, static_cast<uint8_t>(extended_frames[i]),
                            static_cast<uint16_t>(setting.ulPayloadType)};
    }
}

void offer_aac(const CallCapabilities& from, AudioCapability& to) {
    // The records are copied byte for byte, which needs equal sizes. The check can't see the order
    // of the fields: moving one in only one of the two types would still compile and mix up the
    // values.
    static_assert(sizeof(AacCapability) == sizeof(CALL_S_AAC_CAP));
    // The count is capped at what the offer can hold, and a count of 0 leaves AAC out.
    to.nAAC = static_cast<uint8_t>(std::min<uint32_t>(from.audio.ulAACNum, to.astAAC.size()));
    to.bAAC = to.nAAC > 0;
    for (size_t i = 0; i < to.nAAC; ++i) {
        to.astAAC[i] = std::bit_cast<AacCapability>(from.audio.astAAC[i]);
        // Only a record with object type 23 takes the priority of AACLD. Others keep the value
        // that came with the copied bytes.
        if (to.astAAC[i].ucAudioObjectType == 23) to.astAAC[i].ulPriority = from.audio_priority[codec::AACLD];
    }
}

}  // namespace

AudioCapability audio_offer(const CallCapabilities& capabilities, const MediaSettings& settings) {
    const CALL_S_AUDIO_SETTING& audio = capabilities.audio;
    // A codec needs both its bit and a priority other than not_offered. This is how
    // order_audio_for_bandwidth can silence a codec without touching the bits.
    const auto offered = [&](codec::Audio codec) -> uint8_t {
        return (audio.ulEnable >> codec & 1) && capabilities.audio_priority[codec] != not_offered;
    };

    AudioCapability offer;
    offer.bG711Alaw64k = offered(codec::G711A);
    offer.bG711Ulaw64k = offered(codec::G711U);
    offer.bG722_48k = offered(codec::G722_48K);
    offer.bG722_56k = offered(codec::G722_56K);
    offer.bG722_64k = offered(codec::G722_64K);
    offer.bG728 = offered(codec::G728);
    offer.bG7231 = offered(codec::G7231);
    offer.bG729 = offered(codec::G729);
    offer.bG729AnnexA = offered(codec::G729AB);
    if (offered(codec::G7221)) offer_g7221(audio, offer);
    if (offered(codec::AACLD) || offered(codec::AACLC)) offer_aac(capabilities, offer);
    // The bit alone isn't enough for iLBC and Opus: their payload types come from the detail
    // record, so without one there is no number to offer them under.
    if (offered(codec::ILBC) && audio.stILBC.bIsExist) {
        offer.bILBC = 1;
        offer.usILBCPayloadType = audio.stILBC.usPayloadType;
        offer.ulILBCPacketMode = audio.stILBC.ulMode;
        offer.ulILBCMaxBitRate = audio.stILBC.ulMaxBitRate;
    }
    if (offered(codec::OPUS) && audio.stOPUS.bIsExist) {
        offer.bOPUS = 1;
        offer.usOPUSPayloadType = audio.stOPUS.usPayloadType;
        offer.ulOPUSSampleRate = audio.stOPUS.ulMode;
        offer.ulOPUSMaxBitRate = audio.stOPUS.ulMaxBitRate;
    }
    offer.bH2833 = audio.bTelephoneEvent != 0;
    offer.udwH2833PTValue = audio.ulTelephoneEventPt;
    // From here to the error correction flags the values come from the settings passed in, not
    // from the copy that the call holds.
    offer.bRfc2198 = settings.redundancy.enable != 0;
    offer.ulRedPt = settings.redundancy.pt;
    offer.ulRedLevel = settings.redundancy.level;
    offer.ulPtime = settings.packet_time;
    offer.bAudArqCap = settings.audio_arq;
    offer.bAudFecCap = settings.audio_fec;
    offer.bAudFec2Cap = settings.audio_fec2;
    // The whole table is handed over, including priorities of codecs that aren't offered, so it
    // must be read together with the flags above.
    offer.aulPriority = capabilities.audio_priority;
    return offer;
}

}  // namespace zan
