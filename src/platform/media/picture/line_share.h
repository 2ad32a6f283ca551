// What pictures may take of the line. Whatever is heard of it comes together here, and nobody else decides.
#pragma once

#include "platform/media/picture/guessed_room.h"
#include "platform/media/picture/line_adaptation.h"
#include "platform/media/picture/line_correction.h"
#include "platform/media/picture/line_room.h"
#include "platform/media/picture/voice_room.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class LineShare {
public:
    struct Amount {
        uint32_t kbits = ~0U;  // that the line bears: size and frame rate follow it
        uint32_t room = ~0U;   // kbit/s, beside the voice at the moment
        uint32_t largest_packet = ~0U;
        CorrectionRules::Amounts corrections{};
        uint32_t copies = 0;           // of each packet, for who doesn't get it again
        bool far_end_has_all = false;  // as it says
    };
    // Of what was agreed on, from now on. Another far end has a line of its own.
    Amount take(const VideoParams& agreed, const CorrectionRules& corrections);

    // True once when it is time to take another amount.
    bool has_changed() { return std::exchange(has_changed_, false); }

    // Several times a second, with what is known of the stream by then.
    void pass(std::chrono::milliseconds now, const StreamCounters& counters);
    void hear_voice(std::chrono::milliseconds now, const StreamCounters& voice, const StreamCounters& counters);
    // The far end lacks something, and no whole picture is on its way.
    void hear_wish(std::chrono::milliseconds now);
    // Of what was sent since the last time, in percent.
    void hear_loss(double loss, const StreamCounters& counters);
    // The far end's own estimate of what gets through, in kbit/s.
    void hear_estimate(uint32_t kbits);
    void pass_second() { has_changed_ |= adaptation_.forget(); }

private:
    void hear_report(std::chrono::milliseconds now, const StreamCounters& counters);
    uint32_t room() const { return reports_rarely_ ? guessed_.rate() : room_.rate(); }
    uint32_t copies() const { return !gets_packets_again_ && reports_rarely_ ? guessed_.copies() : 0; }
    bool far_end_has_all() const { return reports_rarely_ && far_end_has_all_; }
    void follow_room();

    bool has_changed_ = false;
    Amount taken_;
    LineAdaptation adaptation_;

    // Far ends that report often tell enough by that.
    LineRoom room_;
    GuessedRoom guessed_;
    bool reports_rarely_ = false;
    std::chrono::milliseconds began_at_{0}, often_until_{0}, reported_at_{0};
    StreamCounters reported_, heeded_;  // the last report, and the last that wasn't too soon after another
    int quick_reports_ = 0;             // in a row
    double loss_there_ = 0;             // percent
    bool far_end_has_all_ = false;

    VoiceRoom voice_;

    LineCorrection correction_;
    CorrectionRules correction_rules_;
    bool gets_packets_again_ = false;
};

}  // namespace zan::media
