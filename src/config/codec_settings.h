// What an account has set for each codec.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "common/codecs.h"

namespace zan {

// Which order counts: the bandwidth decides.
enum BandwidthLevel : uint32_t { bandwidth_normal = 0, bandwidth_lower = 1, bandwidth_lowest = 2 };

constexpr uint32_t not_offered = 0xFFFFFFFF;

struct CodecSetting {
    bool enabled = false;
    bool supported = false;  // the media engine reported it
    uint8_t payload_type = 0;
    uint32_t mode = 0;                          // as in Codec
    std::array<uint32_t, 3> order = {0, 0, 0};  // by BandwidthLevel; the lowest comes first
};

// By their numbers: either the codecs of sound, or those of one picture stream.
struct CodecSettings : std::array<CodecSetting, sound_codec_count> {
    using array::operator[];
    CodecSetting& operator[](const Codec& codec) { return (*this)[codec.number]; }
    const CodecSetting& operator[](const Codec& codec) const { return (*this)[codec.number]; }
};

CodecSettings fresh_sound_codecs();
CodecSettings fresh_picture_codecs();

// Codecs as clients write them: "8,0,18", the best one first. False, and nothing changed, when none is known.
bool choose_sound_codecs(CodecSettings& settings, std::string_view text, BandwidthLevel level);
// Without one that is known the stream has no codec.
void choose_picture_codecs(CodecSettings& settings, std::string_view text);

}  // namespace zan
