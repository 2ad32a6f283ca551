/*
 * Puts the root before a path, less its trailing slashes: "/mnt/" and "/data" give "/mnt/data".
 */
#include "common/device_path.h"

#include <cstdlib>

namespace zan {

std::string device_path(std::string_view absolute_path) {
    const char* root = std::getenv("ZAN_CALL_ROOT");
    std::string path = root ? root : "";
    while (path.ends_with('/')) path.pop_back();
    return path.append(absolute_path);
}

}  // namespace zan
