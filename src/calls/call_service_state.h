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

    bool strip_hyphens = false;                       // the signalling takes them out of the number, too
    bool one_key_to_voicemail = false;                // the transfer under way leads to the voice mailbox
    std::shared_ptr<const call_s_ipt_data> ipt_data;  // the feature that this call switches; see service_type
    bool feature_result_told = false;

    // As last told to the client.
    uint32_t mos_level = 0;  // 1 worst to 5 best, 0: none yet
    uint32_t video_quality = 0;
    uint32_t video_error = 0;
    WaitingViewRefresh view_refresh;
};

}  // namespace zan
