// What is said, into a file: the microphone alone, or both ends of a call.
#pragma once

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/media/sound/frame.h"
#include "platform/media/sound/sound_files.h"
#include "platform/media/worker.h"

namespace zan::media {

class Recording {
public:
    // `session` 0: the microphone
    Recording(uint32_t session, std::unique_ptr<WavWriter> file, Worker& worker)
        : session_(session), file_(std::move(file)), worker_(worker) {}

    uint32_t session() const { return session_; }

    // The disk may be slow: the beat only collects.
    void add(const Frame& frame) {
        const std::lock_guard lock(mutex_);
        if (has_ended_) return;
        samples_.insert(samples_.end(), frame.begin(), frame.end());
        if (samples_.size() >= samples_at_once) write();
    }

    // What is said up to now gets into the file before anything else that the worker is asked for.
    void finish() {
        const std::lock_guard lock(mutex_);
        has_ended_ = true;
        write();
    }

private:
    static constexpr size_t samples_at_once = engine_rate / 2;

    void write() {
        worker_.post([file = file_, samples = std::exchange(samples_, {})] { file->write(samples); });
    }

    const uint32_t session_;
    const std::shared_ptr<WavWriter> file_;
    Worker& worker_;
    std::mutex mutex_;
    std::vector<int16_t> samples_;
    bool has_ended_ = false;
};

}  // namespace zan::media
