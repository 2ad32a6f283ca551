#include "log/log_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <ctime>

#include "log/log_path.h"
#include "log/log_rotation.h"

namespace zan::log {

namespace {

constexpr size_t longest_line = 16384;
constexpr const char* level_names[] = {"Err", "War", "Inf", "Dbg"};

struct LocalTime {
    char text[40];

    LocalTime() {
        timespec now;
        clock_gettime(CLOCK_REALTIME, &now);
        tm local;
        localtime_r(&now.tv_sec, &local);
        std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d:%02d.%03d", local.tm_year + 1900, local.tm_mon + 1,
                      local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
                      static_cast<int>(now.tv_nsec / 1'000'000));
    }
};

}  // namespace

void LogFile::write(uint32_t level, const Line& line) {
    std::lock_guard guard(lock_);
    if (file_ >= 0 && is_taken_away()) close();
    if (file_ >= 0 && size_ >= max_size_) {
        close();
        make_room(path_, kept_files_);
        // Where files can't be renamed the old lines go: a log never fills the disk.
        std::error_code error;
        if (std::filesystem::file_size(path_, error) >= max_size_ && !error)
            std::filesystem::resize_file(path_, 0, error);
    }
    if (!open() || level > level_) return;

    char text[longest_line];
    const bool named = line.module && *line.module;
    const int length =
        std::snprintf(text, sizeof text, "[%s][P:%d/T:%d][%s]%s%s%s[%s:%u %s]%s\r\n", LocalTime().text, getpid(),
                      gettid(), level_names[std::min<uint32_t>(level, dbg)], named ? "[" : "", named ? line.module : "",
                      named ? "]" : "", line.file, line.line, line.function, line.text);
    if (length > 0 && static_cast<size_t>(length) < sizeof text) put(text, static_cast<size_t>(length));
}

bool LogFile::open() {
    if (file_ >= 0) return true;
    if (given_up_) return false;
    std::error_code error;
    std::filesystem::create_directories(path_.parent_path(), error);
    constexpr int how = O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC;
    file_ = ::open(path_.c_str(), how, 0640);
    if (file_ < 0) {
        path_.replace_filename(spare_name);
        file_ = ::open(path_.c_str(), how, 0640);
    }
    if (file_ < 0) {
        given_up_ = true;
        return false;
    }
    struct stat status{};
    size_ = fstat(file_, &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
    number_ = status.st_ino;
    char header[100];
    put(header,
        static_cast<size_t>(std::snprintf(header, sizeof header, "Quirva(v2.0) Begin Time:%s\r\n", LocalTime().text)));
    return true;
}

// Whoever wants a fresh log moves the old one or deletes it, and so do programs that tidy up.
bool LogFile::is_taken_away() const {
    struct stat there{};
    return stat(path_.c_str(), &there) == 0 ? there.st_ino != number_ : errno == ENOENT;
}

void LogFile::close() {
    if (file_ >= 0) ::close(file_);
    file_ = -1;
}

void LogFile::put(const char* text, size_t length) {
    const ssize_t written = ::write(file_, text, length);
    if (written > 0) size_ += static_cast<uint64_t>(written);
}

}  // namespace zan::log
