// The client opens and closes the log files.

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <string>

#include "adapters/protocol/h323_operations.h"
#include "common/answer_soon.h"
#include "common/log.h"
#include "log/log_path.h"
#include "log/log_registry.h"
#include "log/log_routing.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/config.h"

using namespace zan;

static uint32_t start_file(const std::string& path, int32_t max_size_kb, uint32_t kept_files, uint32_t level) {
    const log::LogParameters param{path.c_str(), max_size_kb, static_cast<int32_t>(kept_files),
                                   static_cast<int32_t>(level)};
    return log::start_log(&param);
}

static void stop_file(std::atomic<uint32_t>& id) {
    if (const uint32_t open = id.exchange(0)) log::stop_log(open);
}

void zan_call_log_start(uint32_t level, int32_t max_size_kb, uint32_t log_count, const char* log_path) {
    if (!log_path || !*log_path) {
        LOG_ERROR("zan_call_log_start: pcLogPath is NULL");
        return;
    }
    std::string directory = log_path;
    if (directory.back() != '/') directory += '/';
    log::LogFiles& files = log::log_files();
    stop_file(files.call);
    stop_file(files.api);
    files.call = start_file(directory + "zan_call.log", max_size_kb, log_count, level);
    files.api = start_file(directory + "zan_callapi.log", max_size_kb, log_count, level);

    // Lines that the file would leave out aren't even built.
    constexpr uint32_t highest_levels[] = {log::error, log::warning, log::info, log::debug};
    log::set_highest_level(highest_levels[std::min(level, 3u)]);
    log::write_files(true);
    log::set_sink(log::write_line);
}

void zan_call_log_stop() {
    stop_file(log::log_files().call);
    stop_file(log::log_files().api);
}

uint32_t zan_call_start_signal_diag(uint32_t type, int32_t max_size_kb, uint32_t log_count, const char* file_path) {
    if (type > 1 || max_size_kb == 0 || log_count == 0 || !file_path) {
        LOG_ERROR("Param invaild");
        return 1;
    }
    std::atomic<uint32_t>& file = type == 1 ? log::log_files().h323_signal : log::log_files().sip_signal;
    stop_file(file);
    // Makes the folder, and names another file where it can't.
    const std::filesystem::path path = log::log_path(file_path);
    const bool is_meant = path.filename() == std::filesystem::path(file_path).filename();
    const auto is_writable = [path] {
        const int writable = open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0640);
        return writable >= 0 && close(writable) == 0;
    };
    if (!is_meant || !answer_soon(is_writable).value_or(false)) {
        LOG_ERROR("the signalling can't be written to %s", file_path);
        return 1;
    }
    file = start_file(file_path, max_size_kb, log_count, log::LogFile::inf);
    if (file == 0) return 1;
    log::set_sink(log::write_line);
    if (type == 0) log::want_signals(true);
    if (type == 1) call_thread::post_request([] { signalling::set_signal_log(true); });
    return 0;
}

void zan_call_stop_signal_diag(uint32_t type) {
    if (type == 0) {
        log::want_signals(false);
        stop_file(log::log_files().sip_signal);
    }
    if (type != 1) return;
    stop_file(log::log_files().h323_signal);
    call_thread::post_request([] { signalling::set_signal_log(false); });
}

// Sound and pictures write into the service's own files.
void zan_call_kro_log_info(uint32_t, int32_t, uint32_t, int32_t) {}

void zan_call_register_logfun(void*) {}
