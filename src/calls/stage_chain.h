// What a call remembers of its stages.
#pragma once

#include <cstdint>
#include <vector>

namespace zan {

struct StageChain {
    std::vector<bool> done;  // by row: it succeeded, and hasn't been undone since
    uint32_t running = 0;    // stages at this moment, one inside the other
};

}  // namespace zan
