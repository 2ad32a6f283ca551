// The far end's pictures: whole ones are decoded; after a loss the last good one stands until one comes that stands
// alone. All of it happens on the thread of the stream.
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "platform/media/picture/codecs.h"
#include "platform/media/picture/h264_order.h"
#include "platform/media/picture/picture_buffer.h"
#include "platform/media/picture/picture_decoder.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class PictureReceiver {
public:
    using milliseconds = std::chrono::milliseconds;

    struct Order {
        std::vector<std::pair<uint8_t, const PictureCodec*>> codecs{};  // by payload type
        milliseconds patience{0};                                       // see PictureBuffer
        bool gets_packets_again = true;                                 // if it asks for them
        RtpStream::ResentTypes resent{};
        CorrectionTypes corrections{};
        std::vector<uint8_t> decoder_setup{};  // what comes before the first picture

        bool operator==(const Order&) const = default;
    };

    // `wait`: how long a picture that is whole must wait for the sound that belongs to it.
    using Wait = std::function<milliseconds(uint32_t timestamp)>;
    PictureReceiver(PictureTaker taker, Wait wait) : taker_(std::move(taker)), wait_(std::move(wait)) {}

    void follow(const Order& order, RtpStream& stream);
    void receive(RtpStream& stream, milliseconds now);

    // When it wants to be called again, though nothing has arrived.
    milliseconds next(milliseconds now) const;

    // True when the far end is to be asked for a picture that stands alone: at once, and again while none comes.
    bool needs_key_frame(milliseconds now);

    // The picture that is seen stands still until the far end begins anew.
    void freeze(milliseconds now);
    void unfreeze() { frozen_since_.reset(); }

private:
    struct Whole {
        std::vector<uint8_t> coded;
        milliseconds due;
    };

    const PictureCodec* codec_of(uint8_t payload_type) const;
    bool is_next(uint8_t payload_type, std::span<const uint8_t> payload) const;
    void join(const PictureBuffer::Whole& picture, milliseconds now);
    bool may_be_shown(bool is_whole, bool stands_alone, milliseconds now);
    void play(milliseconds now);
    bool use(const PictureCodec* codec);

    const PictureTaker taker_;
    const Wait wait_;
    Order order_;
    PictureBuffer buffer_;
    H264Order h264_order_;
    const PictureCodec* codec_ = nullptr;
    std::unique_ptr<PictureDecoder> decoder_;
    bool is_decoder_set_up_ = false;
    std::deque<Whole> whole_;
    bool is_damaged_ = false;                  // what is decoded, though no packet was lost
    uint32_t swallowed_ = 0;                   // pictures since the decoder showed one
    std::optional<milliseconds> waits_since_;  // for a picture that stands alone
    std::optional<milliseconds> asked_at_;
    std::optional<milliseconds> frozen_since_;
};

}  // namespace zan::media
