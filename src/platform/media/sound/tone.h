// Steady tones and the sound of the telephone keys.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/media/sound/frame.h"

namespace zan::media {

class Tone {
public:
    // Two frequencies at once; 0: only one.
    Tone(double first, double second, double amplitude) : first_(first), second_(second), amplitude_(amplitude) {}

    Frame next(uint32_t rate) {
        Frame frame(rate);
        for (int16_t& sample : frame) {
            double value = std::sin(phase(first_, rate));
            if (second_ > 0) value = (value + std::sin(phase(second_, rate))) / 2;
            sample = static_cast<int16_t>(value * amplitude_);
            ++position_;
        }
        position_ %= rate;  // whole hertz repeat every second
        return frame;
    }

private:
    double phase(double frequency, uint32_t rate) const { return 2 * M_PI * frequency * position_ / rate; }

    double first_, second_, amplitude_;
    uint32_t position_ = 0;
};

// The digits as they travel in telephone events: 0 to 9, 10 *, 11 #, 12 to 15 A to D, 16 flash.
constexpr uint32_t digits = 16;
constexpr char digit_names[] = "0123456789*#ABCD";

inline std::optional<Tone> digit_tone(uint32_t digit) {
    if (digit >= digits) return std::nullopt;
    constexpr double rows[] = {697, 770, 852, 941}, columns[] = {1209, 1336, 1477, 1633};
    constexpr uint8_t keys[digits] = {13, 0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 14, 3, 7, 11, 15};
    return Tone(rows[keys[digit] / 4], columns[keys[digit] % 4], 12000);
}

}  // namespace zan::media
