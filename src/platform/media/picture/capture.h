// Pictures that are taken here: by a camera, of the screen, from a file. It is open only while somebody looks.
#pragma once

#include <atomic>
#include <memory>
#include <string>

#include "platform/media/media_settings.h"
#include "platform/media/picture/picture_source.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/worker.h"

namespace zan::media {

class Capture : public PictureSource {
protected:
    explicit Capture(Worker& worker) : worker_(worker) {}

    // What makes the pictures, up to the element "out".
    struct Elements {
        std::string text{}, file{};
        std::shared_ptr<GstDevice> device{};
        Pipeline::Painter painter = nullptr;
        bool is_camera = false;  // or what stands in for one

        bool operator==(const Elements&) const = default;
    };
    virtual Elements elements_for(const Wish& wish) = 0;  // without a size nobody looks
    virtual CameraTuning tuning() const { return {}; }    // of a camera's pictures
    // What was open gives nothing any more.
    virtual void failed(const Elements&) {}

    // Elements for what stands in for a camera or a screen. `turn`: what is done to the picture behind them.
    static Elements test_picture(const std::string& pattern, const Wish& wish, const std::string& turn = {});
    static Elements picture_file(const std::string& path, const Wish& wish, const std::string& turn = {});
    static std::string scaled_to(const Wish& wish);
    static std::string rate_of(const Wish& wish) { return "framerate=" + std::to_string(wish.frame_rate) + "/1"; }
    static constexpr const char* out =
        " ! appsink name=out max-buffers=2 drop=true enable-last-sample=false sync=false";

    // Whatever derives from this calls it first when it ends: a picture on its way still asks that part.
    void close() { pipeline_.reset(); }

    // Opens, changes or closes it so that it is what those who look want.
    void settle_soon();
    // The user wants something else to be seen: what is still open is shown to nobody, however long the worker takes.
    void replace_soon();

    Worker& worker_;

private:
    void wishes_changed() override { settle_soon(); }
    void settle();
    void fail(uint64_t opening);

    std::atomic<uint64_t> wanted_{0}, shown_{0};  // so many changes

    // Of the worker alone
    Elements elements_;
    std::unique_ptr<Pipeline> pipeline_;
    uint64_t openings_ = 0;
};

}  // namespace zan::media
