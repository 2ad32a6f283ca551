// Who listens costs nothing: in a pause only the sound of the room is told, and the far end makes it itself.
#pragma once

#include <random>

#include "platform/media/sound/frame.h"

namespace zan::media {

// How far below the loudest sound, in decibels: 0 to 127, as packets of pauses say it.
inline uint8_t quietness(const Frame& frame) {
    double power = 0;
    for (const int16_t sample : frame) power += static_cast<double>(sample) * sample;
    if (power == 0) return 127;
    const double decibels = 10 * std::log10(power / static_cast<double>(frame.size()) / (32768.0 * 32768.0));
    return static_cast<uint8_t>(std::clamp(-decibels, 0.0, 127.0));
}

class PauseDetector {
public:
    // True as long as nobody speaks.
    bool hear(const Frame& frame) {
        constexpr double speech_above_room = 8, loudest_room = 45, quietest_room = -75, rise = 0.1;  // dB, a beat
        constexpr int longest_breath = 15;  // beats that still belong to speech
        const double level = -quietness(frame);
        room_ = std::max(quietest_room, std::min({level, room_ + rise, -loudest_room}));
        const bool speaks = level > -loudest_room || level > room_ + speech_above_room;
        beats_ = speaks ? 0 : std::min(beats_ + 1, longest_breath);
        return beats_ == longest_breath;
    }

private:
    double room_ = -60;
    int beats_ = 0;
};

class RoomSound {
public:
    void set(uint8_t quietness) { amplitude_ = 32768 * std::pow(10, -(quietness & 0x7F) / 20.0) * std::sqrt(3.0); }

    Frame next(uint32_t rate) {
        Frame frame(rate);
        std::uniform_real_distribution<double> sample(-amplitude_, amplitude_);
        for (int16_t& value : frame) value = clipped(static_cast<int32_t>(sample(dice_)));
        return frame;
    }

private:
    double amplitude_ = 0;
    std::minstd_rand dice_;
};

}  // namespace zan::media
