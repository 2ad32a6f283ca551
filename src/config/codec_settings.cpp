/*
 * Builds fresh codec settings and applies the codec lists that clients write as text. Both
 * choosers go through read, which cuts the text at commas and turns each piece into a row of the
 * shared codec table, in the order written. What they change is the enabled flags and the
 * positions in order, where the lowest comes first; the supported flags are left alone.
 */
#include "config/codec_settings.h"

#include <algorithm>
#include <vector>

namespace zan {

namespace {

CodecSettings fresh(bool pictures) {
    CodecSettings settings;
    for (const Codec& codec : codecs) {
        const bool fits = pictures ? codec.kind == CodecKind::picture
                                   : codec.kind == CodecKind::sound || codec.kind == CodecKind::digits;
        if (!fits) continue;
        CodecSetting& setting = settings[codec];
        setting.enabled = codec.choice == Choice::on;
        setting.payload_type = codec.payload_type;
        setting.mode = codec.mode;
        setting.order[bandwidth_normal] = codec.order;
    }
    return settings;
}

// The longest start that fits counts: clients rely on "97" being G.722.
const Codec* chosen_by(std::string_view piece, CodecKind kind) {
    // Only a strictly longer start replaces the find, so of two equally long ones the earlier row
    // of the table stays.
    const Codec* found = nullptr;
    for (const Codec& codec : codecs)
        if (codec.kind == kind && !codec.chosen_by.empty() && piece.starts_with(codec.chosen_by) &&
            (!found || codec.chosen_by.size() > found->chosen_by.size()))
            found = &codec;
    return found;
}

std::vector<const Codec*> read(std::string_view text, CodecKind kind) {
    std::vector<const Codec*> chosen;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find(','));
        if (const Codec* codec = chosen_by(piece, kind)) chosen.push_back(codec);
        // The 1 takes the comma along. No comma follows the last piece, so min keeps the count
        // within the text: "8,0" loses 2 characters, then 1.
        text.remove_prefix(std::min(text.size(), piece.size() + 1));
    }
    return chosen;
}

}  // namespace

CodecSettings fresh_sound_codecs() { return fresh(false); }
CodecSettings fresh_picture_codecs() { return fresh(true); }

bool choose_sound_codecs(CodecSettings& settings, std::string_view text, BandwidthLevel level) {
    const std::vector<const Codec*> chosen = read(text, CodecKind::sound);
    if (chosen.empty()) return false;

    for (CodecSetting& setting : settings) {
        setting.order[level] = not_offered;
        if (level == bandwidth_normal) setting.enabled = false;
    }
    // A codec named twice keeps its later position. Only the list for normal bandwidth decides
    // what is enabled; the others just set an order.
    for (uint32_t position = 0; position < chosen.size(); ++position) {
        CodecSetting& setting = settings[*chosen[position]];
        setting.order[level] = position;
        if (level == bandwidth_normal) setting.enabled = true;
    }
    return true;
}

void choose_picture_codecs(CodecSettings& settings, std::string_view text) {
    for (CodecSetting& setting : settings) setting.enabled = false;
    uint32_t position = 0;
    for (const Codec* codec : read(text, CodecKind::picture)) {
        settings[*codec].enabled = true;
        settings[*codec].order[bandwidth_normal] = position++;
    }
}

}  // namespace zan
