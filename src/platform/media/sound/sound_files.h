// Sound files in and out.
#pragma once

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/media/sound/frame.h"
#include "platform/media/sound/resampler.h"

namespace zan::media {

class SoundReader {
public:
    virtual ~SoundReader() = default;
    // Adds what comes next: a part that takes no time worth mentioning. False: that was all.
    virtual bool read(std::vector<int16_t>& samples) = 0;
};

// `rate`: of the samples that it gives
std::unique_ptr<SoundReader> open_sound_file(const std::string& path, uint32_t rate);
std::unique_ptr<SoundReader> open_raw_file(const std::string& path, uint32_t sample_rate, uint32_t rate);

// So many samples of a file are enough.
constexpr size_t an_hour(uint32_t rate) { return size_t{rate} * 3600; }

// The whole file, an hour at most; nothing when it is missing, broken or holds no sound.
std::optional<std::vector<int16_t>> read_sound_file(const std::string& path, uint32_t rate = usual_rate);

class SoundWriter {
public:
    virtual ~SoundWriter() = default;
    virtual void write(std::span<const int16_t> samples, uint32_t rate) = 0;
    bool is_whole() const { return is_whole_; }

protected:
    void note(bool is_written);

private:
    std::atomic<bool> is_whole_ = true;
};

// 16 bit, one channel. The lengths in the head are right after every write: a cut recording plays, too.
class WavWriter : public SoundWriter {
public:
    // `sample_rate` 0: that of the first sound
    static std::unique_ptr<WavWriter> create(const std::string& path, uint32_t sample_rate);
    void write(std::span<const int16_t> samples, uint32_t rate) override;

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    WavWriter(std::FILE* file, uint32_t sample_rate)
        : file_(file), sample_rate_(sample_rate ? sample_rate : usual_rate), follows_sound_(sample_rate == 0) {}
    bool write_head();

    std::unique_ptr<std::FILE, Close> file_;
    uint32_t sample_rate_;
    bool follows_sound_;
    Resampler resampler_;
    std::vector<int16_t> resampled_;
    uint32_t data_bytes_ = 0;
};

}  // namespace zan::media
