// Which tones a recording ends with.
#pragma once

#include <string>

namespace zan::test {

// How loud a tone is in the newest 300 ms; the program may still be writing.
double tone_at_the_end(const std::string& recording, double hertz);

}  // namespace zan::test
