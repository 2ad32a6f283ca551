#include "calls/media/offered_sound.h"

#include <algorithm>

#include "common/sound_rates.h"
#include "config/regions.h"

namespace zan {

namespace {

constexpr const Codec &with_pauses = codec_named("G729AB"), &without_pauses = codec_named("G729"),
                      &ilbc = codec_named("ILBC"), &opus = codec_named("OPUS");

// The mode is that of clients' records: milliseconds of a frame of iLBC, Hz of Opus.
Format format_of(const Codec& codec, uint32_t payload_type, uint32_t mode = 0, uint32_t bit_rate = 0) {
    Format format{&codec, payload_type, std::string(codec.parameters), {}, 0, bit_rate};
    if (&codec == &ilbc && mode != 20) format.parameters = "mode=30";
    if (&codec == &opus) format.sample_rate = mode;
    return format;
}

bool is_sound_on_the_wire(const Codec& codec) { return codec.kind == CodecKind::sound && !codec.name.empty(); }

// The settings have one entry for G.729. With pauses left out of the sound the plain codec stands in for its variant
// that has a way of its own to do so.
const CodecSetting* setting_of(const Codec& codec, const MediaSettings& settings) {
    if (&codec == (settings.vad ? &with_pauses : &without_pauses)) return nullptr;
    return &settings.codecs[&codec == &without_pauses ? with_pauses : codec];
}

// A codec that is switched on but stands in no list comes last. The lists for low bandwidths are meant to leave
// codecs out.
uint32_t position(const CodecSetting& setting, BandwidthLevel level) {
    const uint32_t order = setting.order[level];
    return level == bandwidth_normal && order == not_offered ? sound_codec_count : order;
}

void set_priorities(const MediaSettings& settings, BandwidthLevel level, SoundPriorities& priorities) {
    for (const Codec& codec : codecs)
        if (codec.kind == CodecKind::sound && codec.choice != Choice::fixed)
            priorities[codec.number] = position(settings.codecs[codec], level);
}

}  // namespace

uint32_t sound_rate(const MediaSettings& settings) {
    constexpr uint32_t usual = 16000;
    for (const uint32_t rate : {settings.clock_rate, settings.codecs[opus].mode * 1000})
        if (is_sound_rate(rate)) return rate;
    return usual;
}

StreamOffer offered_sound(const MediaSettings& settings) {
    StreamOffer offer;
    for (const Codec& codec : codecs) {
        if (!is_sound_on_the_wire(codec)) continue;
        const CodecSetting* setting = setting_of(codec, settings);
        if (!setting || !setting->enabled || !setting->supported) continue;
        const uint32_t mode = &codec == &opus ? sound_rate(settings) : setting->mode;
        const uint32_t bit_rate = &codec != &ilbc ? 0 : mode == 20 ? 15 : 13;
        offer.formats.push_back(format_of(codec, setting->payload_type, mode, bit_rate));
        // All that the codec says of itself is that its packets are to make up for lost ones.
        if (&codec == &opus && !settings.audio_fec2) offer.formats.back().parameters.clear();
    }
    if (settings.digit_mode == DigitMode::events || settings.digit_mode == DigitMode::events_too)
        offer.formats.push_back(digit_events(settings.codecs[codec_named("DTMF")].payload_type));
    if (settings.vad) offer.formats.push_back({&codec_named("CN"), codec_named("CN").payload_type});
    if (const CALL_S_CFG_REDUNDANCY& red = settings.redundancy; red.enable)
        offer.formats.push_back(repeated_packets(red.pt ? red.pt : codec_named("RED").payload_type,
                                                 codec_named("G711A").payload_type, std::clamp(red.level, 1u, 3u)));
    offer.constant_bit_rate = settings.audio_cbr;
    return offer;
}

StreamOffer offered_sound(const CALL_S_AUDIO_SETTING& wish) {
    StreamOffer offer;
    const CALL_S_G7221_SETTING* g7221 = wish.astG7221;  // one for each of its rows
    for (const Codec& codec : codecs) {
        if (!is_sound_on_the_wire(codec)) continue;
        const bool is_g7221 = codec.number == codec_named("G7221").number;
        const CALL_S_G7221_SETTING* mode = is_g7221 ? g7221++ : nullptr;
        const CALL_S_DYNAMIC_AUDIO_CAP* details = &codec == &ilbc   ? &wish.stILBC
                                                  : &codec == &opus ? &wish.stOPUS
                                                                    : nullptr;
        if (!(wish.ulEnable >> codec.number & 1)) continue;
        if (details && details->bIsExist)
            offer.formats.push_back(format_of(codec, details->usPayloadType, details->ulMode, details->ulMaxBitRate));
        else if (mode && mode->bIsExist)
            offer.formats.push_back(format_of(codec, mode->ulPayloadType));
        else if (!details && !mode)
            offer.formats.push_back(format_of(codec, codec.payload_type));
        // Both kinds of G.729 share a payload type: who takes pauses as well says nothing of them.
        if (&codec == &without_pauses && wish.ulEnable >> with_pauses.number & 1) offer.formats.back().parameters = "";
    }
    if (wish.bTelephoneEvent) offer.formats.push_back(digit_events(wish.ulTelephoneEventPt));
    offer.constant_bit_rate = wish.bConstantBitRate;
    return offer;
}

SoundPriorities sound_priorities(const MediaSettings& settings) {
    SoundPriorities priorities{};
    set_priorities(settings, bandwidth_normal, priorities);
    if (settings.vad) priorities[without_pauses.number] = priorities[with_pauses.number];
    return priorities;
}

void order_for_bandwidth(const MediaSettings& settings, uint32_t bandwidth, SoundPriorities& priorities) {
    const uint32_t lower = settings.lower_bandwidth, lowest = settings.lowest_bandwidth;
    if (lower == 0 || lowest == 0) return;

    BandwidthLevel level = bandwidth_normal;
    if (bandwidth > lowest && bandwidth <= lower) level = bandwidth_lower;
    if (bandwidth > 0 && bandwidth <= lowest) level = bandwidth_lowest;
    set_priorities(settings, level, priorities);
    priorities[without_pauses.number] = priorities[with_pauses.number];
}

void put_in_order(std::vector<Format>& formats, const SoundPriorities& priorities) {
    const auto priority = [&](const Format& format) {
        return format.codec->is_companion() ? not_offered : priorities[format.codec->number];
    };
    std::vector<Format> offered;
    for (const Format& format : formats) {
        // One payload type can't stand for two codecs or modes.
        const bool is_taken = std::ranges::count(offered, format.payload_type, &Format::payload_type) != 0;
        if (!is_taken && (format.codec->is_companion() || priority(format) != not_offered)) offered.push_back(format);
    }
    std::ranges::stable_sort(offered, {}, priority);
    formats = std::move(offered);
}

}  // namespace zan
