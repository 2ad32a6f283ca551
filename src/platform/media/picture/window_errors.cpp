#include "platform/media/picture/window_errors.h"

#include <dlfcn.h>

#include <mutex>
#include <utility>

#include "common/log.h"

namespace zan::media {

namespace {

// As the X library has them; it is there only when something shows windows.
struct XError {
    int type;
    void* display;
    unsigned long resource, serial;
    unsigned char error, request, minor;
};
using Handler = int (*)(void* display, XError* error);

Handler client_handler = nullptr;

int handle(void* display, XError* error) {
    constexpr unsigned char no_window = 3, no_drawable = 9, no_context = 13;
    if (error->error != no_window && error->error != no_drawable && error->error != no_context)
        return client_handler ? client_handler(display, error) : 0;
    static unsigned long told = 0;
    if (std::exchange(told, error->resource) != error->resource) LOG_INFO("window 0x%lx is gone", error->resource);
    return 0;
}

}  // namespace

void survive_vanished_windows() {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    void* library = dlopen("libX11.so.6", RTLD_NOW);
    if (!library) return;
    const auto set_handler = reinterpret_cast<Handler (*)(Handler)>(dlsym(library, "XSetErrorHandler"));
    // A client may have set its own since the last time.
    if (const Handler before = set_handler ? set_handler(handle) : handle; before != handle) client_handler = before;
}

}  // namespace zan::media
