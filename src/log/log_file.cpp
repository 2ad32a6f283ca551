/*
 * Writes log lines to a file without letting a slow drive hold up the program for long. On a quick
 * local file a line is written directly under the lock. Otherwise it is added to waiting_, and a
 * thread of its own writes it while the caller waits a short time. given_ counts what was handed
 * over and taken_ what the thread has dealt with; when they are equal the thread ends, and the
 * next line starts a new one. Size limit, vanished files and the spare file are handled in add and
 * open, just before the writing.
 */
#include "log/log_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <ctime>
#include <string>
#include <system_error>
#include <thread>
#include <utility>

#include "common/thread_name.h"
#include "log/log_path.h"
#include "log/log_rotation.h"

namespace zan::log {

using namespace std::chrono_literals;

namespace {

constexpr size_t longest_line = 16384, most_waiting = 1024 * 1024;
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

// If the system can't say what the drive is, it counts as local.
bool lies_on_network_drive(int file) {
    struct statfs disk{};
    if (fstatfs(file, &disk) != 0) return false;
    constexpr uint32_t kinds[] = {NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC, CIFS_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                  FUSE_SUPER_MAGIC, V9FS_MAGIC,      AFS_SUPER_MAGIC,  AFS_FS_MAGIC,
                                  CODA_SUPER_MAGIC, CEPH_SUPER_MAGIC};
    return std::ranges::find(kinds, static_cast<uint32_t>(disk.f_type)) != std::end(kinds);
}

}  // namespace

void LogFile::write(uint32_t level, const Line& line) {
    std::unique_lock guard(lock_);
    // Until something has been handed over, even a line of too high a level goes on, but with an
    // empty text: it just opens the file.
    const bool opens_file = given_ == 0;
    if (level > level_ && !opens_file) return;
    char text[longest_line];
    const bool named = line.module && *line.module;
    int length = 0;
    if (level <= level_)
        length =
            std::snprintf(text, sizeof text, "[%s][P:%d/T:%d][%s]%s%s%s[%s:%u %s]%s\r\n", LocalTime().text, getpid(),
                          gettid(), level_names[std::min<uint32_t>(level, dbg)], named ? "[" : "",
                          named ? line.module : "", named ? "]" : "", line.file, line.line, line.function, line.text);
    // snprintf returns the length that the whole line would need. From 16384 on the line is left
    // out whole, not cut.
    const bool fits = length > 0 && static_cast<size_t>(length) < sizeof text;
    const std::string_view shown(text, fits ? static_cast<size_t>(length) : 0);

    // While the thread runs, lines must queue: it uses the file without the lock, and a direct
    // write would overtake what waits. thread_runs_ is asked first because the thread may be
    // changing is_quick_ in open.
    if (!thread_runs_ && is_quick_) return add(shown);
    // Keeps memory bounded while the drive stands still. The lines left out are counted, and the
    // count is written once there is room again.
    if (waiting_.size() >= most_waiting) {
        ++missing_;
        return;
    }
    if (const uint64_t missing = std::exchange(missing_, 0))
        waiting_ += "The drive stood still: " + std::to_string(missing) + " lines are missing here\r\n";
    waiting_ += shown;
    hand_over();
    // The last lines before a crash say most about it: who gives one waits until it is written. But once one was waited
    // for in vain, nobody waits until the drive has taken them all. What opens the file may take longer.
    if (!stands_still_) stands_still_ = !is_taken_within(given_ == 1 ? 1s : 10ms, guard);
}

void LogFile::end() {
    std::unique_lock guard(lock_);
    // Nothing can be waiting here: lines for a quick file are already written, and without a file
    // and a thread there is nothing to close.
    if (!thread_runs_ && (is_quick_ || file_ < 0)) return;
    has_ended_ = true;
    hand_over();
    is_taken_within(1s, guard);
}

void LogFile::hand_over() {
    ++given_;
    if (thread_runs_) return;
    try {
        // The pointer to itself keeps the LogFile alive as long as the detached thread works. That
        // thread first needs the lock that the caller holds, so it can't reset thread_runs_ before
        // it is set here.
        std::thread([self = shared_from_this()] { self->write_waiting(); }).detach();
        thread_runs_ = true;
    } catch (const std::system_error&) {
        thread_runs_ = false;  // the next line tries again
    }
}

// Waits for what has been handed over up to now; lines that others add meanwhile don't prolong it.
// The lock is free during the wait.
bool LogFile::is_taken_within(std::chrono::milliseconds time, std::unique_lock<std::mutex>& guard) {
    return progress_.wait_for(guard, time, [this, last = given_] { return taken_ >= last; });
}

void LogFile::write_waiting() {
    name_this_thread("zan-log");
    std::unique_lock guard(lock_);
    while (taken_ != given_) {
        // Remembered before the lock is released. If given_ is 5 here and rises to 7 during the
        // writing, taken_ becomes 5 and the loop goes round again.
        const uint64_t last = given_;
        const std::string text = std::exchange(waiting_, {});
        const bool ends = has_ended_;
        guard.unlock();
        add(text);
        if (ends) close();  // which may take as long
        guard.lock();
        taken_ = last;
        progress_.notify_all();
    }
    // Still under the lock of the last comparison, so no line can slip in between and be left
    // without a thread.
    thread_runs_ = stands_still_ = false;
}

void LogFile::add(std::string_view text) {
    if (file_ >= 0 && is_taken_away()) close();
    if (file_ >= 0 && size_ >= max_size_) {
        close();
        make_room(path_, kept_files_);
        // Where files can't be renamed the old lines go: a log never fills the disk.
        std::error_code error;
        // After a successful renaming the path is gone, and file_size returns its largest value
        // together with an error; the check of error keeps that from counting as a full file.
        if (std::filesystem::file_size(path_, error) >= max_size_ && !error)
            std::filesystem::resize_file(path_, 0, error);
    }
    if (open() && !text.empty()) put(text);
}

bool LogFile::open() {
    if (file_ >= 0) return true;
    if (given_up_) return false;
    std::error_code error;
    std::filesystem::create_directories(path_.parent_path(), error);
    constexpr int how = O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC;
    file_ = ::open(path_.c_str(), how, 0640);
    if (file_ < 0) {
        // The path itself changes, so later openings go to the spare file as well.
        path_.replace_filename(spare_name);
        file_ = ::open(path_.c_str(), how, 0640);
    }
    if (file_ < 0) {
        // Nothing more is tried. Being "quick" spares later lines the thread, and open turns them
        // away at once.
        given_up_ = is_quick_ = true;
        return false;
    }
    struct stat status{};
    size_ = fstat(file_, &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
    number_ = status.st_ino;
    // Pipes, devices and network drives can block a write, so they are left to the thread.
    is_quick_ = S_ISREG(status.st_mode) && !lies_on_network_drive(file_);
    put(std::string("Quirva(v2.0) Begin Time:") + LocalTime().text + "\r\n");
    return true;
}

// Whoever wants a fresh log moves the old one or deletes it, and so do programs that tidy up.
bool LogFile::is_taken_away() const {
    // Compares the inode at the path with that of the open file. Errors other than ENOENT don't
    // count as taken away.
    struct stat there{};
    return stat(path_.c_str(), &there) == 0 ? there.st_ino != number_ : errno == ENOENT;
}

void LogFile::close() {
    if (file_ >= 0) ::close(file_);
    file_ = -1;
}

void LogFile::put(std::string_view text) {
    const ssize_t written = ::write(file_, text.data(), text.size());
    // Only what was really written counts towards max_size_.
    if (written > 0) size_ += static_cast<uint64_t>(written);
}

}  // namespace zan::log
