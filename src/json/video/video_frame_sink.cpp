/*
 * Passes the pictures of three streams on to the client, each stream through a sink of its own.
 * The callbacks at the end bring a picture to on_frame, which drops it while the stream is off,
 * announces a new size first, scales if asked to, and lets hand_on put it into the frame queue or
 * the shared memory. The client's functions only set atomics that the next picture takes up, apart
 * from opening the memory early.
 */
#include "json/video/video_frame_sink.h"

#include <json/value.h>

#include <array>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "json/base/message_ring.h"
#include "json/video/shared_picture.h"

namespace zan {

namespace {

// The client passes these numbers to ActiveFrameQueue, and they aren't checked there. With another
// value, sizes are still announced but hand_on delivers no picture.
enum Mode : uint32_t { frame_queue = 1, shared_memory = 2 };

// Counted over all streams together, so the cnt of one stream can skip numbers.
std::atomic<uint32_t> shown_pictures = 0;

class VideoFrameSink {
public:
    // For "local" the notices say local_video_frame_param and the memory is called localFrame.
    explicit VideoFrameSink(const std::string& stream)
        : description_(stream + "_video_frame_param"), store_(stream + "Frame") {}

    // Set by the client's threads, read with the next picture.
    std::atomic<uint64_t> wanted = 0;  // width << 32 | height
    std::atomic<bool> tell_size = false;

    MsgQueuePair* queue() { return rings_.pair(); }

    void go_to_client(uint32_t how, bool on) {
        mode_ = how;
        // Whoever reads the memory may open it before there is a picture.
        if (on && how == shared_memory) store_.open();
        // Set last, so that a picture which finds the stream on also finds the mode meant for it.
        active_ = on;
    }

    void on_frame(PictureSize size, std::span<const uint8_t> frame) {
        if (!active_ || size.width == 0 || size.height == 0) return;
        // The flag is cleared by the first test even if the size has changed as well, so both
        // causes together give one notice.
        if (tell_size.exchange(false) || size != size_) begin_size(size);
        if (scaled_size_ == size_) return hand_on(size_, frame);
        if (frame.size() < size_.bytes()) return;  // a cut picture can't be scaled
        scale_i420(frame.data(), size_, scaled_.data(), scaled_size_);
        hand_on(scaled_size_, scaled_);
    }

private:
    void begin_size(PictureSize size) {
        size_ = size;
        scaled_size_ = size;
        // Read once, so that width and height belong to the same request.
        const uint64_t target = wanted;
        const auto width = static_cast<uint32_t>(target >> 32), height = static_cast<uint32_t>(target);
        // Pictures are only made smaller. The wanted height merely takes part in this test, the
        // real one follows from the width to keep the proportions: 1280 x 720 with 500 x 300
        // wanted gives width 504, then 504 * 720 / 1280 = 283, rounded up to 288.
        if (width != 0 && width < size.width && height < size.height) {
            scaled_size_.width = up_to_8(width);
            const auto exact = static_cast<uint64_t>(scaled_size_.width) * size.height / size.width;
            scaled_size_.height = up_to_8(static_cast<uint32_t>(exact));
            scaled_.resize(scaled_size_.bytes());
        }
        Json::Value notice;
        notice["description"] = description_;
        notice["type"] = 0;
        notice["width"] = scaled_size_.width;
        notice["height"] = scaled_size_.height;
        notice["original_width"] = size.width;
        notice["original_height"] = size.height;
        rings_.push(MessageRings::texts, notice.toStyledString());
    }

    static uint32_t up_to_8(uint32_t length) { return (length + 7) / 8 * 8; }

    void hand_on(PictureSize size, std::span<const uint8_t> picture) {
        if (mode_ == frame_queue) {
            // The queue gets the pixels alone. The client knows their size from the last notice of
            // type 0, which is why begin_size comes first.
            rings_.push_frame(picture);
        } else if (mode_ == shared_memory && store_.show(size, picture)) {
            // The notice follows only when the picture is in the memory, so a client that reacts
            // to it finds the picture there.
            Json::Value notice;
            notice["description"] = description_;
            notice["type"] = 1;
            notice["cnt"] = ++shown_pictures;
            if (!store_.has_usual_name()) notice["memory"] = store_.name();
            rings_.push(MessageRings::texts, notice.toStyledString());
        }
    }

    const std::string description_;
    std::atomic<bool> active_ = false;
    std::atomic<uint32_t> mode_ = frame_queue;
    MessageRings rings_;
    SharedPicture store_;
    // No lock guards these and the buffer below, so the pictures of one stream must come one at a
    // time.
    PictureSize size_, scaled_size_;
    std::vector<uint8_t> scaled_;
};

// Made when the library is loaded: what the service still sends when it stops at the end of the process finds them.
std::array<VideoFrameSink, 3> sinks{VideoFrameSink("local"), VideoFrameSink("remote"), VideoFrameSink("data")};

// Streams count from 1. For 0 or 4 the result is null, and the client's functions then do nothing.
VideoFrameSink* sink_of(uint32_t stream) { return stream >= 1 && stream <= 3 ? &sinks[stream - 1] : nullptr; }

}  // namespace

}  // namespace zan

using zan::sink_of;

void OnLocalVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length) {
    sink_of(1)->on_frame({width, height}, {frame, length});
}

void OnRemoteVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length) {
    sink_of(2)->on_frame({width, height}, {frame, length});
}

void OnDataVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length) {
    sink_of(3)->on_frame({width, height}, {frame, length});
}

void ActiveFrameQueue(uint32_t stream, bool active, uint32_t mode) {
    if (auto* sink = sink_of(stream)) sink->go_to_client(mode, active);
}

MsgQueuePair* GetVideoFrameStore(uint32_t stream) {
    auto* sink = sink_of(stream);
    return sink ? sink->queue() : nullptr;
}

void SetResampleParam(uint32_t stream, uint32_t width, uint32_t height) {
    if (auto* sink = sink_of(stream)) {
        // The size must be stored before the flag is raised, or a picture in between would use up
        // the flag with the old size. A width of 0 ends the scaling.
        sink->wanted = static_cast<uint64_t>(width) << 32 | height;
        sink->tell_size = true;
    }
}

// A stream that is off keeps the flag, since on_frame returns before clearing it, and announces
// its size with the first picture after it is turned on.
void ResetForceFrame() {
    for (const uint32_t stream : {1, 2, 3}) sink_of(stream)->tell_size = true;
}
