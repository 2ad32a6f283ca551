// One log file, with a size that it doesn't outgrow.
#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <mutex>

namespace zan::log {

struct Line {
    const char* module;
    const char* function;
    const char* file;
    uint32_t line;
    const char* text;
};

class LogFile {
public:
    enum Level : uint32_t { err = 0, war = 1, inf = 2, dbg = 3 };

    explicit LogFile(std::filesystem::path path) : path_(std::move(path)) {}
    ~LogFile() { close(); }

    void set_max_size(uint64_t bytes) { max_size_ = bytes; }
    void set_kept_files(uint32_t count) { kept_files_ = count; }
    void set_level(uint32_t level) { level_ = level; }

    // The file is opened by its first line. Lines above the level, and such that are too long, are left out.
    void write(uint32_t level, const Line& line);

private:
    bool open();
    bool is_taken_away() const;
    void close();
    void put(const char* text, size_t length);

    std::mutex lock_;
    std::filesystem::path path_;
    int file_ = -1;
    uint64_t size_ = 0;
    uint64_t number_ = 0;  // by which the disk knows the open file
    bool given_up_ = false;
    std::atomic<uint64_t> max_size_ = 5 * 1024 * 1024;
    std::atomic<uint32_t> kept_files_ = 1;
    std::atomic<uint32_t> level_ = dbg;
};

}  // namespace zan::log
