// What events tell about their call beside what their sender knows.
#pragma once

#include <cstdint>

namespace zan {

struct CallFacts {
    uint32_t account = 0;
    uint32_t orientation = 0;
    uint32_t media_session = 0;
    bool exists = false;
};

// Call control answers; it stands above this folder.
CallFacts facts_of_call(uint32_t call_id);

// The first account for a call that is gone: its last events still go out.
uint32_t account_of(uint32_t call_id);

}  // namespace zan
