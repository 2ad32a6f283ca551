// The codecs of sound and pictures, one row each. A new one takes its row here and its coder in the media engine.
#pragma once

#include <cstdint>
#include <string_view>

namespace zan {

enum class CodecKind : uint8_t {
    sound,
    digits,  // keys as events
    pauses,  // what a quiet room sounds like, while nothing else is sent (RFC 3389)
    copies,  // packets that repeat those before them (RFC 2198)
    picture,
};

struct ForClients {
    uint32_t number = 0;  // in settings and records; pictures are counted by themselves
    std::string_view shown = {};
    CodecKind kind = CodecKind::sound;
};

// In session descriptions. Codecs without a name are known to settings and clients only.
struct OnTheWire {
    std::string_view name = {};
    uint32_t clock_rate = 8000;
    uint8_t payload_type = 0;  // from 96 on an account may have another one
    uint32_t channels = 1;
    std::string_view parameters = {};  // of a=fmtp
    std::string_view told_by = {};     // the parameter in which two modes of the codec differ
};

struct Coding {
    uint32_t bit_rate = 0;        // kbit/s
    uint32_t sample_rate = 8000;  // of the sound that the coder takes and gives, 0: whichever there is
    // How well speech bears lost packets, and how far the codec spoils it by itself (ITU-T G.113).
    double robustness = 4.3;
    double impairment = 0;
};

// What a fresh account says of it; `fixed`: no setting chooses it.
enum class Choice : uint8_t { fixed, off, on };
struct InSettings {
    std::string_view chosen_by = {};  // "8,0,18": how a piece of such a text starts
    Choice choice = Choice::fixed;
    uint32_t order = 0;  // the lowest is offered first; of equal ones the upper row
    uint32_t mode = 0;   // iLBC: milliseconds of a frame, 20 or 30; Opus: kHz
};

struct Codec : ForClients, OnTheWire, Coding, InSettings {
    // Only beside a codec that carries the sound.
    constexpr bool is_companion() const { return kind != CodecKind::sound && kind != CodecKind::picture; }
};

inline constexpr Codec codecs[] = {
    {{6, "G711A"}, {"PCMA", 8000, 8}, {64, 8000, 25.1}, {"8", Choice::on, 8}},
    {{7, "G711U"}, {"PCMU", 8000, 0}, {64, 8000, 25.1}, {"0", Choice::on, 1}},
    // Its clock counts every second sample: an old mistake that everybody keeps.
    {{3, "G722_64K"}, {"G722", 8000, 9}, {64, 16000, 20}, {"9", Choice::on, 3}},
    {{8, "G729"}, {"G729", 8000, 18, 1, "annexb=no"}, {8}, {}},
    {{9, "G729AB"}, {"G729", 8000, 18}, {8}, {"18", Choice::on, 6}},
    {{16, "G7231"}, {"G723", 8000, 4}, {7}, {}},
    {{15, "G728"}, {"G728", 8000, 15}, {16}, {}},
    {{4, "G7221"}, {"G7221", 16000, 99, 1, "bitrate=24000", "bitrate"}, {24, 16000}, {"", Choice::on, 4}},
    {{4, "G7221"}, {"G7221", 16000, 99, 1, "bitrate=32000", "bitrate"}, {32, 16000}, {"", Choice::on, 4}},
    {{4, "G7221"}, {"G7221", 32000, 99, 1, "bitrate=48000", "bitrate"}, {48, 32000}, {"", Choice::on, 4}},
    {{11, "ILBC"}, {"iLBC", 8000, 102, 1, "mode=20"}, {15}, {"98", Choice::on, 0, 20}},
    {{12, "OPUS"}, {"opus", 48000, 112, 2, "useinbandfec=1"}, {64, 0, 30}, {"112", Choice::on, 9, 16}},
    {{13, "DTMF", CodecKind::digits}, {"telephone-event", 8000, 97, 1, "0-15"}, {}, {}},

    {{20, "CN", CodecKind::pauses}, {"CN", 8000, 13}, {}, {}},
    {{21, "RED", CodecKind::copies}, {"red", 8000, 121}, {}, {}},

    {{0, "AACLD"}, {"", 8000, 98}, {}, {"99", Choice::off, 2}},
    {{1, "G722_48K"}, {"", 8000, 9}, {48, 16000}, {"", Choice::on, 3}},
    {{2, "G722_56K"}, {"", 8000, 9}, {56, 16000}, {"", Choice::on, 3}},
    {{5, "G7222"}, {"", 16000, 100}, {}, {"", Choice::on, 5}},
    {{10, "G726"}, {}, {}, {}},
    {{14, "G719"}, {}, {}, {}},
    {{17, "AACLC"}, {}, {}, {}},
    {{18, "QXALD"}, {}, {}, {}},
    {{19, "AMR"}, {}, {}, {}},

    {{0, "H264", CodecKind::picture}, {"H264", 90000, 106}, {}, {"106", Choice::off, 1}},
    // H.263 packed in another way; it is chosen and shown as H.263.
    {{1, "H263_1998", CodecKind::picture}, {"H263-1998", 90000, 96}, {}, {}},
    {{1, "H263_2000", CodecKind::picture}, {"H263-2000", 90000, 96}, {}, {}},
    {{1, "H263", CodecKind::picture}, {"H263", 90000, 34}, {}, {"34", Choice::off, 2}},
};
constexpr uint32_t sound_codec_count = 20;  // numbers, not rows: the modes of G.722.1 share one

// A row by the name that clients know, checked by the compiler.
consteval const Codec& codec_named(std::string_view shown) {
    for (const Codec& codec : codecs)
        if (codec.shown == shown) return codec;
    throw "no such codec";
}

// However it is packed.
constexpr bool is_h263(const Codec* codec) {
    return codec && codec->kind == CodecKind::picture && codec->number == codec_named("H263").number;
}

// What a session description names; null when that is unknown here.
const Codec* find_codec(std::string_view name, uint32_t clock_rate);
const Codec* find_codec(uint32_t fixed_payload_type);

// What clients call the sound codec with this number.
std::string_view shown_name(uint32_t sound_codec);

}  // namespace zan
