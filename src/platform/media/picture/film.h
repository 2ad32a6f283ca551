// A recording with pictures: of a call, or of the user alone.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "platform/media/picture/picture_source.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/sound/recording.h"
#include "platform/media/worker.h"

namespace zan::media {

class Film : public Recording, public std::enable_shared_from_this<Film> {
public:
    // `source` outlasts the recording. The worker makes the file, an AVI.
    Film(uint32_t session, PictureSource& source, Worker& worker)
        : Recording(session), source_(source), worker_(worker) {}
    void begin(const std::string& path);

    // Sound keeps the time; pictures may stand still, or not come at all.
    void add(const Frame& frame) override;
    bool finish() override;

private:
    void open(const std::string& path, PictureSize size);

    PictureSource& source_;
    Worker& worker_;
    uint32_t look_ = 0;
    std::mutex mutex_;
    std::optional<Picture> newest_;
    std::unique_ptr<Pipeline> file_;
    std::chrono::nanoseconds time_{0};
};

}  // namespace zan::media
