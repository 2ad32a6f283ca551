// Pictures become H.264. The encoder is called directly: only so it can be told how large the pieces may be that a
// packet has to take whole.
#pragma once

#include <memory>

#include "platform/media/picture/picture_coder.h"

namespace zan::media {

std::unique_ptr<PictureCoder> make_h264_coder();

}  // namespace zan::media
