// A recording that takes a tenth of the room.
#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "platform/media/picture/pipeline.h"
#include "platform/media/sound/sound_files.h"

namespace zan::media {

class Mp3Writer : public SoundWriter {
public:
    // Nothing when the file can't be written, or nobody here can make an MP3.
    static std::unique_ptr<Mp3Writer> create(const std::string& path);
    ~Mp3Writer() override;  // waits until the end is written
    void write(std::span<const int16_t> samples, uint32_t rate) override;

private:
    std::unique_ptr<Pipeline> file_;
    std::chrono::nanoseconds time_{0};
};

}  // namespace zan::media
