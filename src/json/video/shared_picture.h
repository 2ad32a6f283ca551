// The memory through which another process sees the latest picture of a stream.
#pragma once

#include <cstdint>
#include <mutex>
#include <span>
#include <string>

#include "json/video/i420_scaler.h"

namespace zan {

class SharedPicture {
public:
    static constexpr size_t size = 4194304;

    explicit SharedPicture(std::string name) : name_(std::move(name)) {}
    ~SharedPicture();

    // From now on others can open it. False: the memory can't be had.
    bool open();
    // False also when the picture is too large for it.
    bool show(PictureSize picture_size, std::span<const uint8_t> picture);

private:
    bool map();

    std::string name_;
    std::mutex mutex_;
    uint8_t* view_ = nullptr;
    bool made_here_ = false;
};

}  // namespace zan
