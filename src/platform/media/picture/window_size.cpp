#include "platform/media/picture/window_size.h"

namespace zan::media {

namespace {

// As the X library has it
using GetGeometry = int (*)(void* display, unsigned long window, unsigned long* root, int* x, int* y, unsigned* width,
                            unsigned* height, unsigned* border, unsigned* depth);

}  // namespace

PictureSize WindowSize::now() const {
    const auto ask = display_.find<GetGeometry>("XGetGeometry");
    if (!display_ || !ask) return {};
    unsigned long root = 0;
    int x = 0, y = 0;
    unsigned width = 0, height = 0, border = 0, depth = 0;
    if (!ask(display_.get(), window_, &root, &x, &y, &width, &height, &border, &depth)) return {};
    return {width, height};
}

}  // namespace zan::media
