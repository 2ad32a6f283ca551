/*
 * Keeps one GStreamer pipeline running for what is wanted most, or none. Changes are posted to the
 * worker, where settle asks elements_for what should run, compares it with elements_ and replaces
 * the pipeline if they differ. Two checks guard the callbacks: shown_ against wanted_ holds back
 * pictures of a former choice, and openings_ tells a late failure or end of a former pipeline from
 * the present one's.
 */
#include "platform/media/picture/capture.h"

#include <algorithm>
#include <cctype>

#include "platform/media/picture/tuning.h"

namespace zan::media {

namespace {

bool is_image(const std::string& path) {
    const size_t dot = path.rfind('.');
    std::string ending = dot == std::string::npos ? "" : path.substr(dot + 1);
    std::ranges::transform(ending, ending.begin(), [](unsigned char c) { return std::tolower(c); });
    return ending == "png" || ending == "jpg" || ending == "jpeg" || ending == "bmp" || ending == "gif";
}

}  // namespace

void Capture::settle_soon() {
    worker_.post([this] { settle(); });
}

void Capture::replace_soon() {
    ++wanted_;
    settle_soon();
}

void Capture::settle() {
    // Read before elements_for: a change that comes meanwhile leaves shown_ behind, and the settle
    // posted with it catches up.
    const uint64_t change = wanted_;
    const Elements wanted = elements_for(most_wanted());
    const bool goes_on = wanted == elements_;
    // The old pipeline goes before shown_ catches up, or its last pictures would pass for new
    // ones.
    if (!goes_on) pipeline_.reset();
    shown_ = change;
    if (goes_on) return;
    elements_ = wanted;
    shows_nothing();
    if (wanted.text.empty()) return;
    const uint64_t opening = ++openings_;
    pipeline_ =
        Pipeline::make(wanted.text, {.out =
                                         [this, is_camera = wanted.is_camera](GstSample* sample) {
                                             if (shown_ != wanted_) return;
                                             show(tuned(Picture(sample), is_camera ? tuning() : CameraTuning()));
                                         },
                                     .failed = [this, opening] { worker_.post([=, this] { fail(opening); }); },
                                     .ended =
                                         [this, opening] {
                                             worker_.post([=, this] {
                                                 if (pipeline_ && opening == openings_) pipeline_->rewind();
                                             });
                                         }});
    if (!pipeline_) return;
    pipeline_->stamp_pictures();
    // Set as a property, since blanks or exclamation marks in a path would be read as pipeline
    // text.
    if (!wanted.file.empty()) pipeline_->set("file", "location", wanted.file.c_str());
    if (wanted.device) pipeline_->begin_with(gst_device_create_element(wanted.device.get(), nullptr));
    if (wanted.painter) pipeline_->paint(wanted.painter);
    if (!pipeline_->start()) fail(opening);
}

// What doesn't work isn't tried again until somebody wants something else, or another device is there.
void Capture::fail(uint64_t opening) {
    if (!pipeline_ || opening != openings_) return;
    pipeline_.reset();
    failed(elements_);
}

// Asking for square pixels makes videoscale add borders where proportions differ, instead of
// changing the shape of the pixels.
std::string Capture::scaled_to(const Wish& wish) {
    return "video/x-raw,format=I420,pixel-aspect-ratio=1/1,width=" + std::to_string(wish.size.width) +
           ",height=" + std::to_string(wish.size.height);
}

Capture::Elements Capture::test_picture(const std::string& pattern, const Wish& wish, const std::string& turn) {
    return {"videotestsrc is-live=true " + pattern + " ! " + scaled_to(wish) + "," + rate_of(wish) + turn + out};
}

Capture::Elements Capture::picture_file(const std::string& path, const Wish& wish, const std::string& turn) {
    // The turn comes after scaling, so a wish of 640 by 360 leaves as 360 by 640 after one
    // quarter.
    const std::string scaled = " ! videoconvert ! videoscale add-borders=true ! " + scaled_to(wish) + turn;
    const std::string rate = "video/x-raw," + rate_of(wish);
    // A still is scaled and turned once, and imagefreeze repeats the result. A film could be
    // decoded faster than it plays, so clocksync holds it to its time.
    if (is_image(path))
        return {"filesrc name=file ! gdkpixbufdec" + scaled + " ! imagefreeze is-live=true ! " + rate + out, path};
    // Where nobody takes a film's sound, it stands still when it begins anew.
    return {"filesrc name=file ! decodebin expose-all-streams=false caps=video/x-raw(ANY)" + scaled +
                " ! videorate ! " + rate + " ! clocksync" + out,
            path};
}

}  // namespace zan::media
