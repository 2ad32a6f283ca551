// Where a log file lies when its path is relative, or its directory can't be made.
#pragma once

#include <filesystem>
#include <string_view>

namespace zan::log {

constexpr std::string_view spare_name = "MyLog.log";

// A bare name lies beside the program; other relative paths start at the working directory. Makes the directory, or
// falls back to the file MyLog.log in the working directory's "Log".
std::filesystem::path log_path(std::string_view path);

}  // namespace zan::log
