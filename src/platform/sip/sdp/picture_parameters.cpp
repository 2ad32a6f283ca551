#include "platform/sip/sdp/picture_parameters.h"

#include <algorithm>

#include "common/h264_levels.h"
#include "platform/sip/text.h"

namespace zan::sip {

namespace {

uint32_t beyond(uint32_t value, uint32_t level) { return value > level ? value : 0; }

H264Parameters common(const H264Parameters& ours, const H264Parameters& theirs) {
    H264Parameters both = ours;
    both.level = std::min(ours.level, theirs.level);
    both.max_mbps = beyond(std::min(ours.rate(), theirs.rate()), h264_level(both.level).rate);
    both.max_fs = beyond(std::min(ours.size(), theirs.size()), h264_level(both.level).size);
    both.max_br = std::min(ours.max_br, theirs.max_br);
    both.levels_may_differ = ours.levels_may_differ && theirs.levels_may_differ;
    return both;
}

H263Parameters common(const H263Parameters& ours, const H263Parameters& theirs) {
    H263Parameters both;
    for (size_t size = 0; size < h263_sizes.size(); ++size)
        if (ours.intervals[size] && theirs.intervals[size])
            both.intervals[size] = std::max(ours.intervals[size], theirs.intervals[size]);
    return both;
}

}  // namespace

uint32_t H264Parameters::rate() const { return std::max(max_mbps, h264_level(level).rate); }
uint32_t H264Parameters::size() const { return std::max(max_fs, h264_level(level).size); }

H264Parameters H264Parameters::parse(std::string_view text) {
    H264Parameters parameters;
    const std::string id = parameter(text, "profile-level-id");
    uint32_t value = 0;
    if (std::from_chars(id.data(), id.data() + id.size(), value, 16).ec == std::errc() && id.size() == 6) {
        parameters.profile = static_cast<uint8_t>(value >> 16);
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
    const uint32_t constraints = profile == 66 ? 0xC0 : 0;  // every decoder takes the plain baseline
    std::snprintf(id, sizeof id, "%02x%02x%02x", profile, constraints, level & 0xFF);
    std::string text = "profile-level-id=" + std::string(id) + ";packetization-mode=" + std::to_string(packet_mode);
    if (max_mbps) text += ";max-mbps=" + std::to_string(max_mbps);
    if (max_fs) text += ";max-fs=" + std::to_string(max_fs);
    if (max_br) text += ";max-br=" + std::to_string(max_br);
    if (levels_may_differ) text += ";level-asymmetry-allowed=1";
    return text;
}

H263Parameters H263Parameters::parse(std::string_view text) {
    H263Parameters parameters;
    constexpr uint32_t slowest = 32;
    for (size_t size = 0; size < h263_sizes.size(); ++size)
        if (const uint32_t interval = number(parameter(text, h263_sizes[size].name)); interval <= slowest)
            parameters.intervals[size] = interval;
    // Who says nothing takes the two smallest, as everybody must.
    if (!parameters.largest()) parameters.intervals[0] = parameters.intervals[1] = 1;
    return parameters;
}

std::string H263Parameters::text() const {
    std::string text;
    for (size_t size = h263_sizes.size(); size-- > 0;)
        if (intervals[size])
            text +=
                (text.empty() ? "" : ";") + std::string(h263_sizes[size].name) + '=' + std::to_string(intervals[size]);
    return text;
}

std::optional<size_t> H263Parameters::largest() const {
    for (size_t size = h263_sizes.size(); size-- > 0;)
        if (intervals[size]) return size;
    return std::nullopt;
}

std::optional<std::string> common_parameters(const Codec& codec, std::string_view ours, std::string_view theirs) {
    if (&codec == &codec_named("H264"))
        return common(H264Parameters::parse(ours), H264Parameters::parse(theirs)).text();
    if (!is_h263(&codec)) return std::string(ours);
    const H263Parameters both = common(H263Parameters::parse(ours), H263Parameters::parse(theirs));
    return both.largest() ? std::optional(both.text()) : std::nullopt;
}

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
