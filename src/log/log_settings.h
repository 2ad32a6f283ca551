// How much the client wants written: for the service's own files and for those of the media engine.
#pragma once

#include <cstdint>
#include <string>

namespace zan::log {

struct Settings {
    std::string directory;
    uint32_t level = 2;
    uint32_t max_size = 5;  // MB
    uint32_t file_count = 0;
    uint32_t audio_level = 2;
    uint32_t audio_size = 5;  // MB
    uint32_t video_level = 2;
    uint32_t video_size = 10;  // MB
};

// Written by the client before the service starts, read while it starts.
Settings& settings();

}  // namespace zan::log
