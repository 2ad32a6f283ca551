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
    worker_.post([this] { tell_(CamerasChanged{{}, devices(), false}); });
}

Camera::~Camera() = default;

void Camera::choose(const Choice& choice) {
    {
        const std::lock_guard lock(mutex_);
        choice_ = choice;
    }
    settle_soon();
}

void Camera::failed(const Elements& elements) {
    if (elements.device) tell_(CamerasChanged{{}, devices(), true});
}

Capture::Elements Camera::elements_for(const Wish& wish) const {
    const std::lock_guard lock(mutex_);
    static constexpr const char* turns[] = {"identity", "90r", "180", "90l"};
    const std::string turn = choice_.quarter_turns % 4
                                 ? " ! videoflip video-direction=" + std::string(turns[choice_.quarter_turns % 4])
                                 : "";
    if (choice_.is_covered) return test_picture("pattern=black", wish, turn);
    if (!choice_.image.empty()) return picture_file(choice_.image, wish, turn);
    if (stand_in_ == "test")
        return test_picture(
            "pattern=ball background-color=0xff2040c0 foreground-color=0xffffe000 animation-mode=wall-time", wish,
            turn);
    if (stand_in_.starts_with("file:")) return picture_file(stand_in_.substr(5), wish, turn);
    if (cameras_.empty() || !stand_in_.empty()) return {};
    // The largest picture that isn't above HD: some cameras show more only a few times a second.
    return {
        "capsfilter name=begin caps=\"video/x-raw,width=[1,1280],height=[1,720],framerate=[15/1,60/1];"
        "image/jpeg,width=[1,1280],height=[1,720],framerate=[15/1,60/1]\" ! decodebin ! videoconvert" +
            turn + " ! video/x-raw,format=I420" + out,
        {},
        cameras_[std::min<size_t>(choice_.device, cameras_.size() - 1)]};
}

void Camera::devices_changed() {
    const auto before = devices();
    list_devices();
    const auto now = devices();
    if (now != before) tell_(CamerasChanged{{}, now, now.size() < before.size()});
    settle_soon();
}

void Camera::list_devices() {
    auto found = plugged_->now();
    const std::lock_guard lock(mutex_);
    cameras_ = std::move(found);
}

std::vector<Device> Camera::devices() const {
    const std::lock_guard lock(mutex_);
    if (!stand_in_.empty() && stand_in_ != "none") return {{0, 0, stand_in_}};
    std::vector<Device> named;
    for (const auto& camera : cameras_)
        named.push_back({static_cast<uint32_t>(named.size()), 0, name_of(camera.get())});
    return named;
}

}  // namespace zan::media
