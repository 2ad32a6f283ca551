#include "platform/media/picture/picture_sender.h"

#include <algorithm>
#include <utility>

namespace zan::media {

namespace {

constexpr size_t packets_to_repeat = 256;  // a second or so

std::string caps_of(PictureSize size) {
    return "video/x-raw,pixel-aspect-ratio=1/1,width=" + std::to_string(size.width) +
           ",height=" + std::to_string(size.height);
}

}  // namespace

PictureSender::~PictureSender() {
    if (look_) camera_.look_away(look_);
    encoder_.reset();
    gst_caps_replace(&camera_caps_, nullptr);
    gst_caps_replace(&caps_, nullptr);
}

void PictureSender::follow(const Order& order) {
    if (order == order_ && encoder_ && !encoder_->has_failed()) return;
    const Order before = std::exchange(order_, order);
    payload_type_ = order.payload_type;
    largest_payload_ = order.largest_payload;
    frame_rate_ = order.form.frame_rate;
    const bool goes_on = encoder_ && !encoder_->has_failed() && before.codec == order.codec &&
                         before.form.key_frame_gap == order.form.key_frame_gap &&
                         (order.codec->follows_changes || before.form == order.form);
    if (!goes_on) return begin();
    if (before.form.bit_rate != order.form.bit_rate) encoder_->set("encoder", "bitrate", order.form.bit_rate * 1000);
    if (before.form.size != order.form.size) encoder_->set_caps("size", caps_of(order.form.size));
    camera_.change(look_, {order.form.size, order.form.frame_rate});
}

void PictureSender::begin() {
    // Nobody hands pictures to an encoder that is just being changed.
    if (look_) camera_.look_away(std::exchange(look_, 0));
    encoder_ = Pipeline::make(
        "appsrc name=in is-live=true format=time max-bytes=0 max-buffers=2 leaky-type=downstream ! "
        "videoscale add-borders=true ! capsfilter name=size ! " +
            order_.codec->encoder_with(order_.form) + " ! appsink name=out enable-last-sample=false sync=false",
        {.out = [this, codec = order_.codec](GstSample* coded) { send(coded, *codec); }});
    if (!encoder_) return;
    stream_.keep_sent(packets_to_repeat);
    encoder_->set_caps("size", caps_of(order_.form.size));
    if (!encoder_->start()) return;
    look_ = camera_.look({order_.form.size, order_.form.frame_rate}, [this](const Picture& picture) { take(picture); });
}

void PictureSender::ask_for_key_frame() {
    if (encoder_) encoder_->ask_for_key_frame();
}

// A camera has its own rate: as many pictures go on as were agreed.
void PictureSender::take(const Picture& picture) {
    const uint32_t rate = std::max<uint32_t>(frame_rate_, 1);
    const std::chrono::nanoseconds gap{1'000'000'000 / rate}, now = picture_clock();
    if (now + gap / 4 < next_picture_) return;
    next_picture_ = std::max(next_picture_ + gap, now);

    // The encoder divides its bits among the pictures that are announced here.
    GstCaps* caps = gst_sample_get_caps(picture.sample());
    if (caps != camera_caps_ || rate != caps_rate_) {
        gst_caps_replace(&camera_caps_, caps);
        caps_rate_ = rate;
        GstCaps* made = gst_caps_copy(caps);
        gst_caps_set_simple(made, "framerate", GST_TYPE_FRACTION, rate, 1, nullptr);
        gst_caps_take(&caps_, made);
    }
    GstSample* announced = gst_sample_new(gst_sample_get_buffer(picture.sample()), caps_, nullptr, nullptr);
    encoder_->put(announced);
    gst_sample_unref(announced);
}

void PictureSender::send(GstSample* coded, const PictureCodec& codec) {
    GstBuffer* buffer = gst_sample_get_buffer(coded);
    GstMapInfo map;
    if (!gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    const auto timestamp = static_cast<uint32_t>(gst_util_uint64_scale(GST_BUFFER_PTS(buffer), 90000, GST_SECOND));
    codec.cut({map.data, map.size}, largest_payload_, [&](std::span<const uint8_t> payload, bool ends_picture) {
        stream_.send(static_cast<uint8_t>(payload_type_), timestamp, ends_picture, payload);
    });
    gst_buffer_unmap(buffer, &map);
    ++pictures_;
}

}  // namespace zan::media
