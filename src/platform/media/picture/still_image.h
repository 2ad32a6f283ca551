// A picture from an image file: PNG, JPEG, BMP or GIF.
#pragma once

#include <optional>
#include <string>

#include "platform/media/picture/picture.h"

namespace zan::media {

// Reads the file while the caller waits. Nothing when it holds no image.
std::optional<Picture> read_image(const std::string& path);

}  // namespace zan::media
