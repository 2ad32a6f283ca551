// How much pictures may take where a line drops at once what it can't carry. There the voice gets lost while the
// pictures arrive: they come evenly, and each of its packets finds the line just filled.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class VoiceRoom {
public:
    using Time = std::chrono::milliseconds;
    struct Moment {
        Time at{0};
        StreamCounters voice{}, pictures{};
    };

    // Several times a second. `kbits`: the rate that pictures keep to at the moment.
    void pass(Time now, const StreamCounters& voice, const StreamCounters& pictures, uint32_t kbits);

    uint32_t rate() const { return static_cast<uint32_t>(rate_); }  // kbit/s
    // Nothing else gets through while a long one does.
    uint32_t largest_packet() const;

private:
    static constexpr double endless = UINT32_MAX;

    void hear(const Moment& now, uint32_t kbits);
    void wait_for_more(Time now);
    void grow(Time now);
    void doubt(const StreamCounters& pictures);
    bool is_limited() const { return proven_ != endless; }

    double rate_ = endless;
    double proven_ = endless;  // from which it grows
    Time full_at_{0}, patience_{0};

    Moment begun_, reported_;          // since when is counted, and the last report about the voice
    bool loses_much_ = false;          // as that said
    std::optional<Moment> doubted_{};  // since when both may have lost something, though only the voice's loss is known

    double loss_ = 0;        // of the voice, when less was sent for it
    double usual_loss_ = 0;  // that stays whatever is sent
    int in_vain_ = 0;        // times in a row
};

}  // namespace zan::media
