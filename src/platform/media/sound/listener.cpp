#include "platform/media/sound/listener.h"

#include <cstring>

#include "platform/media/rtp/copies.h"

namespace zan::media {

namespace {
constexpr size_t most_digits = 256;
// A key's tone outlives one missing event packet, not two.
constexpr uint32_t beats_behind_event = 3;
constexpr uint32_t longest_bridge = 2;  // packets
constexpr size_t most_sound = 2048;     // bytes of a packet
}  // namespace

bool Listener::open(const AudioParams& params) {
    params_ = params;
    return use(*params.codec);
}

bool Listener::use(const Codec& codec) {
    if (&codec == codec_) return true;
    auto decoder = make_decoder(codec, rate_);
    if (!decoder) return false;
    codec_ = &codec;
    decoder_ = std::move(decoder);
    decoded_rate_ = coder_rate(codec, rate_);
    packet_samples_ = decoded_rate_ / beats_a_second;
    return true;
}

// Some ends answer with one codec and send another: those with a number of their own are understood all the same.
const Codec* Listener::codec_of(uint8_t payload_type) const {
    if (payload_type == params_.payload_type) return params_.codec;
    const Codec* fixed = find_codec(payload_type);
    return fixed && has_coder(*fixed) ? fixed : nullptr;
}

void Listener::put(const RtpPacket& packet, bool restarted) {
    if (packet.payload.size() > most_sound) return;
    if (params_.copies_payload_type == 0 || packet.payload_type != params_.copies_payload_type)
        return put_one(packet, restarted);
    const std::vector<RtpPacket> parts = taken_apart(packet);
    if (parts.empty()) return;
    // The newest comes first: it tells the buffer where the sound is now.
    put_one(parts.back(), restarted);
    for (size_t i = 0; i + 1 < parts.size(); ++i)
        if (buffer_.misses(parts[i].sequence)) put_one(parts[i], false);
}

void Listener::put_one(const RtpPacket& packet, bool restarted) {
    const bool is_event = packet.payload_type == event_type();
    if (restarted) event_time_.reset();  // another source counts its time anew
    const Codec* fixed = find_codec(packet.payload_type);
    // Some ends tell of pauses without having said that they would.
    const bool is_pause = !is_event && fixed && fixed->kind == CodecKind::pauses;
    if (is_event) put_event(packet);
    if (is_pause) put_pause(packet);
    buffer_.put(packet, !is_event && !is_pause && !packet.payload.empty() && codec_of(packet.payload_type), restarted);
}

void Listener::put_pause(const RtpPacket& packet) {
    if (packet.payload.empty()) return;
    room_.set(packet.payload[0]);
    pause_time_ = packet.timestamp;
    buffer_.expect_pause();
}

void Listener::put_event(const RtpPacket& packet) {
    if (packet.payload.size() < 4) return;
    const uint8_t digit = packet.payload[0];
    const bool ends = packet.payload[1] & 0x80;
    // All packets of a digit bear the time of its start: whichever comes first announces it, copies don't.
    if (!event_time_ || static_cast<int32_t>(packet.timestamp - *event_time_) > 0) {
        event_time_ = packet.timestamp;
        tone_ = digit_tone(digit);
        if (digit < digits && dialled_.size() < most_digits) dialled_ += digit_names[digit];
        tone_beats_ = beats_behind_event;
    } else if (packet.timestamp == *event_time_ && !ends) {
        tone_beats_ = beats_behind_event;
    }
}

void Listener::forget_sound() {
    buffer_.clear();
    ready_.clear();
    bridged_ = longest_bridge;
    pause_time_.reset();
}

void Listener::change_rate(uint32_t rate) {
    rate_ = rate;
    ready_.clear();
    if (const Codec* codec = std::exchange(codec_, nullptr)) use(*codec);
}

Frame Listener::hear(std::chrono::milliseconds now, uint32_t rate) {
    if (rate != rate_) change_rate(rate);
    Frame frame(rate);
    while (ready_.size() < frame.size()) {
        const JitterBuffer::Turn turn = buffer_.take(now);
        // Speech that breaks off sounds worse than speech that fades: what comes late is bridged for a moment.
        if (turn.kind == JitterBuffer::Turn::nothing && (bridged_ >= longest_bridge || pause_time_)) break;
        bridged_ = turn.kind == JitterBuffer::Turn::nothing ? bridged_ + 1 : 0;
        decoded_.clear();
        const Codec* codec = codec_of(turn.payload_type);
        if (turn.kind == JitterBuffer::Turn::packet && codec && use(*codec)) {
            std::vector<int16_t> left_out;
            if (!turn.left_out.empty()) decoder_->decode(turn.left_out, left_out);
            decoder_->decode(turn.payload, decoded_);
            flow_over(std::span(left_out).first(std::min<size_t>(left_out.size(), decoded_rate_ / 200)), decoded_);
            played_ = turn.timestamp;
            if (pause_time_ && static_cast<int32_t>(turn.timestamp - *pause_time_) > 0) pause_time_.reset();
            if (!decoded_.empty()) {
                packet_samples_ = decoded_.size();
                buffer_.set_packet_time(std::chrono::milliseconds(decoded_.size() * 1000 / decoded_rate_));
            }
        } else {
            decoder_->conceal(packet_samples_, turn.after_lost, decoded_);
        }
        resampler_.append(decoded_, decoded_rate_, rate, ready_);
    }
    const size_t count = std::min(ready_.size(), frame.size());
    if (pause_time_ && count < frame.size()) frame = room_.next(rate);
    std::copy_n(ready_.begin(), count, frame.begin());
    ready_.erase(ready_.begin(), ready_.begin() + static_cast<ptrdiff_t>(count));
    if (tone_ && tone_beats_ > 0) {
        --tone_beats_;
        return tone_->next(rate);
    }
    return frame;
}

}  // namespace zan::media
