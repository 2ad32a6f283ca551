// A recording of speech for mobile phones: a minute takes 94 KB.
#pragma once

#include <cstdio>
#include <memory>
#include <string>

#include "platform/media/sound/sound_files.h"

namespace zan::media {

class AmrWriter : public SoundWriter {
public:
    // Nothing when the file can't be written.
    static std::unique_ptr<AmrWriter> create(const std::string& path);
    void write(std::span<const int16_t> samples, uint32_t rate) override;

private:
    explicit AmrWriter(std::FILE* file);

    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
    const std::unique_ptr<void, void (*)(void*)> encoder_;
    Resampler resampler_;
    std::vector<int16_t> waiting_;  // for the rest of their frame
};

}  // namespace zan::media
