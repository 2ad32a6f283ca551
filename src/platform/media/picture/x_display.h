// The display that has the client's windows. The X library is there only when something shows windows.
#pragma once

#include <dlfcn.h>

namespace zan::media {

class XDisplay {
public:
    XDisplay() : library_(dlopen("libX11.so.6", RTLD_NOW)) {
        if (const auto open = find<void* (*)(const char* name)>("XOpenDisplay")) display_ = open(nullptr);
    }
    // What was asked for is done by then.
    ~XDisplay() {
        if (display_) find<int (*)(void* display)>("XCloseDisplay")(display_);
    }
    XDisplay(const XDisplay&) = delete;
    XDisplay& operator=(const XDisplay&) = delete;

    explicit operator bool() const { return display_; }
    void* get() const { return display_; }

    template <class Function>
    Function find(const char* name) const {
        return reinterpret_cast<Function>(library_ ? dlsym(library_, name) : nullptr);
    }

private:
    void* const library_;
    void* display_ = nullptr;
};

}  // namespace zan::media
