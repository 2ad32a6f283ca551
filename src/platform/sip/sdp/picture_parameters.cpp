/*
 * Turns H.264 and H.263 format parameters from text into records and back, and finds what two
 * sides have in common. common_parameters parses both texts, has the matching common() combine
 * them and writes the result out again; other codecs keep our text. For H.263 all rests on
 * H263Parameters::add, which keeps the list sorted as best() needs it. common_feedback matches
 * lists of requests in a similar way.
 */
#include "platform/sip/sdp/picture_parameters.h"

#include <algorithm>
#include <functional>
#include <span>

#include "common/h264_levels.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

// With 0 the level alone says enough, and text() leaves the parameter out.
uint32_t beyond(uint32_t value, uint32_t level) { return value > level ? value : 0; }

// Starts from our side, so the profile and the packet mode stay ours.
H264Parameters common(const H264Parameters& ours, const H264Parameters& theirs) {
    H264Parameters both = ours;
    both.constraints =
        theirs.constraints;  // browsers drop a picture whose profile isn't written as they did (RFC 6184)
    both.level = std::min(ours.level, theirs.level);
    // Whole rates are compared, not the extras: our level 31 (108000 macroblocks/s) against level
    // 30 with max-mbps 60000 gives level 30, and 60000 is kept because it exceeds that level's
    // 40500.
    both.max_mbps = beyond(std::min(ours.rate(), theirs.rate()), h264_level(both.level).rate);
    both.max_fs = beyond(std::min(ours.size(), theirs.size()), h264_level(both.level).size);
    both.max_br = std::min(ours.max_br, theirs.max_br);
    both.levels_may_differ = ours.levels_may_differ && theirs.levels_may_differ;
    return both;
}

// How fast this side takes such a picture; 0: not at all.
uint32_t interval_of(const H263Parameters& side, const H263Picture& wanted) {
    uint32_t least = 0;
    for (const H263Picture& taken : side.pictures) {
        const bool is_as_large = taken.width >= wanted.width && taken.height >= wanted.height;
        // Any larger picture vouches for a standard size, but only a custom one vouches for a
        // custom size.
        const bool is_known = wanted.has_name() || !taken.has_name();
        if (is_as_large && is_known && (least == 0 || taken.interval < least)) least = taken.interval;
    }
    return least;
}

H263Parameters common(const H263Parameters& ours, const H263Parameters& theirs) {
    H263Parameters both;
    const auto add = [&](const H263Picture& picture) {
        const uint32_t our = interval_of(ours, picture), their = interval_of(theirs, picture);
        // The slower side sets the pace: intervals 1 and 2 give 2, or fifteen pictures a second.
        if (our && their) both.add({picture.width, picture.height, std::max(our, their)});
    };
    // A side needn't list a standard size to share it: CIF at 1 against 4CIF at 2 gives CIF at 2.
    for (const H263Size& size : h263_sizes) add({size.width, size.height});
    for (const H263Parameters* side : {&ours, &theirs}) std::ranges::for_each(side->pictures, add);
    return both;
}

}  // namespace

uint32_t H264Parameters::rate() const { return std::max(max_mbps, h264_level(level).rate); }
uint32_t H264Parameters::size() const { return std::max(max_fs, h264_level(level).size); }

H264Parameters H264Parameters::parse(std::string_view text) {
    H264Parameters parameters;
    const std::string id = parameter(text, "profile-level-id");
    uint32_t value = 0;
    // An id "42e01f" gives profile 0x42, constraints 0xe0 and level 31; one of another length
    // leaves the defaults.
    if (std::from_chars(id.data(), id.data() + id.size(), value, 16).ec == std::errc() && id.size() == 6) {
        parameters.profile = static_cast<uint8_t>(value >> 16);
        parameters.constraints = static_cast<uint8_t>(value >> 8);
        parameters.level = static_cast<uint16_t>(value & 0xFF);
    }
    parameters.packet_mode = number(parameter(text, "packetization-mode"));
    parameters.max_mbps = number(parameter(text, "max-mbps"));
    parameters.max_fs = number(parameter(text, "max-fs"));
    parameters.max_br = number(parameter(text, "max-br"));
    parameters.levels_may_differ = number(parameter(text, "level-asymmetry-allowed")) == 1;
    return parameters;
}

std::string H264Parameters::text() const {
    char id[7];
    const uint32_t usual = profile == h264_baseline ? 0xC0 : 0;  // every decoder takes the plain baseline
    // The mask keeps the 16-bit level to two digits, so that id has room for the NUL. Baseline at
    // level 31 without constraints gives "42c01f".
    std::snprintf(id, sizeof id, "%02x%02x%02x", profile, constraints.value_or(usual), level & 0xFF);
    std::string text = "profile-level-id=" + std::string(id) + ";packetization-mode=" + std::to_string(packet_mode);
    if (max_mbps) text += ";max-mbps=" + std::to_string(max_mbps);
    if (max_fs) text += ";max-fs=" + std::to_string(max_fs);
    if (max_br) text += ";max-br=" + std::to_string(max_br);
    if (levels_may_differ) text += ";level-asymmetry-allowed=1";
    return text;
}

void H263Parameters::add(const H263Picture& picture) {
    constexpr uint32_t slowest = 32;
    // This also keeps out an interval of 0, by which best() would divide.
    if (!can_be_h263(picture.width, picture.height) || picture.interval < 1 || picture.interval > slowest) return;
    const auto custom = std::ranges::count_if(pictures, std::not_fn(&H263Picture::has_name));
    // Only custom sizes are limited: a ninth is dropped however large it is, while standard ones
    // still get in.
    if (!picture.has_name() && custom == most_custom) return;
    const auto area = [](const H263Picture& one) { return one.width * one.height; };
    const auto is_same = [&](const H263Picture& one) {
        return one.width == picture.width && one.height == picture.height;
    };
    if (std::ranges::any_of(pictures, is_same)) return;
    // Areas keep falling: 320x240 (76800) goes between CIF (101376) and QCIF (25344).
    pictures.insert(std::ranges::upper_bound(pictures, area(picture), std::greater(), area), picture);
}

// The result points into pictures, so it holds only until that list changes.
const H263Picture* H263Parameters::best(uint32_t rate) const {
    constexpr uint64_t pixels_for_a_kbit = 800;  // at some fifteen pictures a second
    const auto moves = [=](const H263Picture& one) {
        // At 128 kbit/s this allows 102400 pixels, just enough for CIF with 101376. The 64 bits
        // keep a huge rate from overflowing.
        return uint64_t{one.width} * one.height <= rate * pixels_for_a_kbit;
    };
    const auto first = std::ranges::find_if(pictures, moves);  // and all behind it
    if (first == pictures.end()) return pictures.empty() ? nullptr : &pictures.back();
    // Pixels per interval decide, not size alone: CIF at 5 (20275) loses to QCIF at 1 (25344). At
    // 4 they tie, and max_element takes the first, which is the larger.
    const auto speed = [](const H263Picture& one) { return one.width * one.height / one.interval; };
    return &*std::ranges::max_element(first, pictures.end(), {}, speed);
}

bool H263Parameters::has_custom() const { return !std::ranges::all_of(pictures, &H263Picture::has_name); }

H263Parameters H263Parameters::parse(std::string_view text) {
    H263Parameters parameters;
    // Standard sizes are read first, since the loop below uses the text up.
    for (const H263Size& size : h263_sizes)
        parameters.add({size.width, size.height, number(parameter(text, size.name))});
    while (!text.empty()) {
        std::string_view value = cut(text, ';');
        if (!same(trimmed(cut(value, '=')), "CUSTOM")) continue;
        // Width is cut off before height, as declarators are evaluated in order; "640,480,2"
        // leaves "2" for the interval.
        const uint32_t width = number(cut(value, ',')), height = number(cut(value, ','));
        parameters.add({width, height, number(value)});
    }
    // Who says nothing takes the two smallest, as everybody must.
    if (parameters.pictures.empty())
        for (const H263Size& size : std::span(h263_sizes).first(2)) parameters.add({size.width, size.height});
    return parameters;
}

std::string H263Parameters::text() const {
    std::string text;
    for (const H263Picture& picture : pictures) {
        if (!text.empty()) text += ';';
        const H263Size* named = named_h263_size(picture.width, picture.height);
        text += named ? std::string(named->name) + '='
                      : "CUSTOM=" + std::to_string(picture.width) + ',' + std::to_string(picture.height) + ',';
        text += std::to_string(picture.interval);
    }
    if (has_custom()) text += ";PAR=1:1";  // else their pixels would be wider than high
    return text;
}

std::optional<std::string> common_parameters(const Codec& codec, std::string_view ours, std::string_view theirs) {
    // Codecs are told apart by address, so callers must pass the entry that codec_named returns,
    // not a copy.
    if (&codec == &codec_named("H264"))
        return common(H264Parameters::parse(ours), H264Parameters::parse(theirs)).text();
    if (!is_h263(&codec)) return std::string(ours);
    H263Parameters both = common(H263Parameters::parse(ours), H263Parameters::parse(theirs));
    // The old way of packing can't tell other sizes.
    if (&codec == &codec_named("H263")) std::erase_if(both.pictures, std::not_fn(&H263Picture::has_name));
    return both.pictures.empty() ? std::nullopt : std::optional(both.text());
}

// Our order is kept and the match is exact: "nack,nack pli,ccm fir" with "ccm fir,nack pli" gives
// "nack pli,ccm fir".
std::string common_feedback(std::string_view ours, std::string_view theirs) {
    std::string both;
    while (!ours.empty()) {
        const std::string_view one = trimmed(cut(ours, ','));
        for (std::string_view rest = theirs; !rest.empty();)
            if (trimmed(cut(rest, ',')) == one) {
                both += (both.empty() ? "" : ",") + std::string(one);
                break;
            }
    }
    return both;
}

}  // namespace zan::sip
