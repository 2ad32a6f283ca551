// What comes from the far end of a call: packets in any order, sound out every 20 ms, and the digits it dials.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/media/rtp/jitter_buffer.h"
#include "platform/media/rtp/rtp_stream.h"
#include "platform/media/sound/coders.h"
#include "platform/media/sound/frame.h"
#include "platform/media/sound/pauses.h"
#include "platform/media/sound/resampler.h"
#include "platform/media/sound/tone.h"

namespace zan::media {

class Listener {
public:
    bool open(const AudioParams& params);
    void set_depth(const JitterBuffer::Depth& depth) { buffer_.set_depth(depth); }
    uint32_t event_type() const {
        return params_.telephone_event_payload_type ? params_.telephone_event_payload_type : no_event_type;
    }

    void put(const RtpPacket& packet, bool restarted);
    Frame hear(std::chrono::milliseconds now, uint32_t rate);
    void forget_sound();

    // Of the newest packet that was played since the last call
    std::optional<uint32_t> take_played() { return std::exchange(played_, std::nullopt); }
    uint32_t late() const { return buffer_.late(); }
    uint32_t dropped() const { return buffer_.dropped(); }
    // What the far end dialled since the channel was opened.
    const std::string& dialled() const { return dialled_; }

private:
    void put_one(const RtpPacket& packet, bool restarted);
    void put_event(const RtpPacket& packet);
    void put_pause(const RtpPacket& packet);
    const Codec* codec_of(uint8_t payload_type) const;
    bool use(const Codec& codec);
    void change_rate(uint32_t rate);

    AudioParams params_;
    JitterBuffer buffer_;
    const Codec* codec_ = nullptr;
    std::unique_ptr<Decoder> decoder_;
    uint32_t rate_ = usual_rate;  // of what is heard
    uint32_t decoded_rate_ = 0;
    Resampler resampler_;
    size_t packet_samples_ = 0;
    std::vector<int16_t> decoded_;
    std::vector<int16_t> ready_;  // at the rate of what is heard

    std::optional<uint32_t> played_;
    uint32_t bridged_ = 2;  // packets made up since the last real one

    std::optional<uint32_t> pause_time_;  // nobody speaks since then
    RoomSound room_;

    std::optional<uint32_t> event_time_;
    std::optional<Tone> tone_;
    uint32_t tone_beats_ = 0;
    std::string dialled_;
};

}  // namespace zan::media
