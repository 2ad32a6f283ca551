// What the services and conferences of a call need to remember.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct call_s_ipt_data;

namespace zan {

// Told to the client as soon as the call is connected.
struct WaitingViewRefresh {
    bool pending = false;
    uint32_t media_type = 0;
    uint32_t view = 0;
};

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

struct CallServiceState {
    // Read by calls/basic.
    uint32_t server_conference = 0;  // 0: none
    uint32_t conference_media = 0;   // ConferenceMedia
    uint32_t conference_topology = unknown_topology;
    std::string conference_name;  // by which its server knows it
    std::string conference_text;  // its subject
    bool is_invitation = false;   // this call asks the user into a conference
    std::string group_uri;        // of those who meet in it
    bool focus = false;           // the far end is a conference server
    std::string server_conference_type, server_conference_id;
    bool conference_ability_told = false;
    bool muted_by_conference = false;

    bool strip_hyphens = false;                       // the signalling takes them out of the number, too
    bool one_key_to_voicemail = false;                // the transfer under way leads to the voice mailbox
    std::shared_ptr<const call_s_ipt_data> ipt_data;  // how this call switches its feature
    bool feature_result_told = false;

    // As last told to the client.
    uint32_t mos_level = 0;  // 1 worst to 5 best, 0: none yet
    uint32_t video_quality = 0;
    uint32_t video_error = 0;
    WaitingViewRefresh view_refresh;
};

}  // namespace zan
