#include "platform/media/picture/camera.h"

#include <algorithm>
#include <cstdlib>

#include "common/log.h"
#include "common/text.h"

namespace zan::media {

namespace {

bool is_image(const std::string& path) {
    const size_t dot = path.rfind('.');
    std::string ending = dot == std::string::npos ? "" : path.substr(dot + 1);
    std::ranges::transform(ending, ending.begin(), [](unsigned char c) { return std::tolower(c); });
    return ending == "png" || ending == "jpg" || ending == "jpeg" || ending == "bmp" || ending == "gif";
}

std::string name_of(GstDevice* device) {
    gchar* text = gst_device_get_display_name(device);
    const std::string name = text;
    g_free(text);
    return name;
}

}  // namespace

Camera::Camera(Worker& worker, Tell tell)
    : worker_(worker), tell_(std::move(tell)), stand_in_(text_or_empty(std::getenv("ZAN_CALL_VIDEO_IN"))) {
    if (stand_in_.empty()) watch_devices();
}

Camera::~Camera() {
    if (monitor_) {
        GstBus* bus = gst_device_monitor_get_bus(monitor_);
        gst_bus_set_sync_handler(bus, nullptr, nullptr, nullptr);
        gst_object_unref(bus);
        gst_device_monitor_stop(monitor_);
        gst_object_unref(monitor_);
    }
}

void Camera::choose(const Choice& choice) {
    {
        const std::lock_guard lock(mutex_);
        choice_ = choice;
    }
    worker_.post([this] { settle(); });
}

uint32_t Camera::look(const Wish& wish, PictureTaker taker) {
    uint32_t id = 0;
    {
        const std::lock_guard lock(mutex_);
        id = next_look_++;
        looks_.emplace(id, Look{wish, std::move(taker)});
    }
    worker_.post([this] { settle(); });
    return id;
}

void Camera::change(uint32_t look, const Wish& wish) {
    {
        const std::lock_guard lock(mutex_);
        const auto found = looks_.find(look);
        if (found == looks_.end()) return;
        found->second.wish = wish;
    }
    worker_.post([this] { settle(); });
}

void Camera::look_away(uint32_t look) {
    {
        const std::lock_guard lock(mutex_);
        looks_.erase(look);
    }
    worker_.post([this] { settle(); });
}

// Opens, changes or closes the source so that it is what those who look want.
void Camera::settle() {
    const Source wanted = wanted_source();
    if (wanted == source_) return;
    pipeline_.reset();
    source_ = wanted;
    {
        const std::lock_guard lock(mutex_);
        size_ = {};
    }
    if (wanted.elements.empty()) return;
    const uint64_t opening = ++openings_;
    pipeline_ = Pipeline::make(wanted.elements,
                               {.out = [this](GstSample* sample) { show(sample); },
                                .failed = [this, opening] { worker_.post([this, opening] { fail(opening); }); },
                                .ended =
                                    [this, opening] {
                                        worker_.post([this, opening] {
                                            if (pipeline_ && opening == openings_) pipeline_->rewind();
                                        });
                                    }});
    if (!pipeline_) return;
    pipeline_->stamp_pictures();
    if (!wanted.file.empty()) pipeline_->set("file", "location", wanted.file.c_str());
    if (wanted.device) pipeline_->begin_with(gst_device_create_element(wanted.device.get(), nullptr));
    if (!pipeline_->start()) fail(opening);
}

// What doesn't work isn't tried again until somebody wants something else, or another camera is there.
void Camera::fail(uint64_t opening) {
    if (!pipeline_ || opening != openings_) return;
    pipeline_.reset();
    if (source_.device) tell_(CamerasChanged{{}, 0, devices(), true});
}

void Camera::show(GstSample* sample) {
    const Picture picture(sample);
    const std::lock_guard lock(mutex_);
    size_ = picture.size();
    for (const auto& [id, look] : looks_) look.taker(picture);
}

PictureSize Camera::size() const {
    const std::lock_guard lock(mutex_);
    return size_;
}

Camera::Source Camera::wanted_source() const {
    const std::lock_guard lock(mutex_);
    Wish most;
    for (const auto& [id, look] : looks_) {
        if (look.wish.size.area() > most.size.area()) most.size = look.wish.size;
        most.frame_rate = std::max(most.frame_rate, look.wish.frame_rate);
    }
    if (!most.size) return {};
    const std::string size = "width=" + std::to_string(most.size.width) + ",height=" + std::to_string(most.size.height);
    const std::string rate = "framerate=" + std::to_string(most.frame_rate) + "/1";
    const std::string out = " ! appsink name=out max-buffers=2 drop=true enable-last-sample=false sync=";
    static constexpr const char* turns[] = {"none", "clockwise", "rotate-180", "counterclockwise"};
    const std::string turn =
        choice_.quarter_turns % 4 ? " ! videoflip method=" + std::string(turns[choice_.quarter_turns % 4]) : "";
    const auto test = [&](const std::string& pattern) {
        return Source{"videotestsrc is-live=true " + pattern + " ! video/x-raw,format=I420,pixel-aspect-ratio=1/1," +
                      size + "," + rate + turn + out + "false"};
    };
    const auto file = [&](const std::string& path) {
        const std::string scaled =
            " ! videoconvert ! videoscale add-borders=true ! "
            "video/x-raw,format=I420,pixel-aspect-ratio=1/1," +
            size;
        if (is_image(path))
            return Source{"filesrc name=file ! gdkpixbufdec" + scaled + turn +
                              " ! imagefreeze is-live=true ! video/x-raw," + rate + out + "false",
                          path};
        return Source{
            "filesrc name=file ! decodebin" + scaled + turn + " ! videorate ! video/x-raw," + rate + out + "true",
            path};
    };
    if (choice_.is_covered) return test("pattern=black");
    if (!choice_.image.empty()) return file(choice_.image);
    if (stand_in_ == "test")
        return test("pattern=ball background-color=0xff2040c0 foreground-color=0xffffe000 animation-mode=wall-time");
    if (stand_in_.starts_with("file:")) return file(stand_in_.substr(5));
    if (cameras_.empty() || !stand_in_.empty()) return {};
    // The largest picture that isn't above HD: some cameras show more only a few times a second.
    return Source{
        "capsfilter name=begin caps=\"video/x-raw,width=[1,1280],height=[1,720],framerate=[15/1,60/1];"
        "image/jpeg,width=[1,1280],height=[1,720],framerate=[15/1,60/1]\" ! decodebin ! videoconvert" +
            turn + " ! video/x-raw,format=I420" + out + "false",
        {},
        cameras_[std::min<size_t>(choice_.device, cameras_.size() - 1)]};
}

void Camera::watch_devices() {
    monitor_ = gst_device_monitor_new();
    gst_device_monitor_add_filter(monitor_, "Video/Source", nullptr);
    gst_device_monitor_start(monitor_);
    list_devices();
    GstBus* bus = gst_device_monitor_get_bus(monitor_);
    // It has also named everything that was there from the start.
    gst_bus_set_flushing(bus, TRUE);
    gst_bus_set_flushing(bus, FALSE);
    gst_bus_set_sync_handler(
        bus,
        [](GstBus*, GstMessage* message, gpointer pointer) {
            auto* self = static_cast<Camera*>(pointer);
            self->worker_.post([self] {
                const auto before = self->devices();
                self->list_devices();
                const auto now = self->devices();
                if (now != before) self->tell_(CamerasChanged{{}, 0, now, now.size() < before.size()});
                self->settle();
            });
            gst_message_unref(message);
            return GST_BUS_DROP;
        },
        this, nullptr);
    gst_object_unref(bus);
}

void Camera::list_devices() {
    std::vector<std::shared_ptr<GstDevice>> found;
    GList* list = gst_device_monitor_get_devices(monitor_);
    for (GList* entry = list; entry; entry = entry->next)
        found.emplace_back(static_cast<GstDevice*>(entry->data), gst_object_unref);
    g_list_free(list);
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
