// What a call knows of its conference on a server.
#pragma once

#include <cstdint>
#include <string>

namespace zan {

// What a conference on a server carries.
enum ConferenceMedia : uint32_t {
    conference_sound = 1,
    conference_picture = 2,
    conference_data = 4,
    conference_desktop = 8,
};

// How a conference is built, as its server says. Clients know these numbers.
enum ConferenceTopology : uint32_t {
    simple_topology,
    topology_of_one_picture,
    topology_in_words,  // such a conference may get pictures later
    unknown_topology,
};

struct CallConferenceState {
    uint32_t id = 0;     // 0: none
    uint32_t media = 0;  // ConferenceMedia
    uint32_t topology = unknown_topology;
    std::string name;            // by which its server knows it
    std::string text;            // its subject
    bool is_invitation = false;  // this call asks the user into a conference
    std::string group_uri;       // of those who meet in it
    bool focus = false;          // the far end is a conference server
    std::string type, server_id;
    bool ability_told = false;
    bool muted = false;
};

}  // namespace zan
