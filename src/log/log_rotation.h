// A full log file makes room: call.log becomes call_1.log, call_1.log becomes call_2.log, and the oldest goes.
#pragma once

#include <cstdint>
#include <filesystem>

namespace zan::log {

// Files that only look alike stay untouched.
void make_room(const std::filesystem::path& file, uint32_t kept);

}  // namespace zan::log
