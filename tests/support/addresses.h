// Tests run side by side: each process has loopback addresses of its own.
#pragma once

#include <string>

namespace zan::test {

// 127.x.y.last, the same for the whole process.
std::string own_address(int last = 1);

}  // namespace zan::test
