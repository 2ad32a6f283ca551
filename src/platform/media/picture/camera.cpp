#include "platform/media/picture/camera.h"

#include <algorithm>
#include <cstdlib>

#include "common/text.h"

namespace zan::media {

Camera::Camera(Worker& worker, Tell tell)
    : Capture(worker), tell_(std::move(tell)), stand_in_(text_or_empty(std::getenv("ZAN_CALL_VIDEO_IN"))) {
    if (stand_in_.empty()) {
        plugged_.emplace({"Video/Source"}, [this] { worker_.post([this] { devices_changed(); }); });
        list_devices();
    }
    worker_.post([this] { tell_(CamerasChanged{devices(), false}); });
}

// Closed here and not left to the base class: by the time its destructor runs, elements_for and
// the members it reads are gone.
Camera::~Camera() { close(); }

void Camera::choose(const Choice& choice) {
    {
        const std::lock_guard lock(mutex_);
        if (choice == choice_) return;
        // Another device frees the choice from the camera seen so far; a new image or turn keeps
        // it.
        if (choice.device != choice_.device) in_use_.reset();
        choice_ = choice;
    }
    replace_soon();
}

void Camera::failed(const Elements& elements) {
    if (elements.device) tell_(CamerasChanged{devices(), true});
}

Capture::Elements Camera::elements_for(const Wish& wish) {
    const std::lock_guard lock(mutex_);
    if (!wish.size) return {};
    if (choice_.is_covered) return test_picture("pattern=black", wish, turn());
    if (!choice_.image.empty()) return picture_file(choice_.image, wish, turn());
    Elements seen = stand_in_.empty() ? shown_by(pick(), turn()) : stand_in(wish);
    seen.is_camera = true;
    return seen;
}

Capture::Elements Camera::stand_in(const Wish& wish) const {
    if (stand_in_ == "test")
        return test_picture(
            "pattern=ball background-color=0xff2040c0 foreground-color=0xffffe000 animation-mode=wall-time", wish,
            turn());
    return stand_in_.starts_with("file:") ? picture_file(stand_in_.substr(5), wish, turn()) : Elements{};
}

// Leaves in_use_ alone: trying a camera doesn't change the one a call is bound to.
Capture::Elements Camera::elements_of(DeviceNumber device) const {
    const std::lock_guard lock(mutex_);
    const NumberedDevice* found = find_device(cameras_, device);
    return found ? shown_by(found->device, turn()) : Elements{};
}

Capture::Elements Camera::shown_by(const std::shared_ptr<GstDevice>& device, const std::string& turn) {
    if (!device) return {};
    // The largest picture that isn't above HD: some cameras show more only a few times a second.
    return {.text =
                "capsfilter name=begin caps=\"video/x-raw,width=[1,1280],height=[1,720],framerate=[15/1,60/1];"
                "image/jpeg,width=[1,1280],height=[1,720],framerate=[15/1,60/1]\" ! decodebin ! videoconvert" +
                turn + " ! video/x-raw,format=I420" + out,
            .device = device,
            .is_camera = true};
}

std::string Camera::turn() const {
    static constexpr const char* turns[] = {"identity", "90r", "180", "90l"};
    const uint32_t quarters = choice_.quarter_turns % 4;
    return quarters ? " ! videoflip video-direction=" + std::string(turns[quarters]) : "";
}

// Who is seen by one camera in a call is never suddenly seen by another that he hasn't chosen, and that points
// elsewhere: when it is pulled out nothing is shown until it is back.
const NumberedDevice* Camera::camera_for(DeviceNumber chosen) const {
    const NumberedDevice* there = device_in_use(cameras_, chosen);
    const bool is_chosen = there && chosen != DeviceNumber::usual && there->number == chosen;
    // The camera in use binds just the present choice; shows may ask about another one before it
    // is made.
    if (is_chosen || !in_use_ || chosen != choice_.device) return there;
    const auto same =
        std::ranges::find_if(cameras_, [this](const NumberedDevice& camera) { return camera.is(*in_use_); });
    return same == cameras_.end() ? nullptr : &*same;
}

std::shared_ptr<GstDevice> Camera::pick() {
    // When the camera is gone, its number and name stay in in_use_ so that camera_for can find it
    // again. While it is there, the device first taken is kept, so a new description alone doesn't
    // make settle replace the pipeline.
    const NumberedDevice* now = camera_for(choice_.device);
    // What runs goes on though it is described anew.
    if (!now && in_use_)
        in_use_->device = nullptr;
    else if (now && !(in_use_ && in_use_->device && now->is(*in_use_)))
        in_use_ = *now;
    return in_use_ ? in_use_->device : nullptr;
}

void Camera::begin_anew() {
    const std::lock_guard lock(mutex_);
    in_use_.reset();
}

void Camera::devices_changed() {
    const auto before = devices();
    list_devices();
    const auto now = devices();
    if (now != before) tell_(CamerasChanged{now, now.size() < before.size()});
    // Done even when the list reads the same, since a camera that was out in between may have
    // another device behind it.
    settle_soon();
}

void Camera::list_devices() {
    const std::lock_guard turn(one_list_at_a_time_);
    auto found = numbers_.number(plugged_->now());
    const std::lock_guard lock(mutex_);
    // Compares with the former list, so it has to come before cameras_ is replaced.
    recognize_usual(found);
    cameras_ = std::move(found);
}

// The first of the list has no number of its own: when it comes back behind another one it gets one. One of the same
// name that was there all the time points elsewhere.
void Camera::recognize_usual(std::span<const NumberedDevice> now) {
    const auto is_in_use = [this](const NumberedDevice& camera) { return camera.is(*in_use_); };
    if (!in_use_ || in_use_->number != DeviceNumber::usual || std::ranges::any_of(now, is_in_use)) return;
    for (const NumberedDevice& camera : now)
        if (camera.name == in_use_->name && !std::ranges::count(cameras_, camera.number, &NumberedDevice::number))
            in_use_->number = camera.number;
}

std::vector<Device> Camera::devices() const {
    const std::lock_guard lock(mutex_);
    // For "none" the list below is empty, since devices are listed just where nothing stands in.
    if (!stand_in_.empty() && stand_in_ != "none") return {{.name = stand_in_}};
    return described(cameras_);
}

bool Camera::shows(DeviceNumber device, DeviceNumber chosen) const {
    const std::lock_guard lock(mutex_);
    return !stand_in_.empty() || find_device(cameras_, device) == camera_for(chosen);
}

bool Camera::has(DeviceNumber device) const {
    if (!stand_in_.empty()) return stand_in_ != "none" && device == DeviceNumber::usual;
    const std::lock_guard lock(mutex_);
    return find_device(cameras_, device);
}

}  // namespace zan::media
