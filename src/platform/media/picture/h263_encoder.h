// Pictures become H.263. The encoder is called directly: only so its pictures may have any size, and are no newer than
// what everybody reads.
#pragma once

#include <memory>

#include "platform/media/picture/picture_coder.h"

namespace zan::media {

// In the newer packets.
std::unique_ptr<PictureCoder> make_h263_coder();

}  // namespace zan::media
