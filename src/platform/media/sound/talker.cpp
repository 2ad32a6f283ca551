#include "platform/media/sound/talker.h"

#include <array>
#include <utility>

namespace zan::media {

namespace {

// A digit lasts 180 ms, its last packet is sent three times, and 60 ms of ordinary sound keep two digits apart.
constexpr uint32_t digit_beats = 9;
constexpr uint32_t end_packets = 3;
constexpr uint32_t pause_beats = 3;
constexpr size_t most_digits = 64;

constexpr size_t largest_payload = 1275;

}  // namespace

bool Talker::open(const AudioParams& params) {
    auto encoder = make_encoder(params, rate_);
    if (!encoder) return false;
    params_ = params;
    if (params_.packet_time < 10 || params_.packet_time > 60 || params_.packet_time % 10) params_.packet_time = 20;
    // Opus has no frames of 30 or 50 ms.
    if (params_.codec == &codec_named("OPUS") && (params_.packet_time == 30 || params_.packet_time == 50))
        params_.packet_time = 20;
    encoder_ = std::move(encoder);
    coded_rate_ = coder_rate(*params.codec, rate_);
    waiting_.clear();
    return true;
}

void Talker::speak(const Frame& frame, RtpStream& stream) {
    if (!encoder_) return;
    if (std::exchange(rate_, frame.rate()) != frame.rate() && !open(params_)) return;
    if (digits_.empty()) {
        const bool is_pause = params_.pause_payload_type && pauses_.hear(frame);
        return is_pause ? send_room(frame, stream) : send_packets(frame, stream);
    }

    const Digit digit = digits_.front();
    const uint32_t beat_number = beats_of_digit_++;
    if (beat_number < digit_beats) {
        if (digit.as_event) return send_event(stream);
        if (!tone_) tone_ = digit_tone(digit.digit);
        return send_packets(tone_->next(rate_), stream);
    }
    if (beat_number + 1 == digit_beats + pause_beats) {
        digits_.pop_front();
        beats_of_digit_ = 0;
        tone_.reset();
    }
    send_packets(digit.as_event ? frame : Frame(rate_), stream);
}

void Talker::pause() {
    if (!encoder_) return;
    timestamp_ += params_.codec->clock_rate / 1000 * static_cast<uint32_t>(beat.count());
    waiting_.clear();
    begins_ = true;
}

void Talker::send_room(const Frame& frame, RtpStream& stream) {
    constexpr uint32_t repeated_after = 50;  // beats: whoever watches the stream sees that it lives
    const uint8_t level = quietness(frame);
    if (beats_of_pause_++ % repeated_after == 0)
        stream.send(static_cast<uint8_t>(params_.pause_payload_type), timestamp_, false, {&level, 1});
    pause();
}

bool Talker::send_digit(uint32_t digit, bool as_event) {
    as_event = as_event && params_.telephone_event_payload_type != 0;
    if (!encoder_ || digits_.size() >= most_digits || digit > digits || (!as_event && digit == digits)) return false;
    digits_.push_back({digit, as_event});
    return true;
}

void Talker::forget_digits() {
    digits_.clear();
    beats_of_digit_ = 0;
    tone_.reset();
}

void Talker::send_packet(std::span<const uint8_t> payload, RtpStream& stream) {
    const auto payload_type = static_cast<uint8_t>(params_.payload_type);
    const bool begins = std::exchange(begins_, false);
    if (params_.copies_payload_type == 0) {
        stream.send(payload_type, timestamp_, begins, payload);
        return;
    }
    if (begins) copies_.forget();
    stream.send(static_cast<uint8_t>(params_.copies_payload_type), timestamp_, begins,
                copies_.add({payload_type, timestamp_, {payload.begin(), payload.end()}}, params_.copies));
}

void Talker::send_packets(const Frame& frame, RtpStream& stream) {
    beats_of_pause_ = 0;
    resampler_.append(frame, rate_, coded_rate_, waiting_);
    const size_t samples = coded_rate_ / 1000 * params_.packet_time;
    size_t taken = 0;
    for (; waiting_.size() - taken >= samples; taken += samples) {
        std::array<uint8_t, largest_payload> payload;
        const size_t size = encoder_->encode(std::span(waiting_).subspan(taken, samples), payload);
        if (size)
            send_packet({payload.data(), size}, stream);
        else
            begins_ = true;
        timestamp_ += params_.codec->clock_rate / 1000 * params_.packet_time;
    }
    waiting_.erase(waiting_.begin(), waiting_.begin() + static_cast<ptrdiff_t>(taken));
}

void Talker::send_event(RtpStream& stream) {
    const uint32_t number = beats_of_digit_ - 1;
    if (number == 0) {
        event_start_ = timestamp_;
        waiting_.clear();
    }
    const uint32_t event_clock =
        params_.telephone_event_clock ? params_.telephone_event_clock : params_.codec->clock_rate;
    const uint32_t beats = std::min(number + 1, digit_beats - end_packets + 1);
    const uint32_t duration = event_clock / 1000 * static_cast<uint32_t>(beat.count()) * beats;
    const bool ends = number + end_packets >= digit_beats;
    constexpr uint8_t volume = 10;  // -10 dBm0
    const uint8_t payload[4] = {static_cast<uint8_t>(digits_.front().digit),
                                static_cast<uint8_t>((ends ? 0x80 : 0) | volume), static_cast<uint8_t>(duration >> 8),
                                static_cast<uint8_t>(duration)};
    stream.send(static_cast<uint8_t>(params_.telephone_event_payload_type), event_start_, number == 0, payload);
    timestamp_ += params_.codec->clock_rate / 1000 * static_cast<uint32_t>(beat.count());
    begins_ = true;
}

}  // namespace zan::media
