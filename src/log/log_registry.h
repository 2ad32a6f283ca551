// The open log files, each under a number of its own.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "log/log_file.h"

namespace zan::log {

struct LogParameters {
    const char* path;
    int32_t max_size_kb;  // 0: as before
    int32_t kept_files;   // 0: as before
    int32_t level;        // 0 errors ... 3 all
};

// 0: no path. A file that is open already keeps its number and takes the new settings.
Result start_log(const LogParameters* param);
void stop_log(uint32_t id);
void set_level_of_log(uint32_t id, uint32_t level);
void write_log(uint32_t id, uint32_t level, const Line& line);

}  // namespace zan::log
