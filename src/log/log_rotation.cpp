/*
 * Moves the numbered files of a log up by one and removes the one at the limit. The directory is
 * read to its end before anything is renamed, so the moves don't disturb the reading.
 */
#include "log/log_rotation.h"

#include <charconv>
#include <map>
#include <optional>
#include <string>

namespace zan::log {

namespace fs = std::filesystem;

// "call_12.log" is number 12 of "call.log", which itself is number 0.
static std::optional<uint32_t> number_of(const fs::path& entry, const fs::path& file) {
    if (entry.filename() == file.filename()) return 0;
    const std::string name = entry.stem().string(), base = file.stem().string() + "_";
    if (entry.extension() != file.extension() || !name.starts_with(base)) return {};
    uint32_t number = 0;
    const char* end = name.data() + name.size();
    const auto [rest, error] = std::from_chars(name.data() + base.size(), end, number);
    // Leaves out "call_.log", "call_1x.log" and "call_0.log".
    if (error != std::errc() || rest != end || number == 0) return {};
    return number;
}

void make_room(const fs::path& file, uint32_t kept) {
    std::error_code error;
    std::map<uint32_t, fs::path, std::greater<>> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(file.parent_path(), error))
        if (const auto number = number_of(entry.path(), file); number && *number <= kept)
            files.emplace(*number, entry.path());

    // Highest number first, so that each target is free: with kept = 2, call_2.log is removed,
    // call_1.log becomes call_2.log, then call.log becomes call_1.log. With kept = 0, call.log
    // itself is removed.
    for (const auto& [number, path] : files) {
        if (number == kept) {
            fs::remove(path, error);
        } else {
            const std::string next = file.stem().string() + "_" + std::to_string(number + 1);
            fs::rename(path, file.parent_path() / (next + file.extension().string()), error);
        }
    }
}

}  // namespace zan::log
