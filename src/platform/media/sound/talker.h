// What goes to the far end of a call: the sound of every beat as packets, and digits in between.
#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <vector>

#include "platform/media/rtp/copies.h"
#include "platform/media/rtp/rtp_stream.h"
#include "platform/media/sound/coders.h"
#include "platform/media/sound/frame.h"
#include "platform/media/sound/pauses.h"
#include "platform/media/sound/resampler.h"
#include "platform/media/sound/tone.h"

namespace zan::media {

class Talker {
public:
    // The stream goes on with its numbers and times, whatever codec it had before.
    bool open(const AudioParams& params);

    void speak(const Frame& frame, RtpStream& stream);
    // Nothing is sent, but time goes on: what follows later fits to it.
    void pause();

    bool send_digit(uint32_t digit, bool as_event);
    void forget_digits();  // those that haven't been sent yet

    void expect_loss(double percent) {
        if (encoder_) encoder_->expect_loss(percent);
    }

private:
    struct Digit {
        uint32_t digit;
        bool as_event;
    };
    void send_packets(const Frame& frame, RtpStream& stream);
    void send_packet(std::span<const uint8_t> payload, RtpStream& stream);
    void send_room(const Frame& frame, RtpStream& stream);
    void send_event(RtpStream& stream);

    AudioParams params_;
    std::unique_ptr<Encoder> encoder_;
    uint32_t rate_ = usual_rate;  // of what is said
    uint32_t coded_rate_ = 0;
    Resampler resampler_;
    std::vector<int16_t> waiting_;  // samples for the codec
    uint32_t timestamp_ = 0;
    bool begins_ = true;  // the next packet is the first after a pause
    PauseDetector pauses_;
    uint32_t beats_of_pause_ = 0;
    Copies copies_;

    std::deque<Digit> digits_;
    uint32_t beats_of_digit_ = 0;
    uint32_t event_start_ = 0;
    std::optional<Tone> tone_;
};

}  // namespace zan::media
