#include "platform/media/picture/picture_sender.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/thread_name.h"

namespace zan::media {

namespace {

constexpr auto longest_wait = std::chrono::milliseconds(100);  // of a picture, before it leaves

std::string caps_of(const PictureCodec& codec, PictureSize size) {
    return "video/x-raw,pixel-aspect-ratio=" + std::string(codec.pixel_shape(size)) +
           ",width=" + std::to_string(size.width) + ",height=" + std::to_string(size.height);
}

std::pair<int, int> shape_of(const PictureCodec& codec, PictureSize size) {
    char* rest = nullptr;
    const auto pixel_width = std::strtol(codec.pixel_shape(size), &rest, 10);
    const auto pixel_height = std::strtol(rest + 1, nullptr, 10);
    return {static_cast<int>(size.width * pixel_width), static_cast<int>(size.height * pixel_height)};
}

}  // namespace

PictureSender::~PictureSender() {
    if (look_) source_.look_away(look_);
    encoder_.reset();
    stream_.pace(0);
    if (sending_.joinable()) sending_.join();
    gst_caps_replace(&source_caps_, nullptr);
    gst_caps_replace(&caps_, nullptr);
}

void PictureSender::follow(const Order& order) {
    if (order == order_ && encoder_ && !encoder_->has_failed()) return;
    const Order before = std::exchange(order_, order);
    // Each picture is on its way before the next one comes.
    stream_.pace(order.rate * 11 / 10);
    const auto now = picture_clock(), left_at = key_frame_left_at_.load();
    if (left_at != not_yet && left_at > now) key_frame_left_at_ = now + stream_.wait();
    if (!sending_.joinable())
        sending_ = std::thread([this] {
            name_this_thread("zan-sending");
            stream_.send_waiting();
        });
    payload_type_ = order.payload_type;
    frame_rate_ = order.form.frame_rate;
    if (!encoder_ || before.resent_type != order.resent_type) stream_.keep_sent(packets_to_repeat, order.resent_type);
    stream_.send_copies(order.copies);
    stream_.correct(order.correction_types, order.corrections.key_frames, order.corrections.others);
    // Elements keep no rate by themselves: for another one nothing has to begin anew.
    PictureForm same = order.form;
    same.bit_rate = before.form.bit_rate, same.frame_rate = before.form.frame_rate;
    const bool goes_on = encoder_ && !encoder_->has_failed() && before.codec == order.codec &&
                         (coder_ ? before.form.is_filled == same.is_filled : before.form == same);
    if (!goes_on) return begin();
    if (coder_) coder_->set(order.form);
    if (before.form.size != order.form.size) fit_size();
    source_.change(look_, {order.form.size, order.form.frame_rate});
}

// Upright pictures take as many pixels as others: with bars beside them they would be a third as large.
PictureSize PictureSender::size() const {
    const auto [width, height] = order_.form.size;
    const bool is_turned = order_.codec->can_stand_upright && is_upright_ != (width < height);
    return is_turned ? PictureSize{height, width} : order_.form.size;
}

bool PictureSender::turns() {
    const PictureSize shown = source_.size();
    const bool is_upright = shown ? shown.width < shown.height : is_upright_;
    if (std::exchange(is_upright_, is_upright) == is_upright) return false;
    if (encoder_) fit_size();
    return true;
}

void PictureSender::fit_size() {
    wanted_ = size();
    encoder_->set_caps("size", caps_of(*order_.codec, size()));
    const auto [wide, high] = shape_of(*order_.codec, size());
    encoder_->set("shape", "aspect-ratio", wide, high);
}

void PictureSender::begin() {
    // Nobody hands pictures to an encoder that is just being changed.
    if (look_) source_.look_away(std::exchange(look_, 0));
    encoder_.reset();
    const PictureCodec& codec = *order_.codec;
    coder_ = codec.make_coder ? codec.make_coder() : nullptr;
    if (coder_) coder_->set(order_.form);
    PictureForm form = order_.form;
    form.coarseness = coarseness_;
    encoder_ = Pipeline::make(
        "appsrc name=in is-live=true format=time max-bytes=0 max-buffers=2 leaky-type=downstream ! " +
            std::string(order_.form.is_filled ? "video/x-raw ! aspectratiocrop name=shape ! " : "") +
            "videoscale add-borders=true ! capsfilter name=size ! " + (coder_ ? "" : codec.encoder_with(form) + " ! ") +
            "appsink name=out enable-last-sample=false sync=false",
        {.out = [this, &codec](GstSample* sample) { send(sample, codec); }});
    if (!encoder_) return;
    fit_size();
    first_picture_ = pictures_ + left_out_;
    if (!encoder_->start()) return;
    look_ = source_.look({order_.form.size, order_.form.frame_rate}, [this](const Picture& picture) { take(picture); });
}

void PictureSender::keep_rate(uint32_t kbits) {
    constexpr double finest = 2, coarsest = 31;
    constexpr uint32_t fewest_pictures = 3;
    const uint32_t rate = order_.form.frame_rate, pictures = pictures_, left_out = left_out_;
    const double sent = std::max(pictures - std::exchange(counted_pictures_, pictures), 1u);
    const double all = sent + left_out - std::exchange(counted_left_out_, left_out);
    // The picture at the beginning is large, and says nothing about those behind it.
    if (!encoder_ || coder_ || pictures + left_out - first_picture_ < 2 * frame_rate_) return;
    // Twice as coarse a picture has a little more than half the bits. Those that the line had no time for need theirs.
    const double of_pictures = left_for_pictures(kbits, order_.corrections) * all / sent;
    const double needed = coarseness_ * 1.1 * of_pictures / order_.form.bit_rate * rate / frame_rate_;
    frame_rate_ = needed > coarsest ? std::max(static_cast<uint32_t>(rate * coarsest / needed), fewest_pictures) : rate;
    const auto wanted = static_cast<uint32_t>(std::clamp(needed, finest, coarsest));
    // Small changes aren't worth a new beginning.
    if (wanted * 4 < coarseness_ * 5 && wanted * 5 > coarseness_ * 3) return;
    if (std::exchange(coarseness_, wanted) != wanted) begin();
}

void PictureSender::ask_for_key_frame() {
    // Much waits when the line has become narrower. Nobody can build on that: it would only hold up the whole picture.
    if (key_frame_left_at_.load() <= picture_clock() && stream_.wait() > longest_wait) stream_.drop_waiting();
    key_frame_left_at_ = not_yet;
    if (coder_)
        coder_->ask_for_key_frame();
    else if (encoder_)
        encoder_->ask_for_key_frame();
}

// A camera has its own rate: as many pictures go on as were agreed.
void PictureSender::take(const Picture& picture) {
    // While a large one leaves the next would only grow old here.
    const uint32_t rate = std::max<uint32_t>(frame_rate_, 1);
    const std::chrono::nanoseconds gap{1'000'000'000 / rate}, now = picture_clock();
    if (now + gap / 4 < next_picture_) return;
    next_picture_ = std::max(next_picture_ + gap, now);
    if (stream_.wait() > longest_wait) {
        ++left_out_;
        return;
    }

    GstCaps* caps = gst_sample_get_caps(picture.sample());
    if (caps != source_caps_ || rate != caps_rate_ || wanted_ != caps_wanted_) announce(caps, rate, wanted_);
    GstBuffer* buffer = halved(gst_sample_get_buffer(picture.sample()), source_form_, halvings_);
    GstSample* announced = gst_sample_new(buffer, caps_, nullptr, nullptr);
    encoder_->put(announced);
    gst_sample_unref(announced);
    gst_buffer_unref(buffer);
}

// The encoder divides its bits among as many pictures as it is told of.
void PictureSender::announce(GstCaps* caps, uint32_t rate, PictureSize wanted) {
    gst_caps_replace(&source_caps_, caps);
    caps_rate_ = rate;
    caps_wanted_ = wanted;
    const bool is_known =
        gst_video_info_from_caps(&source_form_, caps) && GST_VIDEO_INFO_FORMAT(&source_form_) == GST_VIDEO_FORMAT_I420;
    const auto width = static_cast<uint32_t>(source_form_.width), height = static_cast<uint32_t>(source_form_.height);
    halvings_ = is_known ? halvings({width, height}, wanted) : 0;
    GstCaps* made = gst_caps_copy(caps);
    gst_caps_set_simple(made, "framerate", GST_TYPE_FRACTION, rate, 1, nullptr);
    if (halvings_)
        gst_caps_set_simple(made, "width", G_TYPE_INT, width >> halvings_, "height", G_TYPE_INT, height >> halvings_,
                            nullptr);
    gst_caps_take(&caps_, made);
}

// `sample`: a packet, or what the coder makes packets of.
void PictureSender::send(GstSample* sample, const PictureCodec& codec) {
    GstBuffer* buffer = gst_sample_get_buffer(sample);
    const auto timestamp = static_cast<uint32_t>(gst_util_uint64_scale(GST_BUFFER_PTS(buffer), 90000, GST_SECOND));
    const auto taker = [&](std::span<const uint8_t> payload, bool ends_picture) {
        if (!is_key_frame_) {
            CodedPicture piece;
            codec.join(payload, piece);
            is_key_frame_ = piece.stands_alone;
        }
        stream_.send(static_cast<uint8_t>(payload_type_), timestamp, ends_picture, payload, is_key_frame_);
        if (!ends_picture) return;
        ++pictures_;
        if (std::exchange(is_key_frame_, false)) key_frame_left_at_ = picture_clock() + stream_.wait();
    };
    if (coder_) return coder_->code(sample, taker);
    GstMapInfo map;
    if (!gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    codec.unpack({map.data, map.size}, taker);
    gst_buffer_unmap(buffer, &map);
}

}  // namespace zan::media
