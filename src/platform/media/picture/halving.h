// Pictures of half the width and height. Where a picture leaves in several sizes, it would cost more to scale it than
// to code it.
#pragma once

#include <gst/video/video.h>

#include "platform/media/picture/picture.h"

namespace zan::media {

// How often this size can be halved and is still as large as the wanted one.
uint32_t halvings(PictureSize size, PictureSize wanted);

// The picture, halved so often; the caller's own. `form`: what it is like before.
GstBuffer* halved(GstBuffer* picture, GstVideoInfo form, uint32_t times);

}  // namespace zan::media
