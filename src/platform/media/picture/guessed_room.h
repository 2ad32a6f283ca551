// How much room a line has for pictures when the far end reports rarely. But it asks for a whole picture as soon as
// something gets lost: more and more is sent until it does.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <limits>
#include <optional>

#include "platform/media/picture/any_line.h"

namespace zan::media {

class GuessedRoom {
public:
    using Time = std::chrono::milliseconds;

    GuessedRoom() = default;
    // As has been found otherwise.
    explicit GuessedRoom(uint32_t kbits) : rate_(kbits), next_(Step::climb) {}

    // `sent`: bytes since the stream began.
    void pass(Time now, uint64_t sent);

    // The far end lacks something, and no whole picture is on its way.
    void hear_wish(Time now);

    struct Report {
        std::optional<double> trip{};  // ms
        double loss = 0;               // percent, since the report before
        double sent = 0;               // kbit/s, since then
    };
    void hear(const Report& report);

    void limit(uint32_t kbits) { rate_ = std::min<double>(rate_, kbits); }

    uint32_t rate() const { return static_cast<uint32_t>(rate_); }  // kbit/s
    // How often each packet has to be sent once more, because some get lost whatever is sent.
    uint32_t copies() const;

private:
    static constexpr double endless = std::numeric_limits<double>::infinity();

    void heed_wish(double kbits);
    void take_less(double kbits);
    bool is_full(double trip);
    void grow(double carried);

    enum class Step {
        leap,   // nothing has ever been lost
        climb,  // until something gets lost again, or the line is nearly full
        stay,   // until the next report
    };

    double rate_ = any_line::usual;
    double step_rate_ = rate_;  // when the last step was taken
    Step next_ = Step::leap;
    double full_at_ = endless, most_carried_ = 0;
    bool was_full_ = false;  // as long trips have shown
    Time stepped_at_{0}, grown_at_{0}, wished_at_{0};
    uint64_t sent_ = 0;

    double empty_trip_ = 60;                            // ms, a usual one until more is known
    std::optional<double> full_trip_{};                 // for which less is sent now
    double doubted_ = 0;                                // a rate that may have been right
    bool took_less_ = false, loses_with_less_ = false;  // since the last report
    int wishes_ = 0;                                    // since then
    struct Before {
        double rate, full_at;
        Step next;
    };
    std::optional<Before> before_wishes_{};  // for which less is sent since then
    int asks_anyway_ = 0;                    // so often between two reports, though nothing gets lost
    bool loses_packets_ = false, seems_to_lose_ = false;
    Report last_{};
    double usual_loss_ = 0;
    bool may_leap_again_ = true, has_heard_ = false;
};

}  // namespace zan::media
