// How much room a line has for pictures. Where more comes than it carries the rest waits, and the voice behind it: that
// shows before anything gets lost, since reports and their answers are longer on their way.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <deque>
#include <limits>
#include <optional>

#include "platform/media/picture/any_line.h"

namespace zan::media {

class LineRoom {
public:
    // A report of ours that was answered. Counts are those since the stream began.
    struct Trip {
        std::chrono::nanoseconds left{0};
        double ms = 0;                     // there and back
        std::optional<double> there_ms{};  // by a clock that nobody knows: only changes count
        uint64_t bytes_before = 0;
        uint32_t lost_packets = 0;
    };
    void hear(const Trip& trip);

    // What any report tells: where a line has become much narrower ours get lost as well, and nobody answers them.
    // Counts are those since the stream began.
    struct Arrival {
        std::chrono::nanoseconds heard{0};
        uint32_t packets = 0, lost_packets = 0;  // there
        uint32_t left_packets = 0;               // here, with those that were sent again
        uint64_t left_bytes = 0;
    };
    void hear(const Arrival& arrival);

    // What got lost since the last time, in percent.
    void hear_loss(double loss);

    // More isn't wanted.
    void limit(uint32_t kbits) { rate_ = std::min<double>(rate_, kbits); }

    uint32_t rate() const { return static_cast<uint32_t>(rate_); }  // kbit/s

private:
    static constexpr double endless = std::numeric_limits<double>::infinity();
    struct Way {
        double shortest = endless;  // ms; nothing waited then

        double wait(double ms, double lengthening);
    };
    struct Heard {
        Trip trip;
        double wait;  // ms
    };

    double wait_of(const Trip& trip, double passed);
    void grow(const Trip& trip, double passed);
    void hear_steady_loss(const Arrival& arrival);
    // Pictures may take this part of it.
    void keep_to_what_arrived(const Arrival& first, const Arrival& last, double part);

    double rate_ = any_line::usual;
    double proven_ = rate_;
    double full_at_ = endless;
    std::chrono::nanoseconds full_since_{0}, grown_at_{0};
    Way there_, there_and_back_;
    std::deque<Heard> heard_;               // in the last moment
    std::deque<Arrival> arrivals_, parts_;  // the latter of a second
    bool is_heeded_ = false;                // what they told of losses
};

}  // namespace zan::media
