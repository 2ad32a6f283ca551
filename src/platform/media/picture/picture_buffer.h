// The packets of pictures wait here until a picture is whole, or until nobody can hope for its missing packets any
// more.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <vector>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

class PictureBuffer {
public:
    using milliseconds = std::chrono::milliseconds;

    // How long a missing packet is waited for; 0: as long as the far end needs to send it again.
    void set_patience(milliseconds patience) { patience_ = patience; }

    // `begins`: a picture begins with this packet.
    void put(const RtpPacket& packet, bool begins, bool restarted, milliseconds now);
    // This number belongs to a correction, which brings no picture. Packets before it won't be made again any more.
    void pass(uint16_t number, bool restarted, milliseconds now);

    struct Whole {
        uint32_t timestamp = 0;
        uint8_t payload_type = 0;
        bool after_loss = false;                           // something before it never came
        std::vector<std::span<const uint8_t>> payloads{};  // valid until the next call
    };
    // `is_next`: the picture that begins with this payload follows the last one that was taken, and what is missing
    // between them was none.
    using IsNext = std::function<bool(uint8_t payload_type, std::span<const uint8_t> payload)>;
    std::optional<Whole> take(milliseconds now, const IsNext& is_next = {});

    // To be asked for now: for the first time, or once more when the answer should be here.
    std::vector<uint16_t> missing(milliseconds now);

    // Packets were given up, and no whole picture has come since.
    bool has_given_up() const { return has_given_up_; }
    // Packets are there whose picture isn't whole.
    bool is_waiting() const { return is_started_ && end_ != next_; }

private:
    struct Slot {
        bool is_full = false;
        bool is_correction = false;
        bool begins = false;
        bool marker = false;
        uint8_t payload_type = 0;
        uint32_t timestamp = 0;
        milliseconds arrived{0};      // or was asked for the last time
        milliseconds first_asked{0};  // 0: it came by itself
        std::vector<uint8_t> payload;
    };
    static constexpr uint16_t slots = 1024;  // a large picture has some hundred packets

    Slot& at(uint16_t sequence) { return slots_[sequence % slots]; }
    void restart();
    bool follows_outage(uint16_t number, milliseconds now);
    Slot* find_room(uint16_t number, uint16_t room, milliseconds now);
    void leave_corrections();
    bool find_end(uint16_t& last);
    bool skip_gap(milliseconds now, const IsNext& is_next);
    bool may_still_come(const Slot& missing, const Slot& behind, milliseconds now);
    bool may_be_corrected(uint16_t number, milliseconds now);
    void learn_answer_time(Slot& slot, milliseconds now);

    std::vector<Slot> slots_ = std::vector<Slot>(slots);
    milliseconds patience_{0}, answer_time_{40};
    milliseconds answered_at_{0};
    milliseconds longest_answer_time_{0};  // lately
    bool gets_answers_ = true;             // until it asks in vain
    bool is_started_ = false;
    uint16_t next_ = 0;       // the first packet that wasn't handed on
    uint16_t end_ = 0;        // behind the newest one
    uint16_t asked_to_ = 0;   // missing packets before this one were asked for
    uint16_t handed_on_ = 0;  // those before this one are of no use to anybody any more
    bool lost_ = false, has_given_up_ = false;
    uint16_t corrected_to_ = 0, newest_correction_ = 0;
    std::optional<milliseconds> last_correction_;
};

}  // namespace zan::media
