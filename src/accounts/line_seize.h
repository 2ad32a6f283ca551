// A shared line is seized before it is used, so that no two telephones dial on it at once.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

Result check_registered(uint32_t account);  // 0: it is

void release_seized_lines(uint32_t account);
// The account has registered anew, or failed to: then the client hears that its lines are lost.
void seize_lines_again(uint32_t account);
void forget_seized_lines(uint32_t account);

}  // namespace zan
