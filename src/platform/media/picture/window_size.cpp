/*
 * Asks the X library for a window's geometry and keeps size and depth; when the display, the
 * function or the window is missing, the form comes back empty.
 */
#include "platform/media/picture/window_size.h"

namespace zan::media {

namespace {

// As the X library has it
using GetGeometry = int (*)(void* display, unsigned long window, unsigned long* root, int* x, int* y, unsigned* width,
                            unsigned* height, unsigned* border, unsigned* depth);

}  // namespace

WindowForm form_of(uint32_t window, const XDisplay& display) {
    const auto ask = display.find<GetGeometry>("XGetGeometry");
    if (!display || !ask) return {};
    unsigned long root = 0;
    int x = 0, y = 0;
    unsigned width = 0, height = 0, border = 0, depth = 0;
    // The call returns 0 when it fails. It fills in all the values, so those that nobody needs
    // must have a place, too.
    if (!ask(display.get(), window, &root, &x, &y, &width, &height, &border, &depth)) return {};
    return {{width, height}, depth};
}

}  // namespace zan::media
