// What the services and conferences of a call need to remember.
#pragma once

#include <cstdint>
#include <string>

namespace zan {

struct CallServiceState {
    // Read by calls/basic.
    uint32_t server_conference = 0;  // 0: none
    uint32_t conference_media = 0;   // 2 video, 4 data
    uint32_t conference_topology = 3;
    std::string conference_text;
    bool focus = false;  // the far end is a conference server
    std::string server_conference_type, server_conference_id;
    bool conference_ability_told = false;
    bool muted_by_conference = false;
};

}  // namespace zan
