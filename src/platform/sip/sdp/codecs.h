// How the codecs of the capability records are called in session descriptions.
#pragma once

#include <string>
#include <vector>

#include "platform/media/channel_record.h"
#include "platform/sip/sdp/description.h"

namespace zan::sip {

struct AudioFormat {
    Codec codec;
    media::AudioCodec engine = media::g711a;
    uint32_t bandwidth = 64;  // kbit/s
    uint32_t priority = 0;    // the smallest comes first
    uint8_t AudioCapability::*present = nullptr;
};

// What the record lists, in its order of preference.
std::vector<AudioFormat> audio_formats(const AudioCapability& capability);

// The same codec in the same mode; payload types may differ.
bool is_same_audio(const Codec& ours, const Codec& theirs);

// What a far end's line lists, as a record.
AudioCapability audio_capability(const MediaLine& line);

struct VideoFormat {
    Codec codec;
    media::VideoCodec engine = media::h264;
    uint32_t priority = 0;
    uint32_t bandwidth = 0;
    int entry = 0;  // of H264Caps, or -1 - the entry of H263Caps
};

std::vector<VideoFormat> video_formats(const VideoCapability& capability);
bool is_same_video(const Codec& ours, const Codec& theirs);
VideoCapability video_capability(const MediaLine& line);

// The parameters of an H.264 format.
struct H264Parameters {
    uint8_t profile = 66;
    uint16_t level = 10;  // level_idc
    uint32_t packet_mode = 0;
    uint32_t max_mbps = 0, max_fs = 0, max_br = 0;  // 0: as the level says

    static H264Parameters parse(std::string_view text);
    std::string text() const;
};

constexpr char telephone_event[] = "telephone-event";

}  // namespace zan::sip
