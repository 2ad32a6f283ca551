#include "platform/media/picture/shared_screen.h"

#include <algorithm>
#include <cstdlib>

#include "common/answer_soon.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/picture/wayland.h"
#include "platform/media/picture/window_errors.h"
#include "platform/media/picture/x_display.h"

namespace zan::media {

namespace {

bool has_display() { return !text_or_empty(std::getenv("DISPLAY")).empty(); }

// A program may outlive the display that it was started for, or start before it.
bool display_answers() { return bool(XDisplay()); }

// Some functions only answer how much room a picture needs: what they leave as it was isn't shown.
bool draws(Pipeline::Painter painter, PictureSize size) {
    // A trial of 16x16 has 3 * 256 = 768 bytes, and a single changed one is enough. A picture made
    // up wholly of this value would count as not drawn.
    constexpr uint8_t untouched = 0xa5;
    std::vector<uint8_t> pixels(size_t{3} * size.area(), untouched);
    return painter && Pipeline::run(painter, pixels.data(), size) != 0 &&
           std::ranges::any_of(pixels, [](uint8_t byte) { return byte != untouched; });
}

}  // namespace

SharedScreen::SharedScreen(Worker& worker)
    : Capture(worker), stand_in_(text_or_empty(std::getenv("ZAN_CALL_VIDEO_IN"))) {
    // The display may take its time: whoever wants to present is told at once.
    if (stand_in_.empty() && has_display() && std::getenv("WAYLAND_DISPLAY"))
        worker.post([this] { is_hidden_ = is_wayland_desktop(); });
}

void SharedScreen::draw_with(Pipeline::Painter painter) {
    if (painter_.exchange(painter) == painter) return;
    // Until the worker has tried it, a new painter is taken to draw, so is_there() needn't wait.
    only_measures_ = false;
    // Where the screen can be shown it makes no difference.
    worker_.post([this] {
        const bool sees_screen = shows_screen() && (!stand_in_.empty() || display_answers());
        only_measures_ = !sees_screen && !draws(painter_, {16, 16});
    });
    settle_soon();
}

void SharedScreen::follow_device(bool on) {
    if (follows_device_.exchange(on) != on) settle_soon();
}

void SharedScreen::pass_on(const Picture& picture) {
    if (follows_device_) show(picture);
}

bool SharedScreen::is_there() const {
    if (follows_device_ || (painter_ && !only_measures_)) return true;
    if (shows_screen()) {
        // When the display gives no answer here, it counts as being there; only a clear no leads
        // to the warning.
        if (!stand_in_.empty() || answer_soon(display_answers).value_or(true)) return true;
        LOG_WARNING("the screen can't be shown: nobody answers at the display %s", std::getenv("DISPLAY"));
    }
    if (is_hidden_) LOG_WARNING("no program of X11 can show the screen of a Wayland desktop");
    return false;
}

bool SharedScreen::shows_screen() const {
    return stand_in_.empty() ? has_display() && !is_hidden_ : stand_in_ != "none";
}

Capture::Elements SharedScreen::elements_for(const Wish& wish) {
    if (!wish.size || follows_device_) return {};
    // Read once, so that the painter tried is the one returned even if draw_with() changes it
    // meanwhile. One that doesn't draw at this size gives way to the sources below.
    if (const Pipeline::Painter painter = painter_; draws(painter, wish.size)) {
        const std::string size =
            "width=" + std::to_string(wish.size.width) + ",height=" + std::to_string(wish.size.height);
        // The black pictures only set size and pace; the name "begin" is where Pipeline::paint()
        // draws over them.
        return {"videotestsrc name=begin is-live=true pattern=black ! video/x-raw,format=RGB," + size + "," +
                    rate_of(wish) + " ! videoconvert ! " + scaled_to(wish) + out,
                {},
                {},
                painter};
    }
    if (stand_in_ == "test")
        return test_picture(
            "pattern=ball background-color=0xffffe000 foreground-color=0xff2040c0 animation-mode=wall-time", wish);
    if (stand_in_.starts_with("file:")) return picture_file(stand_in_.substr(5), wish);
    if (!stand_in_.empty() || !has_display()) return {};
    survive_vanished_windows();
    return {"ximagesrc use-damage=false ! video/x-raw," + rate_of(wish) +
            " ! videoconvert ! videoscale add-borders=true ! " + scaled_to(wish) + out};
}

}  // namespace zan::media
