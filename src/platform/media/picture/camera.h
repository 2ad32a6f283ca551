// Where our pictures come from. It is open only while somebody looks: a call, a preview or the client.
#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "platform/media/media_notices.h"
#include "platform/media/picture/picture.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/worker.h"

namespace zan::media {

class Camera {
public:
    using Tell = std::function<void(const Notice&)>;
    Camera(Worker& worker, Tell tell);
    ~Camera();

    // What the user chose; all looks see a change at once.
    struct Choice {
        uint32_t device = 0;
        std::string image{};         // shown in place of the camera
        uint32_t quarter_turns = 0;  // to the right
        bool is_covered = false;     // black, and the camera is off

        bool operator==(const Choice&) const = default;
    };
    void choose(const Choice& choice);
    std::vector<Device> devices() const;
    PictureSize size() const;  // of the newest picture; nothing while it is closed

    // As many pictures as the most demanding look wants, from the camera in sizes of its own: who looks scales them.
    // Who wishes for no size only looks along with others.
    struct Wish {
        PictureSize size;
        uint32_t frame_rate = 0;
    };
    uint32_t look(const Wish& wish, PictureTaker taker);
    void change(uint32_t look, const Wish& wish);
    // The taker is never called again.
    void look_away(uint32_t look);

private:
    struct Look {
        Wish wish;
        PictureTaker taker;
    };
    struct Source {
        std::string elements{}, file{};
        std::shared_ptr<GstDevice> device{};

        bool operator==(const Source&) const = default;
    };

    void watch_devices();
    void list_devices();
    void settle();
    void fail(uint64_t opening);
    void show(GstSample* sample);
    Source wanted_source() const;

    Worker& worker_;
    const Tell tell_;
    const std::string stand_in_;
    GstDeviceMonitor* monitor_ = nullptr;

    mutable std::mutex mutex_;
    std::vector<std::shared_ptr<GstDevice>> cameras_;
    Choice choice_;
    std::map<uint32_t, Look> looks_;
    uint32_t next_look_ = 1;
    PictureSize size_;

    // Of the worker alone
    Source source_;
    std::unique_ptr<Pipeline> pipeline_;
    uint64_t openings_ = 0;
};

}  // namespace zan::media
