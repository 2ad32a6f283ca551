/*
 * Decodes a file through a pipeline that lives only for this call, and keeps the first picture
 * that comes out. A picture, a failure and the end all release the same semaphore, so the caller
 * doesn't sit out the whole wait when nothing will come.
 */
#include "platform/media/picture/still_image.h"

#include <semaphore>
#include <tuple>

#include "common/log.h"
#include "platform/media/picture/pipeline.h"

namespace zan::media {

std::optional<Picture> read_image(const std::string& path) {
    constexpr auto longest_wait = std::chrono::seconds(2);  // for a slow disk
    std::optional<Picture> image;
    std::counting_semaphore<> answers(0);
    const auto answer = [&] { answers.release(); };
    const auto take = [&](GstSample* sample) {
        if (!image) image.emplace(sample);
        answer();
    };
    auto pipeline = Pipeline::make("filesrc name=file ! gdkpixbufdec ! videoconvert ! appsink name=out sync=false",
                                   {.out = take, .failed = answer, .ended = answer});
    if (!pipeline) return {};
    pipeline->set("file", "location", path.c_str());
    if (pipeline->start()) std::ignore = answers.try_acquire_for(longest_wait);
    // The callbacks refer to `image` and `answers`, so the pipeline goes before `image` is read
    // without a lock: after a timeout a picture may still be on its way.
    pipeline.reset();
    if (!image) LOG_WARNING("%s can't be shown in a window", path.c_str());
    return image;
}

}  // namespace zan::media
