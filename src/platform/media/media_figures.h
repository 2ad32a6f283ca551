// What the engine counted and measured: packets, loss, jitter, delay, and how good that sounds.
#pragma once

#include <array>
#include <cstdint>

#include "platform/media/channel_record.h"

namespace zan::media {

// One direction of a stream since it was opened. For sending, loss, jitter and delay are what the far end reported.
struct StreamFigures {
    uint32_t packets = 0;
    uint32_t bit_rate = 0;  // kbit/s, over the last seconds
    uint32_t lost_packets = 0;
    uint32_t loss = 0;      // percent
    uint32_t net_loss = 0;  // percent, without packets that only came too late
    uint32_t jitter = 0;    // ms
    uint32_t delay = 0;     // ms, one way
};

// get_audio_statistic
struct AudioStatistic {
    bool is_srtp = false;
    std::array<char, 30> encode_protocol{};
    std::array<char, 30> decode_protocol{};
    uint32_t channel_id = 0;
    StreamFigures send;
    StreamFigures receive;
};

// get_video_statistic, for the main video and the presentation
struct VideoStatistic {
    std::array<char, 31> encode_name{};
    std::array<char, 31> decode_name{};
    std::array<char, 32> encoder_size{};
    std::array<char, 32> decoder_size{};
    std::array<char, 8> encoder_profile{};
    std::array<char, 8> decoder_profile{};
    bool is_srtp = false;
    uint32_t send_frame_rate = 0;
    uint32_t receive_frame_rate = 0;
    StreamFigures send;
    StreamFigures receive;
    uint32_t width = 0;  // of the received picture
    uint32_t height = 0;
    uint32_t ssrc = 0;
};
using VideoStatistics = std::array<VideoStatistic, most_pictures>;

// get_real_time_info
struct VideoRealTime {
    StreamFigures figures;
    uint32_t frame_rate = 0;
    std::array<char, 32> frame_size{};
    uint32_t width = 0;
    uint32_t height = 0;
};
struct RealTimeInfo {
    StreamFigures audio_send;
    StreamFigures audio_receive;
    VideoRealTime video_send;
    VideoRealTime video_receive;
    VideoRealTime presentation_send;
    VideoRealTime presentation_receive;
};

// get_quality_figures and the two QoS notices; the figures are means over the samples taken so far, in a local report
// over those since the last one.
struct QosFigures {
    uint32_t samples = 0;          // 0: nothing was measured, the rest is empty
    float mos = 0;                 // 1 to 5, what is heard here
    float jitter_buffer_loss = 0;  // percent
    float net_loss = 0;
    float jitter = 0;  // ms
    float delay = 0;
    float rtp_loss = 0;
    float send_mos = 0;  // as the far end's reports let it be judged
    float send_loss = 0;
    float send_jitter = 0;
    uint32_t bytes_received = 0;
    uint32_t bytes_sent = 0;
    uint32_t abnormal_time = 0;  // seconds in which something was missing
    uint32_t active_time = 0;    // seconds
    bool call_ended = false;
};

// get_channel_info: the channels as they were last opened, zero where none is.
struct ChannelInfo {
    ChannelRecord audio_send;
    ChannelRecord audio_receive;
    ChannelRecord video_send;
    ChannelRecord video_receive;
    ChannelRecord presentation_send;
    ChannelRecord presentation_receive;
};

}  // namespace zan::media
