/*
 * Turns the formats of a stream offer into the fixed record that clients read, and carries a
 * client's cuts back into the offer. Sound codecs are entered by their number in two parallel
 * tables, one of flags and one of bandwidths, while iLBC, Opus and digits also fill fields of
 * their own. G.722.1 is left to a second pass over the formats, because only one of its modes is
 * shown. The way back reads the same flags and erases the formats that lost theirs, so both ways
 * depend on the same codec numbers.
 */
#include "calls/media/client_capabilities.h"

#include <algorithm>

#include "platform/sip/wire/text.h"

namespace zan {

namespace {

// iLBC and Opus are recognised below by the address of their entry, so formats must point to the
// very entries that codec_named returns, not to copies.
constexpr const Codec &g7221 = codec_named("G7221"), &ilbc = codec_named("ILBC"), &opus = codec_named("OPUS");

void show(CALL_S_USER_CAP_SET& set, const Codec& codec, uint32_t bandwidth) {
    set.abAudio[codec.number] = 1;
    set.aulAudioBandwidth[codec.number] = bandwidth;
}

// Clients see one of its modes: the best known first.
void show_g7221(const StreamOffer& sound, CALL_S_USER_CAP_SET& set) {
    struct Mode {
        uint32_t bit_rate;
        size_t place;  // in the client's record
    };
    // The modes form the outer loop, so their order beats that of the offer: if 24 is offered
    // before 32, the client sees 32. The first match ends the search.
    for (const Mode& mode : {Mode{32, 2}, {48, 0}, {24, 1}})
        for (const Format& format : sound.formats) {
            if (!format.codec || format.codec->number != g7221.number) continue;
            // The format's parameter is in bit/s and the table in kbit/s: 32 matches 32000.
            if (sip::number(sip::parameter(format.parameters, g7221.told_by)) != mode.bit_rate * 1000) continue;
            set.abG7221[mode.place] = 1;
            set.astG7221[mode.place].ulMaxBitRate = mode.bit_rate;
            set.astG7221[mode.place].usSampleRate = static_cast<uint16_t>(format.codec->clock_rate);
            set.astG7221[mode.place].usPayloadType = static_cast<uint16_t>(format.payload_type);
            return show(set, g7221, mode.bit_rate);
        }
}

// The meaning of the mode depends on the codec: for iLBC it is the frame length, for Opus the
// sample rate.
void show_details(CALL_S_DYNAMIC_AUDIO_CAP& details, const Format& format, uint32_t mode) {
    details.bIsExist = 1;
    details.usPayloadType = static_cast<uint16_t>(format.payload_type);
    details.ulMode = mode;
    details.ulMaxBitRate = format.bit_rate;
}

// The codec must be known: the caller checks that. G.722.1 passes through without an entry, as
// show_g7221 makes it.
void show(CALL_S_USER_CAP_SET& set, const Format& format) {
    const Codec& codec = *format.codec;
    if (codec.kind == CodecKind::pauses || codec.kind == CodecKind::copies) return;
    if (codec.kind == CodecKind::digits) {
        set.rfc2833 = 1;
        set.rfc2833pt = format.payload_type;
    } else if (&codec == &ilbc) {
        // An iLBC format that names no mode counts as 30 ms.
        show_details(set.stILBC, format, sip::number(sip::parameter(format.parameters, "mode"), 30u));
        show(set, codec, format.bit_rate);
    } else if (&codec == &opus) {
        show_details(set.stOPUS, format, format.sample_rate ? format.sample_rate : codec.clock_rate);
        show(set, codec, format.bit_rate);
    } else if (codec.number != g7221.number) {
        // Clients know this one's rate in bit/s.
        show(set, codec, &codec == &codec_named("G7231") ? 6300 : codec.bit_rate);
    }
}

}  // namespace

CALL_S_USER_CAP_SET shown_capabilities(const StreamOffer& sound) {
    CALL_S_USER_CAP_SET set{};
    for (const Format& format : sound.formats)
        if (format.codec) show(set, format);
    show_g7221(sound, set);
    set.fec = sound.fec;
    set.fec2 = sound.fec2;
    return set;
}

// The offer is taken by value because a format may be added to it for show; the caller's offer
// stays as it was.
CALL_S_USER_CAP_SET shown_capabilities_of_far_end(StreamOffer sound) {
    // It takes G.729 with pauses too, unless it says that it doesn't.
    const auto g729 = std::ranges::find(sound.formats, &codec_named("G729"), &Format::codec);
    // Only an explicit "no" keeps the variant out: a missing parameter counts as yes. The added
    // entry shares the payload type of G.729. Adding it may move the list, so the iterator must
    // not be used afterwards.
    if (g729 != sound.formats.end() && sip::parameter(g729->parameters, "annexb") != "no")
        sound.formats.push_back({&codec_named("G729AB"), g729->payload_type});
    return shown_capabilities(sound);
}

void take_out(const CALL_S_USER_CAP_SET& set, StreamOffer& sound) {
    // Digits depend on their own flag and sound on the table; pauses and copies always stay. Each
    // format needs a known codec here. The modes of G.722.1 share one number, so they stay or go
    // together.
    std::erase_if(sound.formats, [&](const Format& format) {
        if (format.codec->kind == CodecKind::digits) return !set.rfc2833;
        return format.codec->kind == CodecKind::sound && !set.abAudio[format.codec->number];
    });
}

std::string sound_codecs_in(const CALL_S_USER_CAP_SET& set) {
    std::string names;
    // The names come in the order of the codec numbers, which says nothing about preference.
    for (uint32_t codec = 0; codec < sound_codec_count; ++codec)
        if (set.abAudio[codec]) names += (names.empty() ? "" : ",") + std::string(shown_name(codec));
    return names;
}

uint32_t client_send_mode(MediaDirection direction) {
    // The direction is the index, so the order must match that of MediaDirection; no value beyond
    // the fourth may be passed.
    constexpr uint32_t modes[] = {4, 1, 2, 0};
    return modes[direction];
}

}  // namespace zan
