/*
 * Turns the packets of a stream into decoded pictures. receive() is the whole path: packets are
 * put in order by the buffer, joined to coded pictures, queued with the time they are due, and
 * decoded once it has come. The queue is only played there, so receive() has to be called again by
 * the time next() gives. A broken picture starts a wait that holds back what follows, and
 * needs_key_frame() tells when to ask the far end; a whole picture that stands alone ends the
 * wait.
 */
#include "platform/media/picture/picture_receiver.h"

#include <algorithm>
#include <utility>

#include "common/log.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

// Some far ends can't be asked: then damaged pictures, which mend themselves bit by bit, are better than none.
constexpr auto longest_wait = 1500ms;
constexpr auto time_to_ask_again = 400ms;
constexpr auto longest_freeze = 6s;
constexpr size_t most_undecoded = 30;
// A decoder that was told nonsense may swallow all that follows, without a word.
constexpr uint32_t most_swallowed = 8, hopeless = 25;
constexpr size_t largest_picture = 4 << 20;

bool is_h264(const PictureCodec* codec) { return codec && codec->codec == &codec_named("H264"); }

}  // namespace

void PictureReceiver::follow(const Order& order, RtpStream& stream) {
    // Compared before the old order is overwritten: a new setup has to go before the next H264
    // picture.
    if (order.decoder_setup != order_.decoder_setup) is_decoder_set_up_ = false;
    order_ = order;
    stream.expect_resent(order.resent);
    stream.expect_corrections(order.corrections);
    buffer_.set_patience(order.patience);
}

void PictureReceiver::receive(RtpStream& stream, milliseconds now) {
    stream.receive(no_event_type, [&](const RtpPacket& packet, ArrivalTime, bool restarted) {
        if (order_.corrections.payload_type && packet.payload_type == order_.corrections.payload_type)
            return buffer_.pass(packet.sequence, restarted, now);
        const PictureCodec* codec = codec_of(packet.payload_type);
        if (codec) buffer_.put(packet, codec->begins(packet.payload), restarted, now);
    });
    // Asked only after all that has arrived was put in, so that nothing already here is requested
    // again.
    if (order_.gets_packets_again) stream.ask_for_packets(buffer_.missing(now));
    const auto is_next = [this](auto type, auto payload) { return this->is_next(type, payload); };
    while (const auto picture = buffer_.take(now, is_next)) join(*picture, now);
    play(now);
}

PictureReceiver::milliseconds PictureReceiver::next(milliseconds now) const {
    constexpr auto rarely = 100ms, often = 10ms;
    const auto wait = buffer_.is_waiting() ? often : rarely;
    // A picture due in 30 ms gives 30, or 10 while the buffer waits for packets; one that is
    // overdue gives 0.
    return whole_.empty() ? wait : std::clamp(whole_.front().due - now, milliseconds(0), wait);
}

bool PictureReceiver::needs_key_frame(milliseconds now) {
    const bool lacks_something = waits_since_ || is_damaged_ || buffer_.has_given_up();
    if (!lacks_something || (asked_at_ && now - *asked_at_ < time_to_ask_again)) return false;
    asked_at_ = now;
    return true;
}

void PictureReceiver::freeze(milliseconds now) { frozen_since_ = now; }

const PictureCodec* PictureReceiver::codec_of(uint8_t payload_type) const {
    for (const auto& [type, codec] : order_.codecs)
        if (type == payload_type) return codec;
    return nullptr;
}

// Where corrections are sent most of what is missing between two pictures was one of them: nobody waits for it.
bool PictureReceiver::is_next(uint8_t payload_type, std::span<const uint8_t> payload) const {
    // Judged by the payloads that join() has handed to h264_order_, so without corrections the
    // answer is always no.
    return order_.corrections.payload_type && is_h264(codec_of(payload_type)) && h264_order_.is_next(payload);
}

void PictureReceiver::join(const PictureBuffer::Whole& picture, milliseconds now) {
    const PictureCodec* codec = codec_of(picture.payload_type);
    if (!codec || !use(codec)) return;
    if (order_.corrections.payload_type && is_h264(codec))
        for (const auto payload : picture.payloads) h264_order_.take(payload);
    CodedPicture coded;
    bool is_whole = true;
    for (const auto payload : picture.payloads)
        is_whole = is_whole && coded.bytes.size() < largest_picture && codec->join(payload, coded);
    if (coded.bytes.empty()) is_whole = false;
    // It may build on what was lost, even if all its own packets are here.
    if (picture.after_loss && !coded.stands_alone) is_whole = false;
    // A decoder that can't keep up must not fall further and further behind.
    if (whole_.size() > most_undecoded) is_whole = false;
    // may_be_shown() goes first, as it must note the loss even if there are no bytes to queue.
    if (!may_be_shown(is_whole, coded.stands_alone, now) || coded.bytes.empty()) return;

    if (!std::exchange(is_decoder_set_up_, true) && is_h264(codec))
        coded.bytes.insert(coded.bytes.begin(), order_.decoder_setup.begin(), order_.decoder_setup.end());
    // Never due before the one ahead, since play() looks only at the front: with that one due at
    // 1200, a picture wanted at 1150 is put at 1200, too.
    const auto due = std::max(now + wait_(picture.timestamp), whole_.empty() ? now : whole_.back().due);
    whole_.push_back({std::move(coded.bytes), due});
}

void PictureReceiver::play(milliseconds now) {
    for (; !whole_.empty() && whole_.front().due <= now; whole_.pop_front()) {
        if (!decoder_) continue;
        const auto [shown, is_damaged] = decoder_->decode(whole_.front().coded, picture_clock(), taker_);
        swallowed_ = shown ? 0 : swallowed_ + 1;
        // The ninth in a row without a result counts as damage, so a key frame is asked for; the
        // 26th costs the decoder its place. What is still due is then thrown away, and use() makes
        // a new one for the next picture.
        if (is_damaged || swallowed_ > most_swallowed) is_damaged_ = true;
        if (swallowed_ <= hopeless) continue;
        LOG_WARNING("pictures: %u in a row can't be decoded: the decoder begins anew", swallowed_);
        decoder_.reset();
    }
}

bool PictureReceiver::may_be_shown(bool is_whole, bool stands_alone, milliseconds now) {
    if (is_whole && stands_alone) {
        waits_since_.reset();
        is_damaged_ = false;
        asked_at_.reset();
        frozen_since_.reset();
        return true;
    }
    if (!is_whole && !waits_since_) waits_since_ = now;
    if (frozen_since_ && now - *frozen_since_ < longest_freeze) return false;
    // After a loss at 10000 pictures are held back up to 11500; later ones are shown even if they
    // are damaged.
    return !waits_since_ || now - *waits_since_ > longest_wait;
}

bool PictureReceiver::use(const PictureCodec* codec) {
    if (decoder_ && codec == codec_) return true;
    codec_ = codec;
    decoder_ = codec->make_decoder();
    is_decoder_set_up_ = false;
    swallowed_ = 0;
    // It begins with nothing to build on.
    if (!waits_since_) waits_since_ = std::chrono::duration_cast<milliseconds>(picture_clock());
    asked_at_.reset();
    return decoder_ != nullptr;
}

}  // namespace zan::media
