// A client has one of its windows moved.
#pragma once

#include <cstdint>
#include <span>

#include "platform/media/media_settings.h"

namespace zan::media {

// Waits for the display. `stack`: windows that lie in front of each other from now on, the last one of all.
void move_window(const WindowPlace& place, std::span<const uint32_t> stack);

}  // namespace zan::media
