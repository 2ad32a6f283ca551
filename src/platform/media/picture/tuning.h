// The user in his camera's pictures: darker or lighter, with more or less contrast, or nearer.
#pragma once

#include "platform/media/media_settings.h"
#include "platform/media/picture/picture.h"

namespace zan::media {

// As large as before; the same picture where nothing is wished for.
Picture tuned(const Picture& picture, const CameraTuning& tuning);

}  // namespace zan::media
