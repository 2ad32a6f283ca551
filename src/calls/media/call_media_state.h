// What the media of a call need to remember.
#pragma once

#include <cstdint>

namespace zan {

struct CallMediaState {
    // Read by calls/basic.
    bool channels_open = false;
    bool video_receiving = false, video_sending = false;  // the main video channel is open in this direction
    bool audio_open = false;
    bool preview_open = false;
    uint32_t data_ready = 0;
    uint32_t local_bandwidth = 0;  // of the offered capabilities, kbit/s
    uint32_t encrypted = 0;
    bool uses_svc = false;
    uint32_t svc_labels[7] = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};
    bool turned_to_audio = false;  // for lack of bandwidth
    bool key_update_running = false;
    uint32_t token_state = 0;  // of the presentation: 0 none, 1 asked for, 3 owned
    uint8_t token_m = 0, token_t = 0;
    bool token_released_by_hold = false;
};

}  // namespace zan
