// Pictures become H.263 where GStreamer has a plug-in for it: no library for it may be linked.
#pragma once

#include <memory>

#include "platform/media/picture/picture_coder.h"

namespace zan::media {

inline constexpr char h263_encoder_element[] = "avenc_h263";

// In the newer packets.
std::unique_ptr<PictureCoder> make_h263_coder();

}  // namespace zan::media
