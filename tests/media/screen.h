// A display of the test's own, and what people see on it.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <fstream>
#include <optional>

#include "support/foreign_program.h"

// Last: it defines everyday words.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace zan::media {

using namespace std::chrono_literals;

constexpr unsigned long empty = 0x707070;

class Screen {
public:
    Screen() {
        // The server writes its number as soon as it is ready, among other things that it has to say.
        for (int i = 0; i < 1000 && !display_; ++i) {
            std::ifstream said(folder_.path("said"));
            for (std::string line; std::getline(said, line);)
                if (!line.empty() && std::ranges::all_of(line, [](char c) { return std::isdigit(c); }))
                    setenv("DISPLAY", (":" + line).c_str(), 1), display_ = XOpenDisplay(nullptr);
            std::this_thread::sleep_for(10ms);
        }
    }
    ~Screen() {
        if (display_) XCloseDisplay(display_);
    }

    uint32_t window(uint32_t width, uint32_t height) {
        const auto made = XCreateSimpleWindow(display_, DefaultRootWindow(display_), 0, 0, width, height, 0, 0, empty);
        XMapWindow(display_, made);
        XSync(display_, 0);
        return static_cast<uint32_t>(made);
    }
    // Through which the desktop may shine, as some toolkits make them.
    uint32_t clear_window(uint32_t width, uint32_t height) {
        XVisualInfo form;
        if (!XMatchVisualInfo(display_, 0, 32, TrueColor, &form)) return 0;
        XSetWindowAttributes look{};
        look.colormap = XCreateColormap(display_, DefaultRootWindow(display_), form.visual, AllocNone);
        const auto made = XCreateWindow(display_, DefaultRootWindow(display_), 0, 0, width, height, 0, 32, InputOutput,
                                        form.visual, CWBorderPixel | CWColormap, &look);
        XMapWindow(display_, made);
        XSync(display_, 0);
        return static_cast<uint32_t>(made);
    }
    // Where all windows lie
    uint32_t background() const { return static_cast<uint32_t>(DefaultRootWindow(display_)); }
    void resize(uint32_t window, uint32_t width, uint32_t height) {
        XResizeWindow(display_, window, width, height);
        XSync(display_, 0);
    }
    void destroy(uint32_t window) {
        XDestroyWindow(display_, window);
        XSync(display_, 0);
    }

    // Nobody else is served meanwhile.
    void grab(bool on) {
        on ? XGrabServer(display_) : XUngrabServer(display_);
        XSync(display_, 0);
    }

    // Nobody is served at all.
    void stand_still(bool on) { server_.receives(on ? SIGSTOP : SIGCONT); }

    void fill(uint32_t window, unsigned long colour) {
        XSetWindowBackground(display_, window, colour);
        XClearWindow(display_, window);
        XSync(display_, 0);
    }

    // Red, green and blue; waits until the colour is there.
    bool shows(uint32_t window, int x, int y, unsigned long colour) {
        for (int i = 0; i < 300; ++i) {
            if (is(window, x, y, colour)) return true;
            std::this_thread::sleep_for(10ms);
        }
        ADD_FAILURE() << std::hex << "0x" << colour_at(window, x, y).value_or(0) << " instead of 0x" << colour;
        return false;
    }
    bool is(uint32_t window, int x, int y, unsigned long colour) {
        const auto seen = colour_at(window, x, y);
        return seen && std::ranges::all_of(std::array{0, 8, 16}, [&](int shift) {
                   return std::abs(static_cast<int>(*seen >> shift & 255) - static_cast<int>(colour >> shift & 255)) <=
                          30;
               });
    }

private:
    std::optional<unsigned long> colour_at(uint32_t window, int x, int y) {
        XImage* const image = XGetImage(display_, window, x, y, 1, 1, AllPlanes, ZPixmap);
        if (!image) return std::nullopt;
        const unsigned long seen = XGetPixel(image, 0, 0) & 0xffffff;
        XDestroyImage(image);
        return seen;
    }

    test::Folder folder_;
    test::ForeignProgram server_{{"Xvfb", "-displayfd", "1", "-screen", "0", "1280x800x24", "-nolisten", "tcp"},
                                 folder_.path("said")};
    Display* display_ = nullptr;
};

// It must be there until nothing draws on it any more.
struct WithScreen {
    Screen screen_;
};

}  // namespace zan::media
