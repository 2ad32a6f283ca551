/*
 * Applies the codec lists that clients write as text to the media settings. read cuts the text at
 * commas and looks each piece up in a token table; the choosers pass different tables and treat an
 * empty result differently. Sound settings then stay as they were, whereas a video stream ends up
 * with its codecs switched off.
 */
#include "config/codec_text.h"

#include <algorithm>
#include <span>
#include <vector>

namespace zan {

namespace {

struct Token {
    std::string_view start;
    CodecIndex codec;
};

// The first that a piece starts with counts: clients rely on "97" being G.722.
constexpr Token audio_tokens[] = {
    {"112", codec_opus}, {"18", codec_g729}, {"99", codec_aac_ld},  {"98", codec_ilbc},
    {"0", codec_pcmu},   {"8", codec_pcma},  {"9", codec_g722_64k},
};
// All streams share one codecs array, so the same client numbers need a table for each stream that
// leads to its own entries.
constexpr Token main_video_tokens[] = {{"106", codec_video_h264}, {"34", codec_video_h263}};
constexpr Token presentation_tokens[] = {{"106", codec_data_h264}, {"34", codec_data_h263}};

std::vector<CodecIndex> read(std::string_view text, std::span<const Token> tokens) {
    std::vector<CodecIndex> codecs;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find(','));
        // The order of the rows matters: "98" starts with both "98" and "9", and iLBC wins because
        // its row stands earlier. "97" matches no longer token and falls through to "9".
        for (const Token& token : tokens)
            if (piece.starts_with(token.start)) {
                codecs.push_back(token.codec);
                break;
            }
        text.remove_prefix(std::min(text.size(), piece.size() + 1));
    }
    return codecs;
}

}  // namespace

bool choose_audio_codecs(MediaSettings& media, std::string_view text, BandwidthLevel level) {
    const std::vector<CodecIndex> codecs = read(text, audio_tokens);
    if (codecs.empty()) return false;

    for (uint32_t codec = 0; codec < audio_codec_count; ++codec) {
        media.codecs[codec].order[level] = not_offered;
        if (level == bandwidth_normal) media.codecs[codec].enabled = 0;
    }
    // A repeated codec keeps its last position: "8,0,8" leaves PCMA at 2 and PCMU at 1.
    for (uint32_t position = 0; position < codecs.size(); ++position) {
        CodecEntry& entry = media.codecs[codecs[position]];
        entry.order[level] = position;
        if (level == bandwidth_normal) entry.enabled = 1;
    }
    return true;
}

void choose_video_codecs(MediaSettings& media, std::string_view text, VideoStream picture) {
    const bool main_video = picture == VideoStream::main_video;
    const std::span<const Token> tokens = main_video ? main_video_tokens : presentation_tokens;
    for (const Token& token : tokens) media.codecs[token.codec].enabled = 0;

    uint32_t position = 0;
    for (const CodecIndex codec : read(text, tokens)) {
        media.codecs[codec].enabled = 1;
        media.codecs[codec].order[bandwidth_normal] = position++;
    }
    // From now on the engine's report doesn't decide any more.
    media.codecs_chosen_by_client[main_video ? 0 : 1] = true;
}

}  // namespace zan
