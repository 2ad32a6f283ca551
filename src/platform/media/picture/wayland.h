// Programs of X11 run on a Wayland desktop, too, but its screen is black for them.
#pragma once

namespace zan::media {

// Waits for the display.
bool is_wayland_desktop();

}  // namespace zan::media
