/*
 * Translates abilities between the offers of call control and the records of the H.323 stack. One
 * direction fills OwnAbilities and the orders of preference from a MediaOffer; the other makes
 * stream offers from an AbilitySet. Call control may thin those streams out, and keep_only then
 * carries the loss back into the set, so both must name a codec or size in the same way. Sound
 * goes through one table in both directions, while H.264 and H.263 have code of their own. Nothing
 * is stored here.
 */
#include "platform/h323/abilities.h"

#include <algorithm>
#include <iterator>

#include "common/h264_levels.h"
#include "platform/h323/conversions.h"
#include "platform/sip/sdp/picture_parameters.h"

namespace zan::h323 {

namespace {

using sip::H263Parameters, sip::H263Picture, sip::H264Parameters;

// Codecs are compared by address throughout, so these refer to the shared entries and aren't
// copies.
constexpr const Codec &h264 = codec_named("H264"), &h263 = codec_named("H263");

// Ties a codec to its three forms in the stack: a flag among the own abilities, a place in the
// order of preference, and bits in a set.
struct SoundRow {
    const Codec* codec;
    uint8_t OwnAbilities::* own;
    SoundRank rank;
    uint32_t bits;  // in a set
};
// G.711 has two bits for each law. Either is enough to offer the codec, and both are cleared when
// it is dropped.
constexpr SoundRow sounds[] = {
    {&codec_named("G711A"), &OwnAbilities::g711a, rank_g711a, 1 << bit_g711a | 1 << bit_g711a_56},
    {&codec_named("G711U"), &OwnAbilities::g711u, rank_g711u, 1 << bit_g711u | 1 << bit_g711u_56},
    {&codec_named("G722_64K"), &OwnAbilities::g722_64, rank_g722_64, 1 << bit_g722_64},
    {&codec_named("G7231"), &OwnAbilities::g7231, rank_g7231, 1 << bit_g7231},
    {&codec_named("G728"), &OwnAbilities::g728, rank_g728, 1 << bit_g728},
    {&codec_named("G729"), &OwnAbilities::g729, rank_g729, 1 << bit_g729},
    {&codec_named("G729AB"), &OwnAbilities::g729a, rank_g729a, 1 << bit_g729a},
};

struct ProfileRow {
    uint32_t profile;
    PictureRank rank;
};
constexpr ProfileRow profiles[] = {
    {h264_baseline, rank_h264_baseline}, {h264_main, rank_h264_main}, {h264_high, rank_h264_high}};
// One H.263 format in an offer stands for all these sizes; they are ranked in this order.
constexpr PictureRank h263_ranks[] = {rank_h263_sif,   rank_h263_4sif, rank_h263_vga, rank_h263_svga, rank_h263_xga,
                                      rank_h263_16cif, rank_h263_4cif, rank_h263_cif, rank_h263_qcif, rank_h263_sqcif};

// The first stream of this kind, or null. It points into the vector, which must outlive it.
const StreamOffer* stream_in(const std::vector<StreamOffer>& streams, media::MediaType kind) {
    const auto found = std::ranges::find(streams, kind, &StreamOffer::kind);
    return found == streams.end() ? nullptr : &*found;
}

const Format* find_format(const StreamOffer* stream, const Codec& codec) {
    if (!stream) return nullptr;
    const auto found = std::ranges::find(stream->formats, &codec, &Format::codec);
    return found == stream->formats.end() ? nullptr : &*found;
}

// ---- What this side can do

// SIP tells apart two ways of packing H.264; here one entry stands for both.
bool is_there(const PictureAbility& ability, const H264Parameters& parameters) {
    return std::ranges::any_of(ability.h264, [&](const H264Ability& known) {
        return known.exists && known.profile == parameters.profile && known.level == parameters.level;
    });
}

void add_h264(const Format& format, uint32_t frame_rate, PictureAbility& ability) {
    const H264Parameters parameters = H264Parameters::parse(format.parameters);
    // A full array drops the rest. Of two formats with the same profile and level the first stays,
    // and with it its payload type.
    if (ability.h264_count == std::size(ability.h264) || is_there(ability, parameters)) return;
    ability.has_h264 = 1;
    // A limit of 0 means that the format names none, so its flag stays off.
    ability.h264[ability.h264_count++] = {.exists = 1,
                                          .profile = parameters.profile,
                                          .level = parameters.level,
                                          .payload_type = static_cast<uint8_t>(format.payload_type),
                                          .frame_rate = static_cast<uint8_t>(frame_rate),
                                          .has_max_mbps = parameters.max_mbps != 0,
                                          .max_mbps = parameters.max_mbps,
                                          .has_max_fs = parameters.max_fs != 0,
                                          .max_fs = static_cast<uint16_t>(parameters.max_fs)};
}

// Least and greatest size are equal, as the entry stands for exactly one. The interval counts in
// thirtieths of a second: 2 gives 15 frames, and 40 would give 0 and is lifted to 1.
H263Custom custom_size(const H263Picture& picture, const Format& format) {
    const auto width = static_cast<uint16_t>(picture.width), height = static_cast<uint16_t>(picture.height);
    constexpr uint32_t square = 1;
    return {.max_width = width,
            .max_height = height,
            .min_width = width,
            .min_height = height,
            .frame_rate = std::max(30 / picture.interval, 1U),
            .max_bit_rate = to_stack_rate(format.bit_rate),
            .payload_type = static_cast<uint16_t>(format.payload_type),
            .pixel_codes = {square},
            .has_pixel_codes = 1,
            .pixel_code_count = 1};
}

void add_h263(const Format& format, PictureAbility& ability) {
    for (const H263Picture& one : H263Parameters::parse(format.parameters).pictures) {
        // The flags run in the opposite order to h263_sizes: the first size sets the last flag,
        // the second the one before it.
        if (const H263Size* named = named_h263_size(one.width, one.height)) {
            *(std::rbegin(ability.h263) + (named - h263_sizes.begin())) = 1;
        } else if (ability.custom_size_count < std::size(ability.custom_sizes)) {
            // Sizes without a name get entries of their own, as long as there is room.
            ability.has_custom_sizes = 1;
            ability.custom_sizes[ability.custom_size_count++] = custom_size(one, format);
        }
    }
}

// Without a stream the rates are filled in all the same, but no codec is.
PictureAbility picture_ability(const StreamOffer* stream, uint32_t rate) {
    PictureAbility ability;
    std::ranges::fill(ability.rates, rate);
    if (!stream) return ability;
    for (const Format& format : stream->formats) {
        if (format.codec == &h264) add_h264(format, stream->frame_rate, ability);
        if (is_h263(format.codec)) add_h263(format, ability);
    }
    return ability;
}

uint32_t highest_rate(const StreamOffer* stream) {
    uint32_t highest = 0;
    if (stream)
        for (const Format& format : stream->formats) highest = std::max(highest, format.bit_rate);
    return to_stack_rate(highest);
}

// ---- What both can do

StreamOffer sound_of(const SoundSet& set) {
    // The set holds bits and no order, so the formats follow the table, with the codec's usual
    // payload type and parameters.
    StreamOffer sound{.kind = media::audio};
    for (const SoundRow& row : sounds)
        if (set.codecs & row.bits)
            sound.formats.push_back({row.codec, row.codec->payload_type, std::string(row.codec->parameters)});
    // The shift binds more tightly than the &: this tests the single bit of the digit events.
    if (set.codecs >> bit_events & 1) sound.formats.push_back(digit_events(set.event_payload_type));
    return sound;
}

Format format_of(const H264Entry& entry) {
    // Reverses add_h264: a limit counts only when its flag is set, otherwise it becomes 0. The
    // entry has no packing mode, so mode 1 is assumed.
    const H264Parameters parameters{.profile = entry.profile,
                                    .level = entry.level,
                                    .packet_mode = 1,
                                    .max_mbps = entry.has_max_mbps ? entry.max_mbps : 0,
                                    .max_fs = entry.has_max_fs ? entry.max_fs : 0};
    return {.codec = &h264,
            .payload_type = entry.payload_type,
            .parameters = parameters.text(),
            .bit_rate = from_stack_rate(entry.max_bit_rate)};
}

// Gathers all sizes into a single format, which carries the highest of their bit rates.
Format h263_in(const PictureSet& set) {
    H263Parameters sizes;
    uint32_t rate = 0;
    for (size_t size = 0; size < std::size(set.h263); ++size) {
        const H263Entry& entry = set.h263[size];
        // Only the lowest bit tells whether the entry is there.
        if (!(entry.exists & 1)) continue;
        sizes.add({h263_sizes[size].width, h263_sizes[size].height, std::clamp<uint32_t>(entry.interval, 1, 32)});
        rate = std::max(rate, from_stack_rate(entry.max_bit_rate));
    }
    for (const H263Custom& size : set.custom_sizes) {
        // A rate of 0 marks an unused entry, and would be divided by below.
        if (size.frame_rate == 0) continue;
        // Frames per second become an interval: 15 give 2, while 60 give 0, which is raised to 1.
        sizes.add({size.max_width, size.max_height, std::clamp(30 / size.frame_rate, 1U, 32U)});
        rate = std::max(rate, from_stack_rate(size.max_bit_rate));
    }
    // Its codec is null; pictures_of looks at that before it adds the format.
    if (sizes.pictures.empty()) return {};
    // Plain H263 can't express sizes of one's own; a single one moves the whole format to
    // H263_1998.
    const Codec& codec = sizes.has_custom() ? codec_named("H263_1998") : h263;
    return {.codec = &codec, .payload_type = codec.payload_type, .parameters = sizes.text(), .bit_rate = rate};
}

StreamOffer pictures_of(const PictureSet& set, media::MediaType kind) {
    StreamOffer pictures{.kind = kind};
    for (const H264Entry& entry : set.h264)
        if (entry.exists) pictures.formats.push_back(format_of(entry));
    if (const Format h263 = h263_in(set); h263.codec) pictures.formats.push_back(h263);
    // The stream stays in the list even with nothing in it, marked as inactive.
    if (pictures.formats.empty()) pictures.direction = inactive;
    return pictures;
}

void keep_only(const StreamOffer* stream, PictureSet& set) {
    for (H264Entry& entry : set.h264) {
        const Format known = format_of(entry);
        if (!stream ||
            std::ranges::find(stream->formats, known.payload_type, &Format::payload_type) == stream->formats.end())
            entry = {};
    }
    const auto is_left = [&](uint32_t width, uint32_t height) {
        const auto shows = [&](const Format& format) {
            if (!is_h263(format.codec)) return false;
            const auto pictures = H263Parameters::parse(format.parameters).pictures;
            return std::ranges::any_of(
                pictures, [&](const H263Picture& one) { return one.width == width && one.height == height; });
        };
        return stream && std::ranges::any_of(stream->formats, shows);
    };
    for (size_t size = 0; size < std::size(set.h263); ++size)
        if (!is_left(h263_sizes[size].width, h263_sizes[size].height)) set.h263[size] = {};
    for (H263Custom& size : set.custom_sizes)
        if (!is_left(size.max_width, size.max_height)) size = {};
}

}  // namespace

OwnAbilities own_abilities(const MediaOffer& offer) {
    OwnAbilities own;
    own.bandwidth = to_stack_rate(offer.bandwidth);
    const StreamOffer* sound = stream_in(offer.streams, media::audio);
    for (const SoundRow& row : sounds) own.*row.own = find_format(sound, *row.codec) != nullptr;
    // These two ways of sending digits don't depend on the offer; events do, as they need a
    // payload type.
    own.digits_by_h245 = own.digits_as_tones = 1;
    if (const Format* events = find_format(sound, codec_named("DTMF"))) {
        own.digits_as_events = 1;
        own.event_payload_type = static_cast<uint8_t>(events->payload_type);
    }

    // For the main picture the stack counts 10 bit/s.
    const uint32_t picture_rate = to_stack_rate(to_stack_rate(offer.bandwidth));
    const StreamOffer* picture = stream_in(offer.streams, media::main_video);
    // The same abilities hold for both directions. The rate of the main picture comes from the
    // bandwidth of the whole call, that of the presentation from its fastest format.
    own.sends_picture = own.takes_picture = picture_ability(picture, picture_rate);
    own.resends_pictures = picture && picture->resends;
    const StreamOffer* presentation = stream_in(offer.streams, media::presentation);
    own.h239 = presentation && presentation->is_offered();
    own.presentation_rate = highest_rate(presentation);
    own.sends_presentation = own.takes_presentation = picture_ability(presentation, own.presentation_rate);
    return own;
}

SoundOrder sound_order(const MediaOffer& offer) {
    SoundOrder order;
    // Starts with a number behind the last rank, which codecs missing from the offer keep.
    std::ranges::fill(order.ranks, sound_ranks);
    // Only codecs of the table use up a number. For G722_64K, DTMF, G711A the ranks are 0 for
    // G.722 and 1 for G.711 A-law.
    uint32_t next = 0;
    if (const StreamOffer* sound = stream_in(offer.streams, media::audio))
        for (const Format& format : sound->formats)
            if (const auto* row = std::ranges::find(sounds, format.codec, &SoundRow::codec); row != std::end(sounds))
                order.ranks[row->rank] = next++;
    return order;
}

PictureOrder picture_order(const MediaOffer& offer, media::MediaType kind) {
    PictureOrder order;
    std::ranges::fill(order.ranks, picture_ranks);
    uint32_t next = 0;
    const StreamOffer* pictures = stream_in(offer.streams, kind);
    if (!pictures) return order;
    for (const Format& format : pictures->formats) {
        if (format.codec == &h264) {
            // Several formats can share a profile, with different levels or packing; the minimum
            // keeps the earliest place. For high, baseline, then H.263, high gets 0, baseline 1,
            // and the ten H.263 sizes 2 to 11.
            const auto* row =
                std::ranges::find(profiles, H264Parameters::parse(format.parameters).profile, &ProfileRow::profile);
            if (row != std::end(profiles)) order.ranks[row->rank] = std::min(order.ranks[row->rank], next++);
        } else if (is_h263(format.codec)) {
            for (const PictureRank rank : h263_ranks) order.ranks[rank] = next++;
        }
    }
    return order;
}

std::vector<StreamOffer> streams_of(const AbilitySet& set) {
    // Always three streams in this order, also when a kind has no formats.
    return {sound_of(set.sound), pictures_of(set.picture, media::main_video),
            pictures_of(set.presentation, media::presentation)};
}

// Asks the same function that makes the offer, so that both agree on which entries count.
bool has_picture(const AbilitySet& set) { return !pictures_of(set.picture, media::main_video).formats.empty(); }

void keep_only(const std::vector<StreamOffer>& streams, AbilitySet& set) {
    // Clears bits but never sets any: a codec that the streams have and the set lacks isn't added.
    const StreamOffer* sound = stream_in(streams, media::audio);
    for (const SoundRow& row : sounds)
        if (!find_format(sound, *row.codec)) set.sound.codecs &= ~row.bits;
    if (!find_format(sound, codec_named("DTMF"))) set.sound.codecs &= ~(1u << bit_events);
    keep_only(stream_in(streams, media::main_video), set.picture);
    keep_only(stream_in(streams, media::presentation), set.presentation);
}

}  // namespace zan::h323
