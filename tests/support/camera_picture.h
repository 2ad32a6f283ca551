// What the engine's camera sees at the moment, whoever looks. Nothing while it is closed.
#pragma once

#include "platform/media/engine.h"

namespace zan::media {

inline PictureSize camera_picture() {
    const Access access;
    return access.engine ? access.engine->cameras->camera.size() : PictureSize{};
}

}  // namespace zan::media
