// Codes pictures where no element of GStreamer does it well enough.
#pragma once

#include <gst/video/video.h>

#include <atomic>
#include <mutex>

#include "platform/media/picture/coded_picture.h"
#include "platform/media/picture/picture.h"

namespace zan::media {

// What a sender makes of the camera's pictures
struct PictureForm {
    PictureSize size{};
    uint32_t frame_rate = 0;
    uint32_t bit_rate = 0;       // kbit/s
    uint32_t key_frame_gap = 0;  // seconds; 0: only when one is asked for
    uint32_t coarseness = 0;     // 2 to 31, for codecs that don't keep a rate by themselves
    size_t largest_payload = 0;  // of a packet
    bool whole_units = false;    // the far end can't put pieces of H.264 together
    bool is_filled = false;      // what doesn't fit the shape is cut off; else bars stand beside the picture

    bool operator==(const PictureForm&) const = default;
};

class PictureCoder {
public:
    virtual ~PictureCoder() = default;

    // Its size is only a wish: what comes in is coded as large as it is.
    void set(const PictureForm& form);
    void ask_for_key_frame() { wants_key_frame_ = true; }
    // Has a thread of its own.
    void code(GstSample* picture, const PayloadTaker& taker);

private:
    // False: nothing can be coded in this form.
    virtual bool follow(const PictureForm& form) = 0;
    virtual void code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) = 0;

    std::mutex mutex_;
    PictureForm wanted_;
    std::atomic<bool> wants_key_frame_{false};
};

}  // namespace zan::media
