// The clocks of the machine, as its user treats them.
#pragma once

#include <chrono>

namespace zan::test {

// All clocks stand still, but for the one that counts sleep.
void machine_sleeps(std::chrono::seconds time);

void time_of_day_is_changed(std::chrono::seconds by);

}  // namespace zan::test
