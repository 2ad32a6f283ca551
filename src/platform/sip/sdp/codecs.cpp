/*
 * Translates capability records into the codecs of a session description and back. For sound, one
 * table serves both ways: audio_formats asks its rows for payload type and parameters, and
 * audio_capability has the matching rows read a codec into the record, so a row's writer and
 * reader must fit together. For pictures, each H.264 entry is a format of its own, while all H.263
 * sizes share one. Preference is a number, the smallest first; lists are sorted by it, and reading
 * a line gives each known codec its place there.
 */
#include "platform/sip/sdp/codecs.h"

#include <algorithm>

#include "platform/sip/text.h"

namespace zan::sip {

namespace {

// One way of writing a codec and of reading it back. `present` points at the flag in the record,
// so the same row can test it and set it. Payload type and parameters are functions because some
// codecs keep theirs in the record.
struct AudioRow {
    uint8_t AudioCapability::*present;
    std::string_view name;
    uint32_t rate;
    uint32_t channels;
    media::AudioCodec engine;
    AudioPriority priority;
    uint32_t bandwidth;
    uint32_t (*payload)(const AudioCapability&);
    std::string (*parameters)(const AudioCapability&);
    void (*read)(AudioCapability&, const Codec&);
};

// For the codecs whose payload type is fixed by the RTP audio profile; the others take it from the
// record.
template <uint32_t payload>
uint32_t always(const AudioCapability&) {
    return payload;
}
std::string none(const AudioCapability&) { return {}; }
void nothing(AudioCapability&, const Codec&) {}

// G.722.1 has three entries in the record under one codec name; the template argument picks the
// one that a row stands for.
template <G7221Capability AudioCapability::*mode>
uint32_t g7221_payload(const AudioCapability& capability) {
    return (capability.*mode).usPayloadType;
}
template <uint32_t rate>
std::string bit_rate(const AudioCapability&) {
    return "bitrate=" + std::to_string(rate);
}
// The description counts bits, the record kilobits: "bitrate=24000" is stored as 24.
template <G7221Capability AudioCapability::*mode>
void read_g7221(AudioCapability& capability, const Codec& codec) {
    (capability.*mode).usPayloadType = static_cast<uint16_t>(codec.payload);
    (capability.*mode).ulMaxBitRate = number(parameter(codec.parameters, "bitrate")) / 1000;
    (capability.*mode).usSampleRate = static_cast<uint16_t>(codec.rate);
}

// The order of the rows counts twice: of rows with the same payload type the first present one is
// listed, and rows of equal priority stay in this order. G722 is written with a clock of 8000
// although it samples at 16000, as the RTP profile has it.
const AudioRow rows[] = {
    {&AudioCapability::bG711Alaw64k, "PCMA", 8000, 1, media::g711a, priority_g711a, 64, always<8>, none, nothing},
    {&AudioCapability::bG711Ulaw64k, "PCMU", 8000, 1, media::g711u, priority_g711u, 64, always<0>, none, nothing},
    {&AudioCapability::bG722_64k, "G722", 8000, 1, media::g722, priority_g722_64k, 64, always<9>, none, nothing},
    {&AudioCapability::bG729, "G729", 8000, 1, media::g729, priority_g729, 8, always<18>,
     [](const AudioCapability& capability) -> std::string { return capability.bG729AnnexA ? "" : "annexb=no"; },
     nothing},
    {&AudioCapability::bG729AnnexA, "G729", 8000, 1, media::g729ab, priority_g729ab, 8, always<18>, none,
     [](AudioCapability& capability, const Codec& codec) {
         // audio_capability has just set this same flag to 1; a line that says annexb=no takes it
         // back here, and plain G.729 stays through the row above.
         capability.bG729AnnexA = parameter(codec.parameters, "annexb") != "no";
     }},
    {&AudioCapability::bG7231, "G723", 8000, 1, media::g7231, priority_g7231, 7, always<4>, none, nothing},
    {&AudioCapability::bG728, "G728", 8000, 1, media::g728, priority_g728, 16, always<15>, none, nothing},
    {&AudioCapability::bG7221B24, "G7221", 16000, 1, media::g7221, priority_g7221, 24,
     g7221_payload<&AudioCapability::G7221B24>, bit_rate<24000>, read_g7221<&AudioCapability::G7221B24>},
    {&AudioCapability::bG7221B32, "G7221", 16000, 1, media::g7221, priority_g7221, 32,
     g7221_payload<&AudioCapability::G7221B32>, bit_rate<32000>, read_g7221<&AudioCapability::G7221B32>},
    {&AudioCapability::bG7221Ex, "G7221", 32000, 1, media::g7221, priority_g7221, 48,
     g7221_payload<&AudioCapability::G7221Ex>, bit_rate<48000>, read_g7221<&AudioCapability::G7221Ex>},
    {&AudioCapability::bILBC, "iLBC", 8000, 1, media::ilbc, priority_ilbc, 15,
     [](const AudioCapability& capability) -> uint32_t { return capability.usILBCPayloadType; },
     [](const AudioCapability& capability) -> std::string {
         // Only two modes exist, so whatever isn't 20 is written as 30.
         return capability.ulILBCPacketMode == 20 ? "mode=20" : "mode=30";
     },
     [](AudioCapability& capability, const Codec& codec) {
         capability.usILBCPayloadType = static_cast<uint16_t>(codec.payload);
         capability.ulILBCPacketMode = number(parameter(codec.parameters, "mode"), 30u);
     }},
    {&AudioCapability::bOPUS, "opus", 48000, 2, media::opus, priority_opus, 64,
     [](const AudioCapability& capability) -> uint32_t { return capability.usOPUSPayloadType; },
     [](const AudioCapability&) -> std::string { return "useinbandfec=1"; },
     [](AudioCapability& capability, const Codec& codec) {
         capability.usOPUSPayloadType = static_cast<uint16_t>(codec.payload);
         capability.ulOPUSSampleRate = 48000;
     }},
};

// One payload type can't stand for two modes: G.729 with and without its annex are one line.
bool is_listed(const std::vector<AudioFormat>& formats, uint32_t payload) {
    // Looks at the number alone, so it also holds back another codec that was configured with a
    // number already taken. The order of the rows decides which one stays, not the priority.
    return std::ranges::any_of(formats, [&](const AudioFormat& format) { return format.codec.payload == payload; });
}

// Indexed like H263Caps, from the smallest size to the largest; the order must stay the same in
// both, and H263Caps may not have more entries than this.
constexpr struct {
    std::string_view name;
    uint32_t width, height;
} h263_sizes[] = {{"SQCIF", 128, 96}, {"QCIF", 176, 144}, {"CIF", 352, 288}, {"CIF4", 704, 576}, {"CIF16", 1408, 1152}};

// Each wish ends with a comma, the last one too: "ccm fir,nack pli,". read_feedback searches for
// the words and doesn't mind.
std::string feedback(const RtcpFeedback& wishes) {
    std::string text;
    if (wishes.bSupportFir) text += "ccm fir,";
    if (wishes.bSupportTmmbr) text += "ccm tmmbr,";
    if (wishes.bSupportPli) text += "nack pli,";
    return text;
}

RtcpFeedback read_feedback(std::string_view text) {
    RtcpFeedback wishes;
    wishes.bSupportFir = text.find("ccm fir") != text.npos;
    wishes.bSupportTmmbr = text.find("ccm tmmbr") != text.npos;
    wishes.bSupportPli = text.find("nack pli") != text.npos;
    return wishes;
}

}  // namespace

std::vector<AudioFormat> audio_formats(const AudioCapability& capability) {
    std::vector<AudioFormat> formats;
    for (const AudioRow& row : rows) {
        // With both G.729 flags set, the first row lists 18 without parameters and the second is
        // skipped, as 18 is taken. With bG729 alone the line says annexb=no.
        if (!(capability.*row.present) || is_listed(formats, row.payload(capability))) continue;
        AudioFormat format;
        format.codec = {
            row.payload(capability), std::string(row.name), row.rate, row.channels, row.parameters(capability), {}};
        format.engine = row.engine;
        format.bandwidth = row.bandwidth;
        // The three modes of G.722.1 share one priority, so they stay together in the order of the
        // rows.
        format.priority = capability.aulPriority[row.priority];
        format.present = row.present;
        formats.push_back(std::move(format));
    }
    // Stable, so that equal priorities keep the order of the rows and the same record gives the
    // same offer each time.
    std::ranges::stable_sort(formats, {}, &AudioFormat::priority);
    return formats;
}

bool is_same_audio(const Codec& ours, const Codec& theirs) {
    if (!same(ours.name, theirs.name) || ours.rate != theirs.rate) return false;
    // G.722.1 is the one codec here that occurs several times under the same name and rate; its
    // bit rate tells the modes apart. Channels aren't compared, which lets audio_capability pass 1
    // even for opus.
    return !same(ours.name, "G7221") ||
           parameter(ours.parameters, "bitrate") == parameter(theirs.parameters, "bitrate");
}

AudioCapability audio_capability(const MediaLine& line) {
    AudioCapability capability;
    uint32_t place = 0;
    for (const Codec& codec : line.codecs) {
        // Counts unknown codecs and digits as well, so priorities start at 1 and may have gaps;
        // only their order matters.
        ++place;
        if (same(codec.name, telephone_event)) {
            capability.bH2833 = 1;
            capability.udwH2833PTValue = codec.payload;
        }
        // Goes through all rows without stopping at the first match, because one G729 line fills
        // both G.729 flags.
        for (const AudioRow& row : rows) {
            if (!is_same_audio({0, std::string(row.name), row.rate, 1, row.parameters(capability), {}}, codec))
                continue;
            // Must come before `read`, which may clear the flag again, as the row for G.729 with
            // its annex does.
            capability.*row.present = 1;
            capability.aulPriority[row.priority] = place;
            row.read(capability, codec);
        }
    }
    capability.ulPtime = line.packet_time;
    capability.usRmtMediaPort = line.port;
    return capability;
}

H264Parameters H264Parameters::parse(std::string_view text) {
    H264Parameters parameters;
    const std::string id = parameter(text, "profile-level-id");
    uint32_t value = 0;
    // Three bytes in hexadecimal: "42e01f" gives profile 0x42 = 66 and level 0x1f = 31; the middle
    // byte, the constraints, is dropped. If the id is missing or isn't six characters long, the
    // defaults stay: profile 66, level 10.
    if (std::from_chars(id.data(), id.data() + id.size(), value, 16).ec == std::errc() && id.size() == 6) {
        parameters.profile = static_cast<uint8_t>(value >> 16);
        parameters.level = static_cast<uint16_t>(value & 0xFF);
    }
    parameters.packet_mode = number(parameter(text, "packetization-mode"));
    parameters.max_mbps = number(parameter(text, "max-mbps"));
    parameters.max_fs = number(parameter(text, "max-fs"));
    parameters.max_br = number(parameter(text, "max-br"));
    return parameters;
}

std::string H264Parameters::text() const {
    // Six digits and the closing zero. Masking the level below keeps it to two digits, so the text
    // always fits.
    char id[7];
    // Profile 66 with level 31 becomes "42c01f", profile 100 becomes "64001f". The constraints are
    // made up anew, so parsing "42e01f" and writing it again doesn't give the same text.
    const uint32_t constraints = profile == 66 ? 0xC0 : 0;  // every decoder takes the plain baseline
    std::snprintf(id, sizeof id, "%02x%02x%02x", profile, constraints, level & 0xFF);
    std::string text = "profile-level-id=" + std::string(id) + ";packetization-mode=" + std::to_string(packet_mode);
    // 0 means that the level's own limit holds, and then nothing is written.
    if (max_mbps) text += ";max-mbps=" + std::to_string(max_mbps);
    if (max_fs) text += ";max-fs=" + std::to_string(max_fs);
    if (max_br) text += ";max-br=" + std::to_string(max_br);
    return text;
}

std::vector<VideoFormat> video_formats(const VideoCapability& capability) {
    std::vector<VideoFormat> formats;
    for (size_t i = 0; i < capability.H264Caps.size(); ++i) {
        const H264Capability& entry = capability.H264Caps[i];
        if (!entry.bIsExist || entry.profile == 80) continue;
        H264Parameters parameters;
        parameters.profile = entry.profile;
        parameters.level = entry.level;
        parameters.packet_mode = entry.bPktMode;
        // The record's number counts only with its flag; otherwise the parameter stays 0 and
        // text() leaves it out.
        if (entry.bHasCustomMaxMBPS) parameters.max_mbps = entry.nCustomMaxMBPS;
        if (entry.bHasCustomMaxFS) parameters.max_fs = entry.nCustomMaxFS;
        formats.push_back({{entry.uwPayloadType, "H264", 90000, 1, parameters.text(), feedback(entry.stRtcpfbCcmCap)},
                           media::h264,
                           entry.ulPriority,
                           entry.udwMaxBitRate,
                           static_cast<int>(i)});
    }

    std::string sizes;
    const H263Capability* best = nullptr;
    // From the largest size down, since the order in the line is one of preference: CIF with an
    // interval of 1 and QCIF with 2 give "CIF=1;QCIF=2".
    for (size_t i = capability.H263Caps.size(); i-- > 0;) {
        const H263Capability& entry = capability.H263Caps[i];
        if (!entry.bFlag) continue;
        // The largest size that is switched on also lends the whole format its priority, bit rate
        // and feedback.
        if (!best) best = &entry;
        sizes += (sizes.empty() ? "" : ";") + std::string(h263_sizes[i].name) + '=' +
                 std::to_string(entry.ucMPI ? entry.ucMPI : 1);
    }
    if (best) {
        // The older packing has the fixed payload type 34; the newer one needs a dynamic number
        // and starts with 96.
        const bool modern = capability.nRfc == 2429;
        formats.push_back(
            {{modern ? 96u : 34u, modern ? "H263-1998" : "H263", 90000, 1, sizes, feedback(best->stRtcpfbCcmCap)},
             media::h263,
             best->ulPriority,
             best->udwMaxBitRate,
             -1});
    }
    // Sorted before the numbers are made unique, so the preferred format keeps its own. 96, 96, 97
    // become 96, 97, 98: the second moves up to 97, which then pushes the third on. After 127 the
    // search goes on at 96, and a number below 96 that is taken moves there too.
    std::ranges::stable_sort(formats, {}, &VideoFormat::priority);
    // Two formats may have been configured with the same number.
    for (size_t i = 0; i < formats.size(); ++i)
        while (std::any_of(formats.begin(), formats.begin() + static_cast<std::ptrdiff_t>(i),
                           [&](const VideoFormat& other) { return other.codec.payload == formats[i].codec.payload; }))
            formats[i].codec.payload =
                formats[i].codec.payload < 96 || formats[i].codec.payload >= 127 ? 96 : formats[i].codec.payload + 1;
    return formats;
}

bool is_same_video(const Codec& ours, const Codec& theirs) {
    if (!same(ours.name, theirs.name)) return false;
    if (!same(ours.name, "H264")) return true;
    const H264Parameters a = H264Parameters::parse(ours.parameters), b = H264Parameters::parse(theirs.parameters);
    // The level may differ, as it only limits size and speed. Profile and packetization mode must
    // be equal, or one side couldn't read what the other sends.
    return a.profile == b.profile && a.packet_mode == b.packet_mode;
}

VideoCapability video_capability(const MediaLine& line) {
    VideoCapability capability;
    size_t h264_entries = 0;
    uint32_t place = 0;
    for (const Codec& codec : line.codecs) {
        ++place;
        // Formats beyond the places in the record are passed over, yet they still count for
        // `place`.
        if (same(codec.name, "H264") && h264_entries < capability.H264Caps.size()) {
            const H264Parameters parameters = H264Parameters::parse(codec.parameters);
            H264Capability& entry = capability.H264Caps[h264_entries++];
            entry.bIsExist = 1;
            entry.profile = parameters.profile;
            entry.level = parameters.level;
            entry.bPktMode = static_cast<uint8_t>(parameters.packet_mode);
            entry.uwPayloadType = static_cast<uint16_t>(codec.payload);
            // The flags are derived from the numbers, the reverse of what video_formats does: 0
            // means that the line named no limit.
            entry.bHasCustomMaxMBPS = parameters.max_mbps != 0;
            entry.nCustomMaxMBPS = parameters.max_mbps;
            entry.bHasCustomMaxFS = parameters.max_fs != 0;
            entry.nCustomMaxFS = parameters.max_fs;
            entry.udwMaxBitRate = line.bandwidth;
            entry.stRtcpfbCcmCap = read_feedback(codec.feedback);
            entry.ulPriority = place;
        }
        if (!same(codec.name, "H263") && !same(codec.name, "H263-1998")) continue;
        // The record has room for one H.263 format. If a line lists both kinds, the later one sets
        // this number and all the size flags anew.
        capability.nRfc = same(codec.name, "H263") ? 2190 : 2429;
        for (size_t i = 0; i < capability.H263Caps.size(); ++i) {
            H263Capability& entry = capability.H263Caps[i];
            const std::string interval = parameter(codec.parameters, h263_sizes[i].name);
            // Sizes are found by name: "CIF=1;QCIF=2" switches on entries 2 and 1, with intervals
            // of 1 and 2. QCIF is assumed only when there are no parameters at all; if there are
            // some without a known size, nothing is switched on.
            entry.bFlag = !interval.empty() || (codec.parameters.empty() && i == 1);  // QCIF is what everyone has
            if (!entry.bFlag) continue;
            entry.ucMPI = number<uint8_t>(interval, 1);
            entry.uwPayloadType = static_cast<uint16_t>(codec.payload);
            entry.udwMaxBitRate = line.bandwidth;
            entry.stRtcpfbCcmCap = read_feedback(codec.feedback);
            entry.ulPriority = place;
        }
    }
    capability.usMediaPort = line.port;
    return capability;
}

}  // namespace zan::sip
