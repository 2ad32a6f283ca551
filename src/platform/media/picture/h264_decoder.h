// Reads pictures in H.264.
#pragma once

#include <memory>

#include "platform/media/picture/picture_decoder.h"

namespace zan::media {

std::unique_ptr<PictureDecoder> make_h264_decoder();

}  // namespace zan::media
