/*
 * Finds out whether the X display is served by Xwayland. The extension of that name settles it at
 * once; where it is absent, the names of the RandR outputs are searched. That library is loaded at
 * run time, and without it, or without a display, the answer is no.
 */
#include "platform/media/picture/wayland.h"

#include <string_view>

#include "platform/media/picture/x_display.h"

namespace zan::media {

namespace {

// As the X library has them
struct Screens {
    // The library allocates and frees these structures, and they are only read through pointers.
    // So the first fields are enough, but their order and types must match the library's.
    unsigned long changed, configured;
    int controller_count;
    unsigned long* controllers;
    int count;
    unsigned long* all;
};
struct ScreenInfo {
    unsigned long changed, controller;
    const char* name;
};

}  // namespace

bool is_wayland_desktop() {
    const XDisplay display;
    if (!display) return false;
    int request = 0, event = 0, error = 0;
    const auto has = display.find<int (*)(void*, const char*, int*, int*, int*)>("XQueryExtension");
    if (has(display.get(), "XWAYLAND", &request, &event, &error)) return true;

    // Older ones have nothing but the names of their screens.
    void* const library = dlopen("libXrandr.so.2", RTLD_NOW);
    if (!library) return false;
    // The pointer passed in decides the type that the symbol is cast to, so each declaration below
    // has to match the library's function.
    const auto function = [library]<class Function>(Function*& found, const char* name) {
        found = reinterpret_cast<Function*>(dlsym(library, name));
    };
    Screens* (*list)(void* display, unsigned long root);
    ScreenInfo* (*describe)(void* display, Screens*, unsigned long screen);
    void (*free_list)(Screens*);
    void (*free_description)(ScreenInfo*);
    // This variant returns what the server already knows, without making it probe the outputs
    // again, which can be slow.
    function(list, "XRRGetScreenResourcesCurrent");
    function(describe, "XRRGetOutputInfo");
    function(free_list, "XRRFreeScreenResources");
    function(free_description, "XRRFreeOutputInfo");

    Screens* const screens =
        list(display.get(), display.find<unsigned long (*)(void*)>("XDefaultRootWindow")(display.get()));
    bool is_wayland = false;
    for (int i = 0; screens && i < screens->count; ++i) {
        ScreenInfo* const screen = describe(display.get(), screens, screens->all[i]);
        if (!screen) continue;
        // Goes on after a match; each description is freed in its own round, and the list after
        // the last.
        is_wayland |= std::string_view(screen->name).starts_with("XWAYLAND");
        free_description(screen);
    }
    if (screens) free_list(screens);
    return is_wayland;
}

}  // namespace zan::media
