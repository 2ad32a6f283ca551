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

// Gets what is said in every beat.
class Recording {
public:
    // `session` 0: the user alone
    explicit Recording(uint32_t session) : session_(session) {}
    virtual ~Recording() = default;

    uint32_t session() const { return session_; }
    virtual void add(const Frame& frame) = 0;
    virtual bool finish() = 0;  // false: a part of it is missing

private:
    const uint32_t session_;
};

class SoundRecording : public Recording {
public:
    SoundRecording(uint32_t session, std::unique_ptr<SoundWriter> file, Worker& worker)
        : Recording(session), file_(std::move(file)), worker_(worker) {}

    // The disk may be slow: the beat only collects.
    void add(const Frame& frame) override {
        const std::lock_guard lock(mutex_);
        if (has_ended_) return;
        samples_.insert(samples_.end(), frame.begin(), frame.end());
        rate_ = frame.rate();
        if (samples_.size() >= rate_ / 2) write();
    }

    // What is said up to now gets into the file before anything else that the worker is asked for.
    bool finish() override {
        const std::lock_guard lock(mutex_);
        has_ended_ = true;
        const bool is_whole = file_->is_whole();
        write();
        worker_.post([last = std::move(file_)] {});  // the worker closes it
        return is_whole;
    }

private:
    void write() {
        worker_.post(
            [file = file_, samples = std::exchange(samples_, {}), rate = rate_] { file->write(samples, rate); });
    }

    std::shared_ptr<SoundWriter> file_;
    Worker& worker_;
    std::mutex mutex_;
    std::vector<int16_t> samples_;
    uint32_t rate_ = usual_rate;  // theirs
    bool has_ended_ = false;
};

}  // namespace zan::media
