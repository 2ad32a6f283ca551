// The packets of a picture leave one after the other: all at once they would fill a narrow line, and the voice would
// have to wait behind them.
#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

namespace zan::media {

class PacedPackets {
public:
    using Time = std::chrono::steady_clock::time_point;

    struct Packet {
        enum Kind : uint8_t {
            fresh,
            copy,        // of the one before it
            correction,  // of fresh ones before it
            repeated,    // with its head, as it left before
        } kind = fresh;
        uint8_t payload_type = 0;
        uint32_t timestamp = 0;
        bool marker = false;
        bool matters_more = false;
        uint16_t number = 0;  // of a repeated one
        std::vector<uint8_t> payload{};
    };

    // In kbit/s; 0: nothing is paced, and what still waits is dropped.
    void set_rate(uint32_t kbits);
    bool is_on() const { return kbits_ > 0; }

    // Corrections and repeated packets go before fresh ones: somebody waits for them.
    void add(Packet packet);
    std::optional<Packet> take(Time now);
    bool has_any() const { return !urgent_.empty() || !usual_.empty(); }
    void drop_usual();

    // When there may be something to take.
    Time next(Time now) const;
    // How long the newest one has to wait.
    std::chrono::nanoseconds wait(Time now) const;

private:
    std::chrono::nanoseconds time_for(size_t bytes) const;

    uint32_t kbits_ = 0;
    size_t bytes_ = 0;
    Time free_at_{};  // the line, for the next one
    std::deque<Packet> urgent_, usual_;
};

}  // namespace zan::media
