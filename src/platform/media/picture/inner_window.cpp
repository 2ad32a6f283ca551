/*
 * Puts a child window with the screen's default depth and visual into a client's window of another
 * depth. in() compares the two depths, creates the child and shows it; resize() changes its size
 * afterwards. Both find the functions of the X library by name at run time, through ask().
 */
#include "platform/media/picture/inner_window.h"

#include "platform/media/picture/window_size.h"

namespace zan::media {

namespace {

// As the X library has them
struct Attributes {
    unsigned long background_pixmap = 0, background = 0, border_pixmap = 0, border = 0;
    int gravity = 0, window_gravity = 0, backing_store = 0;
    unsigned long backing_planes = 0, backing_pixel = 0;
    int saves_under = 0;
    long events = 0, events_kept = 0;
    int is_unmanaged = 0;
    unsigned long colours = 0, cursor = 0;
};
enum Given : unsigned long { background = 2, border = 8, colours = 8192 };
constexpr unsigned with_pictures = 1;

// The signature comes from the arguments as they are written, so nothing converts them: a window
// needs its cast to unsigned long, or Xlib is called through a wrong type.
template <class Answer, class... Values>
Answer ask(const XDisplay& display, const char* function, Values... values) {
    return display.find<Answer (*)(void*, Values...)>(function)(display.get(), values...);
}

}  // namespace

std::unique_ptr<InnerWindow> InnerWindow::in(uint32_t outer) {
    auto inner = std::make_unique<InnerWindow>();
    const XDisplay& display = inner->display_;
    const WindowForm form = form_of(outer, display);
    if (!form.size) return nullptr;
    const int screen = ask<int>(display, "XDefaultScreen");
    const int depth = ask<int>(display, "XDefaultDepth", screen);
    if (form.depth == static_cast<unsigned>(depth)) return nullptr;

    Attributes attributes;
    attributes.background = ask<unsigned long>(display, "XBlackPixel", screen);
    attributes.colours = ask<unsigned long>(display, "XDefaultColormap", screen);
    // Where parent and child differ in depth, the X server refuses an inherited border or colormap
    // with BadMatch, so both are given though the border is 0 wide.
    inner->handle_ = static_cast<uint32_t>(ask<unsigned long>(
        display, "XCreateWindow", static_cast<unsigned long>(outer), 0, 0, form.size.width, form.size.height, 0U, depth,
        with_pictures, ask<void*>(display, "XDefaultVisual", screen), background | border | colours, &attributes));
    ask<int>(display, "XMapWindow", static_cast<unsigned long>(inner->handle_));
    ask<int>(display, "XSync", 0);
    return inner;
}

void InnerWindow::resize(PictureSize size) {
    ask<int>(display_, "XResizeWindow", static_cast<unsigned long>(handle_), size.width, size.height);
    ask<int>(display_, "XSync", 0);
}

}  // namespace zan::media
