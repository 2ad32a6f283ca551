// A tone that climbs from the deepest to the highest that people hear, and how much of it arrives.
#pragma once

#include <string>

namespace zan::test {

// A second of it in a file, or several times that.
void write_sweep(const std::string& path, int times = 1);

// Up to where it is heard in a recording, without a gap, in Hz.
double end_of_sweep(const std::string& recording);

}  // namespace zan::test
