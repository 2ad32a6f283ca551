// A picture on its way through the engine. It stays where a camera or a decoder put it: only who needs its bytes
// copies.
#pragma once

#include <gst/gst.h>

#include <chrono>
#include <cstdint>
#include <functional>
#include <vector>

namespace zan::media {

// The common clock of all pictures
std::chrono::nanoseconds picture_clock();

struct PictureSize {
    uint32_t width = 0;
    uint32_t height = 0;

    bool operator==(const PictureSize&) const = default;
    explicit operator bool() const { return width && height; }
    uint32_t area() const { return width * height; }
};

class Picture {
public:
    explicit Picture(GstSample* sample) : sample_(gst_sample_ref(sample)) {}
    Picture(const Picture& other) : Picture(other.sample_) {}
    Picture& operator=(const Picture&) = delete;
    ~Picture() { gst_sample_unref(sample_); }

    GstSample* sample() const { return sample_; }
    PictureSize size() const;

    // Planes Y, U and V without gaps; U and V have half the width and height, rounded up. Empty when it can't be read.
    std::vector<uint8_t> i420() const;

private:
    GstSample* sample_;
};

// Called on the thread that made the picture: quick, or it holds up the next one.
using PictureTaker = std::function<void(const Picture& picture)>;

}  // namespace zan::media
