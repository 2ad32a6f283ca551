// What the log says while this lives.
#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "common/log.h"

namespace zan::test {

// Gathers the text of the log messages and lets a test search them. The sink captures nothing, so
// the lines and their lock are static and shared by all instances, and each new one starts by
// emptying them.
class Diary {
public:
    explicit Diary(uint32_t highest_level = log::debug) {
        lines_.clear();
        log::set_highest_level(highest_level);
        log::set_sink([](const char*, uint32_t, const char*, const char*, uint32_t, const char* text) {
            const std::lock_guard guard(lock_);
            lines_.emplace_back(text);
        });
    }
    ~Diary() { log::set_sink(nullptr); }

    // Gives copies made under the lock, so the result stays valid while other threads go on
    // logging.
    std::vector<std::string> lines_with(std::string_view words) const {
        const std::lock_guard guard(lock_);
        std::vector<std::string> found;
        for (const std::string& line : lines_)
            if (line.find(words) != line.npos) found.push_back(line);
        return found;
    }
    bool has(std::string_view words) const { return !lines_with(words).empty(); }

private:
    static inline std::mutex lock_;
    static inline std::vector<std::string> lines_;
};

}  // namespace zan::test
