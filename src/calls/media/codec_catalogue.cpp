// The codecs and picture formats that a call can negotiate: names, ranks and directions.

#include "calls/media/codec_catalogue.h"

#include <algorithm>
#include <vector>

namespace zan {

namespace codec {

// The codec's number is the index. The check below compares only the counts, so two names in the
// wrong order would go unnoticed.
constexpr const char* audio_names[] = {"AACLD", "G722_48K", "G722_56K", "G722_64K", "G7221", "G7222", "G711A",
                                       "G711U", "G729",     "G729AB",   "G726",     "ILBC",  "OPUS",  "DTMF",
                                       "G719",  "G728",     "G7231",    "AACLC",    "QXALD", "AMR"};
static_assert(std::size(audio_names) == audio_count);

constexpr const char* video_names[] = {
    "MPEG_STD",     "H264_BASE",   "H264_MAIN", "H264_HIGH", "H264_SVC", "H263CUS_SIF", "H263CUS_4SIF", "H263CUS_VGA",
    "H263CUS_SVGA", "H263CUS_XGA", "H26316CIF", "H2634CIF",  "MPEG4CIF", "H263CIF",     "H261CIF",      "MPEG4QCIF",
    "H263QCIF",     "H261QCIF",    "H263SQCIF", "CAP_MSRTV", "MSH264UC", "H264EC"};
static_assert(std::size(video_names) == video_count);

// A number outside the table gives "none", so the result can be printed without a check.
const char* name_of(Audio codec) { return codec < audio_count ? audio_names[codec] : "none"; }
const char* name_of(Video format) { return format < video_count ? video_names[format] : "none"; }

}  // namespace codec

// Replaces the values by distinct ranks from 0 up, the smallest first; of equal values the earlier
// place wins. For example 10, 5, 5 becomes 2, 0, 1.
void priorities_to_ranks(std::span<uint32_t> values) {
    constexpr uint32_t unranked = 0xFFFFFFFF;
    std::vector<uint32_t> ranks(values.size(), unranked);
    uint32_t rank = 0;

    for (;;) {
        size_t best = values.size();
        // A value below the current rank is passed over for now. With 0, 0, 1 the first takes rank
        // 0, then the 1 takes rank 1, and the second 0 is left behind.
        for (size_t i = 0; i < values.size(); ++i)
            if (ranks[i] == unranked && values[i] >= rank && (best == values.size() || values[i] < values[best]))
                best = i;
        if (best == values.size()) break;
        ranks[best] = rank++;
    }
    // Those passed over get the remaining ranks in order of place, so 0, 0, 1 ends as 0, 2, 1.
    for (uint32_t& left_behind : ranks)
        if (left_behind == unranked) left_behind = rank++;

    std::ranges::copy(ranks, values.begin());
}

uint32_t client_send_mode(uint32_t direction) {
    constexpr uint32_t modes[] = {4, 1, 2, 0};
    // Unlike its namesake for MediaDirection this takes any number: 0 gives 4, and everything from
    // 4 up gives 8.
    return direction < std::size(modes) ? modes[direction] : 8;
}

}  // namespace zan
