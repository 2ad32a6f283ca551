// Which log file a line goes to.
#pragma once

#include <atomic>
#include <cstdint>

namespace zan::log {

// Above the levels of ordinary lines: only the file that is meant for the module takes these.
constexpr uint32_t api_level = 8;

// Numbers of open log files; 0: none.
struct LogFiles {
    std::atomic<uint32_t> call, api, h323_signal, sip_signal;
};
LogFiles& log_files();

// The service's own files, by their settings; a diagnosis of signals goes on.
void write_files(bool wanted);
void set_level_of_files(uint32_t level);  // of common/log.h

// The sink of common/log.h.
void write_line(const char* module, uint32_t level, const char* function, const char* file, uint32_t line,
                const char* text);

}  // namespace zan::log
