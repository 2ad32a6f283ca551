// Pictures without their details, for lines that have no time for more: they need few bits, and the pictures that build
// on them bring the details back.
#pragma once

#include <gst/video/video.h>

namespace zan::media {

// With so many pixels as one, each way. The caller's own.
GstBuffer* softened(const GstVideoFrame& picture, int pixels);

}  // namespace zan::media
