// How long a test waits for something that has to come: also a busy machine gets there.
#pragma once

#include <chrono>

namespace zan::test {

constexpr std::chrono::seconds patience{30};

}  // namespace zan::test
