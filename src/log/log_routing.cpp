/*
 * Chooses a file for each line by its level and module, takes secrets out of the text and hands it
 * to the registry. A file number of 0 drops the line before that work is done.
 */
#include "log/log_routing.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "common/log.h"
#include "log/hidden_secrets.h"
#include "log/log_registry.h"

namespace zan::log {

LogFiles& log_files() {
    static LogFiles files;
    return files;
}

static std::atomic<bool> files_wanted = true;

static uint32_t file_for(std::string_view module, uint32_t level) {
    const LogFiles& files = log_files();
    if (level < api_level) return files_wanted ? files.call.load() : 0;
    // A signal file that isn't open lets the line go on to the next tests.
    if (files.h323_signal && module.find("H323Signal") != module.npos) return files.h323_signal;
    if (files.sip_signal && module.find("SipSignal") != module.npos) return files.sip_signal;
    return files_wanted && module.find("api") != module.npos ? files.api.load() : 0;
}

static LogFile::Level file_level(uint32_t level) {
    if (level <= 3) return LogFile::err;
    if (level == 4) return LogFile::war;
    // 5, 6 and everything from 8 up become inf, so an api line is left out of a file set to errors
    // or warnings.
    return level == 7 ? LogFile::dbg : LogFile::inf;
}

void write_files(bool wanted) { files_wanted = wanted; }

void set_level_of_files(uint32_t level) {
    // A level below error is raised to it. The signal files aren't touched.
    set_highest_level(std::max<uint32_t>(level, error));
    set_level_of_log(log_files().call, file_level(level));
    set_level_of_log(log_files().api, file_level(level));
}

void write_line(const char* module, uint32_t level, const char* function, const char* file, uint32_t line,
                const char* text) {
    const uint32_t id = file_for(module, level);
    if (id == 0) return;
    const std::string shown = without_secrets(text);
    write_log(id, file_level(level), {module, function, file, line, shown.c_str()});
}

}  // namespace zan::log
