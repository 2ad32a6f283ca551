// Packets come unevenly and out of order, sound must not: they wait here, undecoded, for their turn.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

class JitterBuffer {
public:
    using milliseconds = std::chrono::milliseconds;

    struct Depth {
        milliseconds start{30};   // so little is always needed
        milliseconds refill{60};  // gathered anew after it ran dry: so the depth follows the jitter
        milliseconds calm{30};    // as much is enough again when the network has been calm for a while
        milliseconds excess{80};  // more than this, for longer than `patience`, is only delay
        milliseconds patience{1000};
    };

    void set_depth(const Depth& depth) { depth_ = depth; }

    // How long the sound in one packet lasts, as the decoder found out.
    void set_packet_time(milliseconds time) { packet_time_ = time; }

    // Packets without sound (telephone events) keep their place in the order but are never played.
    void put(const RtpPacket& packet, bool has_sound, bool restarted);

    struct Turn {
        enum Kind { packet, lost, nothing } kind = nothing;
        uint8_t payload_type = 0;
        std::span<const uint8_t> payload;     // valid until the next call
        std::span<const uint8_t> after_lost;  // the packet behind a lost one may hold a copy of it
        uint32_t timestamp = 0;
        std::span<const uint8_t> left_out{};  // the packet before this one, which is too much
    };

    // One call for each packet's time of sound; `now` is the time of the beat.
    Turn take(milliseconds now);

    void clear();

    // The far end has stopped speaking: running dry is no fault of the network.
    void expect_pause() { is_pause_expected_ = true; }

    // This packet's turn is still to come, and it isn't here.
    bool misses(uint16_t sequence) const;

    uint32_t late() const { return late_; }        // came after their turn
    uint32_t dropped() const { return dropped_; }  // thrown away because the far end's clock is faster

private:
    struct Slot {
        bool is_full = false;
        bool has_sound = false;
        uint8_t payload_type = 0;
        uint32_t timestamp = 0;
        std::vector<uint8_t> payload;
    };
    static constexpr size_t slots = 64;

    Slot& at(uint16_t sequence) { return slots_[sequence % slots]; }
    void leave(Slot& slot);
    void judge_gap(milliseconds now);
    bool is_refilled(milliseconds now);
    bool is_too_deep(milliseconds now);
    bool has_spare(milliseconds now);

    Depth depth_;
    milliseconds packet_time_{20};
    std::array<Slot, slots> slots_;
    bool is_started_ = false;
    bool is_dry_ = true;
    bool was_dry_ = false;
    bool goes_on_ = false;
    milliseconds dry_since_{0}, last_gap_{0};
    bool is_pause_expected_ = false;
    uint16_t next_ = 0;
    size_t waiting_ = 0;  // full slots with sound
    milliseconds first_waiting_{0};
    milliseconds deep_since_{0};
    milliseconds spare_since_{0};
    milliseconds calm_time_{5000};
    bool has_shrunk_ = false;
    uint32_t late_ = 0, dropped_ = 0;
};

}  // namespace zan::media
