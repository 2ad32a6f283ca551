// A shared line is seized before it is used, so that no two telephones dial on it at once.
#pragma once

#include <cstdint>

namespace zan {

uint32_t check_registered(uint32_t account);  // 0: it is

void release_seized_lines(uint32_t account);

}  // namespace zan
