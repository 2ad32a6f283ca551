#include "platform/media/picture/film.h"

#include <gst/video/video.h>

#include <thread>

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr PictureSize usual_size{640, 360};
constexpr uint32_t frame_rate = 25;
constexpr auto picture_time = std::chrono::nanoseconds(1s) / frame_rate;

// Colours and the shape of pixels are fixed, too: where one of them changes, a film would begin anew in its middle.
GstCaps* caps_of(PictureSize size) {
    GstVideoInfo info;
    gst_video_info_set_format(&info, GST_VIDEO_FORMAT_I420, size.width, size.height);
    info.fps_n = frame_rate;
    info.fps_d = 1;
    GstCaps* caps = gst_video_info_to_caps(&info);
    gst_structure_remove_field(gst_caps_get_structure(caps, 0), "interlace-mode");  // can't be changed
    return caps;
}

// What is seen until the first picture comes
Picture black(PictureSize size) {
    constexpr uint8_t no_light = 16, no_colour = 128;
    const size_t area = size.area();
    GstBuffer* buffer = gst_buffer_new_allocate(nullptr, area * 3 / 2, nullptr);
    gst_buffer_memset(buffer, 0, no_light, area);
    gst_buffer_memset(buffer, area, no_colour, area / 2);
    GstCaps* caps = caps_of(size);
    GstSample* sample = gst_sample_new(buffer, caps, nullptr, nullptr);
    Picture picture(sample);
    gst_sample_unref(sample);
    gst_caps_unref(caps);
    gst_buffer_unref(buffer);
    return picture;
}

// What a slow disk or encoder has no time for is left out: large pictures would soon fill the memory.
std::string elements_for(PictureSize size) {
    const std::string bit_rate = std::to_string(size.area() * 4);
    return "appsrc name=in format=time max-bytes=64000000 max-buffers=50 leaky-type=downstream ! videoconvert ! "
           "videoscale add-borders=true ! capsfilter name=size ! openh264enc rate-control=bitrate gop-size=50 "
           "bitrate=" +
           bit_rate +
           " ! h264parse name=coded ! queue ! avimux name=both ! filesink name=file "
           "appsrc name=sound format=time max-bytes=4000000 leaky-type=downstream ! queue ! both.";
}

}  // namespace

void Film::begin(const std::string& path) {
    // Blocks of the codec have sixteen pixels, and rows begin at every fourth.
    const PictureSize seen = source_.size();
    const PictureSize size = seen ? PictureSize{(seen.width + 7) & ~7u, (seen.height + 7) & ~7u} : usual_size;
    newest_.emplace(black(size));
    worker_.post([self = shared_from_this(), path, size] { self->open(path, size); });
    look_ = source_.look({size, frame_rate}, [this](const Picture& picture) {
        const std::lock_guard lock(mutex_);
        newest_.emplace(picture);
    });
}

void Film::open(const std::string& path, PictureSize size) {
    auto file = Pipeline::make(elements_for(size), {});
    if (!file) return;
    file->set("file", "location", path.c_str());
    GstCaps* caps = caps_of(size);
    file->set("size", "caps", caps);
    gst_caps_unref(caps);
    if (!file->start()) return;
    const std::lock_guard lock(mutex_);
    file_ = std::move(file);
}

void Film::add(const Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!file_) return;
    const auto stamped = [this](GstBuffer* buffer, std::chrono::nanoseconds duration) {
        GST_BUFFER_PTS(buffer) = static_cast<GstClockTime>(time_.count());
        GST_BUFFER_DURATION(buffer) = static_cast<GstClockTime>(duration.count());
        return buffer;
    };
    if (time_ == 0ns) file_->set_caps("sound", caps_of_sound(frame.rate()));
    file_->put("sound", stamped(gst_buffer_new_memdup(frame.data(), frame.size() * sizeof(int16_t)), beat));
    if (time_ % picture_time == 0ns) {
        GstSample* const newest = newest_->sample();
        GstBuffer* buffer = stamped(gst_buffer_copy(gst_sample_get_buffer(newest)), picture_time);
        GstCaps* caps = gst_caps_copy(gst_sample_get_caps(newest));
        gst_caps_set_simple(caps, "framerate", GST_TYPE_FRACTION, static_cast<int>(frame_rate), 1, nullptr);
        GstSample* sample = gst_sample_new(buffer, caps, nullptr, nullptr);
        gst_caps_unref(caps);
        file_->put(sample);
        gst_sample_unref(sample);
        gst_buffer_unref(buffer);
    }
    time_ += beat;
}

bool Film::finish() {
    source_.look_away(look_);
    bool is_whole = false;
    {
        const std::lock_guard lock(mutex_);
        is_whole = file_ && !file_->has_failed();
    }
    worker_.post([self = shared_from_this()] {
        std::unique_ptr<Pipeline> file;
        {
            const std::lock_guard lock(self->mutex_);
            file.swap(self->file_);
        }
        if (!file) return;
        // Pictures wait for the sound that is written between them: nobody waits any more for one that has ended.
        file->end("sound");
        for (int tries = 0; tries < 100 && file->waiting() && !file->has_failed(); ++tries)
            std::this_thread::sleep_for(10ms);
        // Players find their way by what is written last. The encoder needn't know: it would only complain.
        file->end("coded");
        file->wait_until_written();
    });
    return is_whole;
}

}  // namespace zan::media
