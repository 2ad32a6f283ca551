// Where pictures come from: a camera, the screen, a file. It is open only while somebody looks.
#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "platform/media/picture/picture.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/worker.h"

namespace zan::media {

class PictureSource {
public:
    virtual ~PictureSource() = default;

    // As many pictures as the most demanding look wants, and at least as large where the source can choose: who looks
    // scales them. Who wishes for no size only looks along with others.
    struct Wish {
        PictureSize size;
        uint32_t frame_rate = 0;
    };
    uint32_t look(const Wish& wish, PictureTaker taker);
    void change(uint32_t look, const Wish& wish);
    // The taker is never called again.
    void look_away(uint32_t look);

    PictureSize size() const;  // of the newest picture; nothing while it is closed

protected:
    explicit PictureSource(Worker& worker) : worker_(worker) {}

    // What makes the pictures, up to the element "out".
    struct Elements {
        std::string text{}, file{};
        std::shared_ptr<GstDevice> device{};
        Pipeline::Painter painter = nullptr;

        bool operator==(const Elements&) const = default;
    };
    virtual Elements elements_for(const Wish& wish) const = 0;
    // What was open gives nothing any more.
    virtual void failed(const Elements&) {}

    // Elements for what stands in for a camera or a screen. `turn`: what is done to the picture behind them.
    static Elements test_picture(const std::string& pattern, const Wish& wish, const std::string& turn = {});
    static Elements picture_file(const std::string& path, const Wish& wish, const std::string& turn = {});
    static std::string scaled_to(const Wish& wish);
    static std::string rate_of(const Wish& wish) { return "framerate=" + std::to_string(wish.frame_rate) + "/1"; }
    static constexpr const char* out = " ! appsink name=out max-buffers=2 drop=true enable-last-sample=false sync=";

    // Opens, changes or closes it so that it is what those who look want.
    void settle_soon();
    void show(const Picture& picture);

    Worker& worker_;

private:
    struct Look {
        Wish wish;
        PictureTaker taker;
    };

    Wish most_wanted() const;
    void settle();
    void fail(uint64_t opening);

    mutable std::mutex mutex_;
    std::map<uint32_t, Look> looks_;
    uint32_t next_look_ = 1;
    PictureSize size_;

    // Of the worker alone
    Elements elements_;
    std::unique_ptr<Pipeline> pipeline_;
    uint64_t openings_ = 0;
};

}  // namespace zan::media
