/*
 * Joins one call's RTP stream with its talker, its listener and the judgement of its quality. On
 * each beat `hear` moves packets from the stream to the listener and takes a frame out, while
 * `speak` hands a frame to the talker; `second` gathers notices. One mutex guards what the
 * client's side and the beat share. A direction has to be opened before it is started, because
 * `second` reads the name of its codec.
 */
#include <utility>

#include "common/log.h"
#include "platform/media/sound/call_sound.h"

namespace zan::media {

bool CallSound::open(Direction direction, const AudioParams& params) {
    const std::lock_guard lock(mutex_);
    if (direction != media::receive) {
        if (!talker_.open(params)) return false;
        // Codecs are compared by address. Opening anew with the same one leaves nothing to tell.
        tells_encoder_ = sends_ != params.codec;
        sends_ = params.codec;
    }
    if (direction != media::send) {
        if (!listener_.open(params)) return false;
        tells_decoder_ = receives_ != params.codec;
        receives_ = params.codec;
        stream_->set_clock_rate(params.codec->clock_rate);
    }
    return true;
}

void CallSound::start(Direction direction) {
    const std::lock_guard lock(mutex_);
    if (direction != media::receive) is_sending_ = true;
    if (direction == media::send) return;
    // Only a direction that stood still starts empty; one that runs on keeps the sound it has
    // buffered.
    if (!is_receiving_) listener_.forget_sound();
    is_receiving_ = true;
}

void CallSound::stop(Direction direction) {
    const std::lock_guard lock(mutex_);
    if (direction != media::receive) is_sending_ = false;
    if (direction != media::send) is_receiving_ = false;
}

void CallSound::set_depth(const JitterBuffer::Depth& depth) {
    const std::lock_guard lock(mutex_);
    listener_.set_depth(depth);
}

bool CallSound::send_digit(uint32_t digit, bool as_event) {
    const std::lock_guard lock(mutex_);
    return is_sending_ && passage.load().is_open && talker_.send_digit(digit, as_event);
}

std::string CallSound::dialled() const {
    const std::lock_guard lock(mutex_);
    return listener_.dialled();
}

// Takes no lock itself: its callers hold `mutex_` already, which isn't recursive.
Quality::Sample CallSound::sample() const {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return {stream_->counters(), listener_.late(), listener_.dropped(),
            std::chrono::duration_cast<std::chrono::milliseconds>(now)};
}

StreamFigures CallSound::sent() const {
    const std::lock_guard lock(mutex_);
    return quality_.send(sample());
}

StreamFigures CallSound::received() const {
    const std::lock_guard lock(mutex_);
    return quality_.receive(sample());
}

QosFigures CallSound::means(const QualityLimits& limits) {
    const std::lock_guard lock(mutex_);
    if (quality_.means().samples == 0)
        quality_.second(sample(), is_sending_ ? sends_ : nullptr, is_receiving_ ? receives_ : nullptr, limits);
    return quality_.means();
}

bool CallSound::was_heard_lately() const {
    constexpr uint32_t longest_pause = 30;
    const std::lock_guard lock(mutex_);
    // If nothing was ever heard, both counts are equal and the answer is no, also in the first
    // seconds. After 60 seconds, 29 unheard ones in a row still pass and 30 don't.
    return is_receiving_ && unheard_seconds_ < std::min(seconds_, longest_pause);
}

std::optional<std::chrono::nanoseconds> CallSound::delay() const {
    const std::lock_guard lock(mutex_);
    return is_receiving_ && passage.load().is_open ? delay_ : std::nullopt;
}

Frame CallSound::delayed(const Frame& frame) {
    const size_t beats = held_back;
    if (beats == 0 && waits_for_picture_.empty()) return frame;
    waits_for_picture_.push_back(frame);
    // With 3 beats the first three calls give silence and the fourth gives the first frame, so
    // each comes out 60 ms late. If the number falls, the loop below drops the oldest frames; at 0
    // only the newest is left and the queue is empty again.
    if (waits_for_picture_.size() <= beats) return Frame(frame.rate());
    while (waits_for_picture_.size() > beats + 1) waits_for_picture_.pop_front();
    const Frame next = waits_for_picture_.front();
    waits_for_picture_.pop_front();
    return next;
}

Frame CallSound::hear(std::chrono::milliseconds now, uint32_t rate) {
    const std::lock_guard lock(mutex_);
    // The sockets are emptied also while nobody listens: old sound must not come out later.
    stream_->receive(listener_.event_type(), [this](const RtpPacket& packet, ArrivalTime, bool restarted) {
        if (is_receiving_) listener_.put(packet, restarted);
    });
    // Silence takes the same way through the queue, so that frames held back before a stop don't
    // come out after the next start.
    if (!is_receiving_) return delayed(Frame(rate));
    const Frame heard = delayed(listener_.hear(now, rate));
    if (const auto timestamp = listener_.take_played())
        if (const auto age = stream_->age_of(*timestamp, wall_clock())) delay_ = *age + held_back.load() * beat;
    return heard;
}

void CallSound::speak(const Frame& frame) {
    // A channel that is opened anew is back at once. After a hold somebody else may listen, who isn't to hear the rest
    // of a PIN.
    constexpr uint32_t longest_change = 10;
    const std::lock_guard lock(mutex_);
    silent_beats_ = is_sending_ ? 0 : silent_beats_ + 1;
    // The eleventh beat in a row without sending, after 220 ms, is the first that drops the
    // digits.
    if (!passage.load().is_open || silent_beats_ > longest_change) talker_.forget_digits();
    if (is_sending_)
        talker_.speak(frame, *stream_);
    else
        talker_.pause();
}

void CallSound::tell_unheard() {
    const auto unheard = stream_->unheard();
    // The flag is exchanged last, so it is used up only when there is something to warn of. Each
    // call warns once.
    if (!unheard || !is_receiving_ || std::exchange(told_unheard_, true)) return;
    const auto& [from, expected] = *unheard;
    LOG_WARNING("sound from %s port %u dropped, expected from %s port %u", from.text().c_str(), from.port,
                expected.text().c_str(), expected.port);
}

void CallSound::second(const ReportTimes& times, std::vector<Notice>& notices) {
    // Done before the mutex is taken, so the beat needn't wait for it.
    stream_->exchange_reports();

    const std::lock_guard lock(mutex_);
    if (is_sending_ && std::exchange(tells_encoder_, false))
        notices.push_back(SessionCodec{session_, media::audio, 0, std::string(sends_->name)});
    if (is_receiving_ && std::exchange(tells_decoder_, false))
        notices.push_back(SessionCodec{session_, media::audio, 1, std::string(receives_->name)});
    if (!is_sending_ && !is_receiving_) return;
    tell_unheard();

    talker_.expect_loss(stream_->counters().far_loss);
    ++seconds_;
    const bool is_judged =
        quality_.second(sample(), is_sending_ ? sends_ : nullptr, is_receiving_ ? receives_ : nullptr, times.limits);
    unheard_seconds_ = is_judged ? 0 : unheard_seconds_ + 1;
    // Equality tells a silent stretch once: with an interval of 5 in its fifth second, not again
    // in the sixth. An interval of 0 must be ruled out first, as it would equal the 0 of every
    // judged second.
    if (times.mos && unheard_seconds_ == times.mos) notices.push_back(MosValue{session_, 0});
    if (is_judged) tell_quality(times, notices);
}

void CallSound::tell_quality(const ReportTimes& times, std::vector<Notice>& notices) {
    if (times.mos && seconds_ % times.mos == 0) {
        const double mos = quality_.mos_since_asked();
        const StreamFigures heard = quality_.receive(sample());
        notices.push_back(AudioNetwork{session_, quality_.loss_since_asked(), heard.delay, heard.jitter});
        notices.push_back(MosValue{session_, static_cast<float>(mos * 1000)});
        // A MOS of 2.0 gives level 2 and is marked with 1; 3.0 gives level 3 and 0. `net_level_`
        // starts at 0, which no MOS yields, so the first level is always told.
        const uint32_t level = mos < 1.6 ? 1 : mos < 2.4 ? 2 : mos < 3.1 ? 3 : mos < 3.8 ? 4 : 5;
        if (level != std::exchange(net_level_, level))
            notices.push_back(NetQuality{session_, level < 3 ? 1u : 0u, level});
    }
    if (times.qos && seconds_ % times.qos == 0) {
        notices.push_back(QosReport{session_, quality_.means()});
        notices.push_back(LocalQosReport{session_, quality_.means_since_asked()});
    }
}

}  // namespace zan::media
