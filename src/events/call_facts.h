// What events tell about their call beside what their sender knows.
#pragma once

#include <array>
#include <cstdint>

namespace zan {

struct CallFacts {
    uint32_t account = 0;
    uint32_t orientation = 0;
    uint32_t media_session = 0;
    bool is_video = false;
    bool has_data_conference = false;
    bool is_svc = false;
    std::array<uint32_t, 7> svc_labels{};  // all ones: unused
    bool exists = false;
};

// Call control answers; it stands above this folder.
CallFacts facts_of_call(uint32_t call_id);

// The first account for a call that is gone: its last events still go out.
uint32_t account_of(uint32_t call_id);

}  // namespace zan
