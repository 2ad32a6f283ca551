// The machine sleeps: its clocks stand still, but for the one that counts sleep.
#pragma once

#include <chrono>

namespace zan::test {

void machine_sleeps(std::chrono::seconds time);

}  // namespace zan::test
