// The codecs and picture formats that a call can negotiate: their numbers, their names and how wishes become an order.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace zan {

namespace codec {

// The numbering of capability settings, priorities and the set that clients see.
enum Audio : uint32_t {
    AACLD,
    G722_48K,
    G722_56K,
    G722_64K,
    G7221,
    G7222,
    G711A,
    G711U,
    G729,
    G729AB,
    G726,
    ILBC,
    OPUS,
    DTMF,
    G719,
    G728,
    G7231,
    AACLC,
    QXALD,
    AMR,
    audio_count,
    no_audio = audio_count
};

enum Video : uint32_t {
    MPEG_STD,
    H264_BASE,
    H264_MAIN,
    H264_HIGH,
    H264_SVC,
    H263CUS_SIF,
    H263CUS_4SIF,
    H263CUS_VGA,
    H263CUS_SVGA,
    H263CUS_XGA,
    H26316CIF,
    H2634CIF,
    MPEG4CIF,
    H263CIF,
    H261CIF,
    MPEG4QCIF,
    H263QCIF,
    H261QCIF,
    H263SQCIF,
    CAP_MSRTV,
    MSH264UC,
    H264EC,
    video_count,
    no_video = video_count
};

const char* name_of(Audio codec);
const char* name_of(Video format);

// Those that are marked, with commas between them.
template <typename Codec, size_t count>
std::string names_of(const uint8_t (&marks)[count]) {
    std::string names;
    for (size_t i = 0; i < count; ++i)
        if (marks[i]) names += (names.empty() ? "" : ",") + std::string(name_of(static_cast<Codec>(i)));
    return names;
}

// The order of codecs in the priority list that goes to the signalling stacks.
constexpr Audio ranked_audio[16] = {G711A,    G711U, G7231, G728,  G729,  G729AB, G722_64K, G722_56K,
                                    G722_48K, AACLD, AACLC, G7221, QXALD, G719,   ILBC,     OPUS};

}  // namespace codec

// Turns priorities into ranks 0, 1, 2 ... in place. Of equal priorities the first wins its rank; where that leaves an
// entry behind, it goes to the end.
void priorities_to_ranks(std::span<uint32_t> values);

// Directions count differently for the signalling (0 both, 1 send, 2 receive, 3 inactive) and for the client
// (4 both, 1 send, 2 receive, 0 inactive).
uint32_t client_send_mode(uint32_t direction);

}  // namespace zan
