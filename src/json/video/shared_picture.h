// The memory through which another process sees the latest picture of a stream.
#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <span>
#include <string>

#include <sys/types.h>

#include "json/video/i420_scaler.h"

namespace zan {

// Lives as long as the process.
class SharedPicture {
public:
    static constexpr size_t size = 4194304;

    // Another client of this machine may have that name: the memory gets another one then.
    explicit SharedPicture(std::string name) : usual_name_(std::move(name)) {}

    // From now on others can open it. False: the memory can't be had.
    bool open();
    // False also when the picture is too large for it.
    bool show(PictureSize picture_size, std::span<const uint8_t> picture);

    // For whoever has shown a picture
    bool has_usual_name() const { return name_ == usual_name_; }
    const std::string& name() const { return name_; }

private:
    bool map();
    int take(const std::string& name);  // 0, or why it can't be had
    void forget_name() const;

    const std::string usual_name_;
    std::string name_;
    std::mutex mutex_;
    int file_ = -1;
    pid_t maker_ = 0;  // of the memory, when it wasn't there before
    uint8_t* view_ = nullptr;
    std::chrono::steady_clock::time_point next_try_;
    bool is_missed_ = false;  // and the log has said so
};

}  // namespace zan
