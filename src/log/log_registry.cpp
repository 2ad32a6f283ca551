/*
 * Gives each log file a number and passes later calls on to the file by that number. The lock
 * guards only the table: a writer takes a shared hold of the file and writes after the lock is
 * free, so a slow drive doesn't block writers of other logs.
 */
#include "log/log_registry.h"

#include <unistd.h>

#include <algorithm>
#include <map>
#include <memory>
#include <shared_mutex>

#include "log/log_path.h"

namespace zan::log {

namespace {

struct OpenLog {
    std::filesystem::path path;
    std::shared_ptr<LogFile> file;
};

std::shared_mutex lock;
std::map<uint32_t, OpenLog> logs;
uint32_t last_id = 0;

// Not every program that ends has stopped its logs. A copy of it, which has none of its threads, leaves them alone.
struct AtExit {
    const pid_t process = getpid();

    // at_exit is defined after the table, so it is destroyed first and still finds the logs.
    ~AtExit() {
        if (getpid() != process) return;
        const std::shared_lock guard(lock);
        for (const auto& [id, log] : logs) log.file->end();
    }
} at_exit;

std::shared_ptr<LogFile> find(uint32_t id) {
    std::shared_lock guard(lock);
    const auto log = logs.find(id);
    return log == logs.end() ? nullptr : log->second.file;
}

}  // namespace

Result start_log(const LogParameters* param) {
    if (!param || !param->path) return 0;
    const std::filesystem::path path = log_path(param->path);
    std::unique_lock guard(lock);
    // log_path() has normalised the path, so "logs/../logs/a.log" finds the entry of "logs/a.log".
    auto log = std::ranges::find_if(logs, [&](const auto& entry) { return entry.second.path == path; });
    if (log == logs.end()) log = logs.emplace(++last_id, OpenLog{path, std::make_shared<LogFile>(path)}).first;
    LogFile& file = *log->second.file;
    // 0 or less keeps the earlier value, whereas the level is taken over each time.
    if (param->max_size_kb > 0) file.set_max_size(static_cast<uint64_t>(param->max_size_kb) * 1024);
    if (param->kept_files > 0) file.set_kept_files(static_cast<uint32_t>(param->kept_files));
    file.set_level(static_cast<uint32_t>(param->level));
    return log->first;
}

void stop_log(uint32_t id) {
    std::shared_ptr<LogFile> file;
    {
        std::unique_lock guard(lock);
        if (const auto log = logs.extract(id)) file = log.mapped().file;
    }
    // A writer that found the file earlier may still hold it, which keeps it alive until that call
    // returns.
    if (file) file->end();
}

void set_level_of_log(uint32_t id, uint32_t level) {
    if (const auto file = find(id)) file->set_level(level);
}

void write_log(uint32_t id, uint32_t level, const Line& line) {
    if (const auto file = find(id)) file->write(level, line);
}

}  // namespace zan::log
