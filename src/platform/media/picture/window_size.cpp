#include "platform/media/picture/window_size.h"

#include <dlfcn.h>

namespace zan::media {

namespace {

// As the X library has them
using OpenDisplay = void* (*)(const char* name);
using CloseDisplay = int (*)(void* display);
using GetGeometry = int (*)(void* display, unsigned long window, unsigned long* root, int* x, int* y, unsigned* width,
                            unsigned* height, unsigned* border, unsigned* depth);

template <class Function>
Function find(void* library, const char* name) {
    return reinterpret_cast<Function>(library ? dlsym(library, name) : nullptr);
}

}  // namespace

WindowSize::WindowSize(uint32_t window) : window_(window), library_(dlopen("libX11.so.6", RTLD_NOW)) {
    if (const auto open = find<OpenDisplay>(library_, "XOpenDisplay")) display_ = open(nullptr);
}

WindowSize::~WindowSize() {
    if (display_) find<CloseDisplay>(library_, "XCloseDisplay")(display_);
}

PictureSize WindowSize::now() const {
    const auto ask = find<GetGeometry>(library_, "XGetGeometry");
    if (!display_ || !ask) return {};
    unsigned long root = 0;
    int x = 0, y = 0;
    unsigned width = 0, height = 0, border = 0, depth = 0;
    if (!ask(display_, window_, &root, &x, &y, &width, &height, &border, &depth)) return {};
    return {width, height};
}

}  // namespace zan::media
