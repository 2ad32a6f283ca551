#include "platform/media/picture/h263_encoder.h"

#include <algorithm>
#include <utility>

#include "common/h263_sizes.h"
#include "common/log.h"
#include "platform/media/picture/h263_packets.h"
#include "platform/media/picture/lone_element.h"

namespace zan::media {

namespace {

// The clock of H.263; every other one would have to be agreed on.
constexpr int64_t ticks_each = 30000, seconds_each = 1001;

int64_t tick_at(GstClockTime time) {
    return static_cast<int64_t>(gst_util_uint64_scale_round(time, ticks_each, seconds_each * GST_SECOND));
}
GstClockTime time_of(int64_t tick) {
    return gst_util_uint64_scale_round(static_cast<guint64>(tick), seconds_each * GST_SECOND, ticks_each);
}

class H263Coder : public PictureCoder {
    bool follow(const PictureForm& form) override;
    void code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) override;
    void begin();

    bool can_afford(int64_t tick);

    std::unique_ptr<LoneElement> encoder_;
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

void H263Coder::begin() {
    const bool has_name = has_h263_name(form_.size.width, form_.size.height);
    // It takes for granted that a picture comes with each tick.
    const uint32_t ticks = std::max(30 / std::max(form_.frame_rate, 1U), 1U);
    const std::string rate = std::to_string(uint64_t{form_.bit_rate} * 1000 * ticks);
    const uint32_t gap = form_.key_frame_gap ? form_.key_frame_gap * form_.frame_rate : 9999;
    GstVideoInfo info;
    gst_video_info_set_format(&info, GST_VIDEO_FORMAT_I420, form_.size.width, form_.size.height);
    info.fps_n = ticks_each;
    info.fps_d = seconds_each;
    if (has_name) info.par_n = 12, info.par_d = 11;
    encoder_ = std::make_unique<LoneElement>(
        std::string(has_name ? h263_encoder_element : "avenc_h263p") + " bitrate=" + rate + " maxrate=" + rate +
            " bufsize=" + rate + " bitrate-tolerance=" + std::to_string(uint64_t{form_.bit_rate} * 500 * ticks) +
            " gop-size=" + std::to_string(gap),
        gst_video_info_to_caps(&info));
}

// It can't change its rate either: small changes aren't worth a new beginning.
bool H263Coder::follow(const PictureForm& form) {
    PictureForm same_rate = form;
    if (form.bit_rate * 4 > form_.bit_rate * 3 && form.bit_rate * 4 < form_.bit_rate * 5)
        same_rate.bit_rate = form_.bit_rate;
    if (encoder_ && same_rate == form_) return true;
    form_ = form;
    begin();
    return true;
}

// The coarsest pictures may still be too large: then there are fewer of them.
bool H263Coder::can_afford(int64_t tick) {
    const int64_t rate = int64_t{form_.bit_rate} * 1000;
    const int64_t ticks = tick - std::exchange(last_tick_, tick);
    owed_ = std::max<int64_t>(owed_ - ticks * rate * seconds_each / ticks_each, 0);
    return owed_ < rate / 4;
}

void H263Coder::code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) {
    is_key_due_ |= stands_alone;
    if (!can_afford(std::max(tick_at(GST_BUFFER_PTS(picture.buffer)), last_tick_ + 1))) return;
    if (std::exchange(is_key_due_, false))
        encoder_->tell(gst_video_event_new_downstream_force_key_unit(GST_CLOCK_TIME_NONE, GST_CLOCK_TIME_NONE,
                                                                     GST_CLOCK_TIME_NONE, FALSE, 0));
    GstBuffer* timed = gst_buffer_copy(picture.buffer);
    GST_BUFFER_PTS(timed) = time_of(last_tick_);
    const bool is_coded = encoder_->run(timed, [&](GstBuffer* made, GstCaps*) {
        std::vector<uint8_t> coded(gst_buffer_get_size(made));
        gst_buffer_extract(made, 0, coded.data(), coded.size());
        owed_ += std::ssize(coded) * 8;
        tell_time(coded, last_tick_);
        cut_newer_h263(coded, form_.largest_payload, taker);
    });
    if (is_coded) return;
    LOG_ERROR("pictures: no encoder for %ux%u", form_.size.width, form_.size.height);
    encoder_.reset();
}

}  // namespace

std::unique_ptr<PictureCoder> make_h263_coder() { return std::make_unique<H263Coder>(); }

}  // namespace zan::media
