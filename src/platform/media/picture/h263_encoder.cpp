#include "platform/media/picture/h263_encoder.h"

#include <algorithm>
#include <utility>

#include "common/h263_sizes.h"
#include "common/log.h"
#include "platform/media/picture/h263_packets.h"

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace zan::media {

namespace {

constexpr AVRational clock{1001, 30000};  // of H.263; every other one would have to be agreed on

class H263Coder : public PictureCoder {
    struct Free {
        void operator()(AVCodecContext* context) const { avcodec_free_context(&context); }
        void operator()(AVFrame* frame) const { av_frame_free(&frame); }
        void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    };

    bool follow(const PictureForm& form) override;
    void code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) override;
    bool begin();

    bool can_afford(int64_t tick);

    std::unique_ptr<AVCodecContext, Free> encoder_;
    PictureForm form_;
    int64_t last_tick_ = 0;    // when a picture came
    int64_t owed_ = 0;         // bits that went out ahead of the agreed rate
    bool is_key_due_ = false;  // the next one stands alone
};

// The encoder counts pictures where their head is to tell the time.
void tell_time(std::span<uint8_t> picture, int64_t ticks) {
    constexpr size_t shortest = 5;
    if (picture.size() < shortest) return;
    picture[2] = static_cast<uint8_t>((picture[2] & 0xfc) | (ticks >> 6 & 3));
    picture[3] = static_cast<uint8_t>((picture[3] & 3) | (ticks << 2 & 0xfc));
}

bool H263Coder::begin() {
    const bool has_name = has_h263_name(form_.size.width, form_.size.height);
    const AVCodec* codec = avcodec_find_encoder_by_name(has_name ? "h263" : "h263p");
    encoder_.reset(codec ? avcodec_alloc_context3(codec) : nullptr);
    if (!encoder_) return false;
    AVCodecContext& context = *encoder_;
    context.width = static_cast<int>(form_.size.width);
    context.height = static_cast<int>(form_.size.height);
    context.sample_aspect_ratio = has_name ? AVRational{12, 11} : AVRational{1, 1};
    context.pix_fmt = AV_PIX_FMT_YUV420P;
    context.time_base = clock;
    // It takes for granted that a picture comes with each tick.
    const uint32_t ticks = std::max(30 / std::max(form_.frame_rate, 1U), 1U);
    context.bit_rate = context.rc_max_rate = int64_t{form_.bit_rate} * 1000 * ticks;
    context.rc_buffer_size = static_cast<int>(context.bit_rate);
    context.bit_rate_tolerance = static_cast<int>(context.bit_rate / 2);
    context.gop_size = static_cast<int>(form_.key_frame_gap ? form_.key_frame_gap * form_.frame_rate : 9999);
    context.thread_count = 1;
    constexpr int below_all_levels = 100;  // it would write to the client's terminal
    context.log_level_offset = below_all_levels;
    if (avcodec_open2(&context, codec, nullptr) == 0) return true;
    LOG_ERROR("pictures: no encoder for %ux%u", form_.size.width, form_.size.height);
    encoder_.reset();
    return false;
}

// It can't change its rate either: small changes aren't worth a new beginning.
bool H263Coder::follow(const PictureForm& form) {
    PictureForm same_rate = form;
    if (form.bit_rate * 4 > form_.bit_rate * 3 && form.bit_rate * 4 < form_.bit_rate * 5)
        same_rate.bit_rate = form_.bit_rate;
    if (encoder_ && same_rate == form_) return true;
    form_ = form;
    return begin();
}

// The coarsest pictures may still be too large: then there are fewer of them.
bool H263Coder::can_afford(int64_t tick) {
    const int64_t rate = int64_t{form_.bit_rate} * 1000;
    const int64_t ticks = tick - std::exchange(last_tick_, tick);
    owed_ = std::max<int64_t>(owed_ - av_rescale(ticks * clock.num, rate, clock.den), 0);
    return owed_ < rate / 4;
}

void H263Coder::code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) {
    constexpr AVRational nanoseconds{1, 1'000'000'000};
    const auto time = static_cast<int64_t>(GST_BUFFER_PTS(picture.buffer));
    is_key_due_ |= stands_alone;
    if (!can_afford(std::max(av_rescale_q(time, nanoseconds, clock), last_tick_ + 1))) return;
    const std::unique_ptr<AVFrame, Free> frame(av_frame_alloc());
    const std::unique_ptr<AVPacket, Free> packet(av_packet_alloc());
    frame->format = encoder_->pix_fmt;
    frame->width = encoder_->width;
    frame->height = encoder_->height;
    for (guint plane = 0; plane < 3; ++plane) {
        frame->data[plane] = static_cast<uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&picture, plane));
        frame->linesize[plane] = GST_VIDEO_FRAME_PLANE_STRIDE(&picture, plane);
    }
    frame->pts = last_tick_;
    frame->pict_type = std::exchange(is_key_due_, false) ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    if (avcodec_send_frame(encoder_.get(), frame.get()) != 0) return encoder_.reset();
    while (avcodec_receive_packet(encoder_.get(), packet.get()) == 0) {
        const std::span coded(packet->data, static_cast<size_t>(packet->size));
        owed_ += packet->size * 8;
        tell_time(coded, last_tick_);
        cut_newer_h263(coded, form_.largest_payload, taker);
    }
}

}  // namespace

std::unique_ptr<PictureCoder> make_h263_coder() { return std::make_unique<H263Coder>(); }

}  // namespace zan::media
