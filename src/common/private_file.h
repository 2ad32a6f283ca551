// A file that only this program's user may read.
#pragma once

#include <string>
#include <string_view>

namespace zan {

// Whole or not at all: when it fails, what stood there before still does.
bool write_private_file(const std::string& path, std::string_view text);

// Makes it, or empties one that is there and leaves its rights alone, for others who write into it by its name.
bool begin_private_file(const std::string& path);

}  // namespace zan
