// A call copies what it may offer when it is created: later changes of the settings concern the next call.

#include "calls/media/caps_from_config.h"

#include <algorithm>

#include "calls/call_media.h"
#include "calls/media/codec_catalogue.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Ties a codec's number in the call's capabilities to its entry in the settings. The loops that
// switch codecs on and rank them walk this table, so a codec without a row gets neither from them.
struct ConfiguredCodec {
    codec::Audio codec;
    CodecIndex entry;
};

// The list of the settings has one entry for G.729; whether it stands for the variant with pauses is decided below.
constexpr ConfiguredCodec configured_codecs[] = {
    {codec::AACLD, codec_aac_ld},      {codec::G722_48K, codec_g722_48k}, {codec::G722_56K, codec_g722_56k},
    {codec::G722_64K, codec_g722_64k}, {codec::G7221, codec_g7221},       {codec::G7222, codec_g7222},
    {codec::G711A, codec_pcma},        {codec::G711U, codec_pcmu},        {codec::G729AB, codec_g729},
    {codec::ILBC, codec_ilbc},         {codec::OPUS, codec_opus},
};

// The codec's number is the place of its bit in ulEnable, and audio_offer shifts by the same
// number to read it. Numbers must stay below 32; the catalogue has twenty.
constexpr uint32_t bit(codec::Audio codec) { return 1U << codec; }

// A codec that is switched on but stands in no list comes last. The lists for low bandwidths are meant to leave
// codecs out.
uint32_t position(const CodecEntry& entry, BandwidthLevel level) {
    // The level picks one of the entry's lists. At normal bandwidth not_offered turns into
    // audio_count, so the codec is still offered. At the lower levels not_offered is passed on,
    // and audio_offer then drops the codec although its bit is set.
    const uint32_t order = entry.order[level];
    return level == bandwidth_normal && order == not_offered ? codec::audio_count : order;
}

// Fills one AAC record and sets the count to 1, which is what offer_aac goes by later. It runs
// only when the bit of AACLD is set.
void copy_aac(const MediaSettings& settings, CALL_S_AUDIO_SETTING& audio) {
    const AacSettings& from = settings.aac;
    CALL_S_AAC_CAP& to = audio.astAAC[0];
    audio.ulAACNum = 1;
    to.bIsExist = 1;
    to.ulMaxBitRate = from.max_bit_rate;
    to.ucProfileLevel = static_cast<uint8_t>(from.profile_level);
    to.bFormatType = static_cast<uint8_t>(from.format_type);
    to.usPayloadType = settings.codecs[codec_aac_ld].payload_type;
    to.bAudioObjectType = from.has_object_type;
    to.ucAudioObjectType = from.object_type;
    to.bMuxConfigPresent = from.has_mux_config;
    to.bEP_DataPresent = from.ep_data;
    to.bStreamMuxConfig = from.has_stream_mux_config;
    // The length is capped at the size of the target array, so that whoever reads that many bytes
    // stays inside it. The copy below takes the whole source range whatever the length says, so
    // that range has to fit.
    to.ulStreamMuxConfig = std::min<uint32_t>(from.stream_mux_config_length, sizeof(to.aucStreamMuxConfig));
    std::ranges::copy(from.stream_mux_config, to.aucStreamMuxConfig);
}

// The order matters: first the bits are collected, then G.729 is swapped, and then the bits decide
// which codecs get their details.
void copy_audio(const MediaSettings& settings, CallCapabilities& capabilities) {
    CALL_S_AUDIO_SETTING& audio = capabilities.audio;
    for (const auto& [codec, index] : configured_codecs) {
        const CodecEntry& entry = settings.codecs[index];
        // Codecs that are off get a priority too. Readers have to look at the bit and the priority
        // together, as audio_offer does.
        capabilities.audio_priority[codec] = position(entry, bandwidth_normal);
        if (entry.enabled && entry.supported) audio.ulEnable |= bit(codec);
    }
    // With pauses left out of the sound, plain G.729 stands in for its variant that has a way of its own to do so.
    if (settings.vad && (audio.ulEnable & bit(codec::G729AB))) {
        // One bit is exchanged for the other, so the two variants are never both on after this.
        // With the catalogue's numbers 8 and 9, a mask of 0x200 becomes 0x100. Plain G.729 has no
        // row in the table and would otherwise be left without a priority from the settings.
        audio.ulEnable = (audio.ulEnable & ~bit(codec::G729AB)) | bit(codec::G729);
        capabilities.audio_priority[codec::G729] = capabilities.audio_priority[codec::G729AB];
    }

    if (audio.ulEnable & bit(codec::AACLD)) copy_aac(settings, audio);
    if (audio.ulEnable & bit(codec::ILBC)) {
        const CodecEntry& ilbc = settings.codecs[codec_ilbc];
        // The highest bit rate follows from the frame length: 20 ms gives 15 kbit/s, and any other
        // mode is taken as 30 ms and gives 13.
        audio.stILBC = {1, ilbc.payload_type, ilbc.mode, ilbc.mode == 20 ? 15U : 13U};
    }
    if (audio.ulEnable & bit(codec::OPUS)) {
        const CodecEntry& opus = settings.codecs[codec_opus];
        // The rate is multiplied by 1000, so 48 in the settings becomes 48000 here. audio_offer
        // hands ulMode on as the sample rate.
        audio.stOPUS = {1, opus.payload_type, opus.sample_rate * 1000, 0};
    }
    // All modes are switched on with the same payload type; offer_g7221 adds the bit rate that
    // tells them apart.
    if (audio.ulEnable & bit(codec::G7221))
        for (CALL_S_G7221_SETTING& mode : audio.astG7221) mode = {1, settings.codecs[codec_g7221].payload_type, 0};

    audio.bDtmf = 1;
    // Only the flag depends on the mode. The payload type below is filled in any case, so its
    // presence doesn't mean that events are offered.
    audio.bTelephoneEvent = settings.dtmf_mode == 1 || settings.dtmf_mode == 2;
    audio.ulTelephoneEventPt = settings.codecs[codec_telephone_event].payload_type;
    audio.bConstantBitRate = settings.audio_cbr;
}

}  // namespace

// The priorities set here are those for normal bandwidth. The floor control parameters aren't part
// of the settings passed in, so the caller has to add them.
CallCapabilities capabilities_from(const MediaSettings& settings, uint32_t max_bandwidth) {
    CallCapabilities capabilities;
    capabilities.total_bandwidth = max_bandwidth;
    capabilities.aux_enabled = settings.data_enabled;
    copy_audio(settings, capabilities);
    return capabilities;
}

// Only priorities change, never the enable bits. As they are worked out from the settings each
// time, a codec that was left out at a low bandwidth comes back when this runs again with a higher
// one.
void order_audio_for_bandwidth(const MediaSettings& settings, uint32_t bandwidth, CallCapabilities& capabilities) {
    const uint32_t lower = settings.lower_bandwidth;
    const uint32_t lowest = settings.lowest_bandwidth;
    if (lower == 0 || lowest == 0) return;

    BandwidthLevel level = bandwidth_normal;
    // With thresholds of 128 and 64, a bandwidth of 100 or 128 is lower, 64 is lowest and 200 is
    // normal. A bandwidth of 0 meets neither condition and stays normal.
    if (bandwidth > lowest && bandwidth <= lower) level = bandwidth_lower;
    if (bandwidth > 0 && bandwidth <= lowest) level = bandwidth_lowest;
    for (const auto& [codec, entry] : configured_codecs)
        capabilities.audio_priority[codec] = position(settings.codecs[entry], level);
    // Plain G.729 has no row in the table, so it follows its variant here, whichever of the two is
    // switched on.
    capabilities.audio_priority[codec::G729] = capabilities.audio_priority[codec::G729AB];
}

void CallBasicCopyGlobalMediaCap(CALL_S_BASIC_CALL& call) {
    const MediaSettings* settings = CallConfigGetMediaCfg(call.account);
    const CallSettings* limits = CallConfigGetCallRegion(call.account);
    // Without settings the call keeps the capabilities it had, and the caller learns of it only
    // through the log.
    if (!settings || !limits) {
        LOG_ERROR("Global config null, Call ID(0x%x)", call.ulCallID);
        return;
    }
    call.media.capabilities = capabilities_from(*settings, limits->max_bandwidth);
    const CALL_S_CFG_BFCP_PARAM& bfcp = CallConfigGetBfcpCfg(call.account)->parameters;
    // This has to follow the assignment of the capabilities, which replaces the whole record and
    // would wipe it out.
    call.media.capabilities.bfcp = {bfcp.trans_type, bfcp.floor_ctrl, bfcp.setup};
    // The smaller limit wins: a video rate of 4096 under a call limit of 1920 gives 1920.
    call.media.peer_bandwidth = std::min(settings->video.data_rate.data_rate, limits->max_bandwidth);
}

}  // namespace zan
