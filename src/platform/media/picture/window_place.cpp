/*
 * Moves one window and then stacks others, with one X call for both. The error handler is set
 * first, because a window may vanish before its request arrives.
 */
#include "platform/media/picture/window_place.h"

#include <algorithm>

#include "platform/media/picture/window_errors.h"
#include "platform/media/picture/x_display.h"

namespace zan::media {

namespace {

// As the X library has them
struct Changes {
    // Order and types are those of the library's structure. It reads only the fields whose bits
    // are set in `what`; the rest may stay 0.
    int x = 0, y = 0, width = 0, height = 0, border = 0;
    unsigned long sibling = 0;
    int stack_mode = 0;  // above the sibling
};
enum Change : unsigned { to_x = 1, to_y = 2, to_width = 4, to_height = 8, with_sibling = 32, stacked = 64 };
using Configure = int (*)(void* display, unsigned long window, int screen, unsigned what, Changes* changes);

}  // namespace

void move_window(const WindowPlace& place, std::span<const uint32_t> stack) {
    survive_vanished_windows();
    const XDisplay display;
    // Asks the window manager, too: some windows are parts of another, some stand for themselves.
    const auto configure = display.find<Configure>("XReconfigureWMWindow");
    if (!display || !configure) return;
    const auto change = [&](uint32_t window, unsigned what, Changes changes) {
        configure(display.get(), window, 0, what, &changes);
    };

    // X11 carries positions in 16 bits: 40000 would wrap to a negative one, so it becomes 32767.
    const auto within_reach = [](int64_t at) { return static_cast<int>(std::clamp<int64_t>(at, -32767, 32767)); };
    // A width or height of 0 means that it stays as it is: 640 by 0 sets the bits 1, 2 and 4, and
    // the height isn't touched.
    const unsigned sizes = (place.width ? to_width : 0U) | (place.height ? to_height : 0U);
    change(place.window, to_x | to_y | sizes,
           {within_reach(place.x), within_reach(place.y), within_reach(place.width), within_reach(place.height)});
    // Each goes right above the one before: of a, b and c, b is put on a, then c on b. The first
    // is never moved, and fewer than two windows need nothing.
    for (size_t i = 1; i < stack.size(); ++i) change(stack[i], with_sibling | stacked, {.sibling = stack[i - 1]});
}

}  // namespace zan::media
