/*
 * Looks codecs up in the table, from the top, so the first matching row wins. Results point into
 * that constant table and stay valid.
 */
#include "common/codecs.h"

#include <strings.h>

#include <algorithm>

namespace zan {

const Codec* find_codec(std::string_view name, uint32_t clock_rate) {
    const auto* const found = std::ranges::find_if(codecs, [&](const Codec& codec) {
        // Case doesn't matter, but the clock rate does: "pcma" at 8000 finds G711A, at 16000
        // nothing.
        return codec.clock_rate == clock_rate && !name.empty() && codec.name.size() == name.size() &&
               strncasecmp(codec.name.data(), name.data(), name.size()) == 0;
    });
    return found == std::end(codecs) ? nullptr : found;
}

const Codec* find_codec(uint32_t fixed_payload_type) {
    // From 96 on, numbers are assigned per session and identify no codec by themselves.
    constexpr uint32_t first_free = 96;
    const auto* const found = std::ranges::find_if(codecs, [&](const Codec& codec) {
        return fixed_payload_type < first_free && codec.payload_type == fixed_payload_type && !codec.name.empty();
    });
    return found == std::end(codecs) ? nullptr : found;
}

std::string_view shown_name(uint32_t sound_codec) {
    const auto* const found = std::ranges::find_if(
        codecs, [&](const Codec& codec) { return codec.kind != CodecKind::picture && codec.number == sound_codec; });
    return found == std::end(codecs) ? "none" : found->shown;
}

}  // namespace zan
