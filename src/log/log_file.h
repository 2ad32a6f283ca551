// One log file, with a size that it doesn't outgrow. Who says something writes it himself. But a network drive may
// stand still, and must not hold up the telephone: what lies there is written by a thread, and a line is waited for
// only while the drive answers.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace zan::log {

struct Line {
    const char* module;
    const char* function;
    const char* file;
    uint32_t line;
    const char* text;
};

class LogFile : public std::enable_shared_from_this<LogFile> {
public:
    enum Level : uint32_t { err = 0, war = 1, inf = 2, dbg = 3 };

    explicit LogFile(std::filesystem::path path) : path_(std::move(path)) {}
    ~LogFile() { close(); }

    void set_max_size(uint64_t bytes) { max_size_ = bytes; }
    void set_kept_files(uint32_t count) { kept_files_ = count; }
    void set_level(uint32_t level) { level_ = level; }

    // The file is opened by its first line. Lines above the level, and such that are too long, are left out.
    void write(uint32_t level, const Line& line);
    // Nothing more comes. What the drive hasn't taken within a second is written when it answers.
    void end();

private:
    void hand_over();
    bool is_taken_within(std::chrono::milliseconds time, std::unique_lock<std::mutex>& guard);
    void write_waiting();

    void add(std::string_view text);
    bool open();
    bool is_taken_away() const;
    void close();
    void put(std::string_view text);

    std::mutex lock_;
    std::condition_variable progress_;
    std::string waiting_;  // for the thread, which is there only while something waits
    uint64_t given_ = 0, taken_ = 0, missing_ = 0;
    bool thread_runs_ = false, stands_still_ = false, has_ended_ = false;

    // Of the thread while it runs
    std::filesystem::path path_;
    int file_ = -1;
    bool is_quick_ = false;  // no drive to wait for
    uint64_t size_ = 0;
    uint64_t number_ = 0;  // by which the disk knows the open file
    bool given_up_ = false;
    std::atomic<uint64_t> max_size_ = 5 * 1024 * 1024;
    std::atomic<uint32_t> kept_files_ = 1;
    std::atomic<uint32_t> level_ = dbg;
};

}  // namespace zan::log
