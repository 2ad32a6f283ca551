// Decodes H.263 where GStreamer has a plug-in for it: no library for it may be linked.
#pragma once

#include <memory>

#include "platform/media/picture/picture_decoder.h"

namespace zan::media {

inline constexpr char h263_decoder_element[] = "avdec_h263";

std::unique_ptr<PictureDecoder> make_h263_decoder();

}  // namespace zan::media
