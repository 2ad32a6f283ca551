// What a call knows about its own sound and picture.
#pragma once

#include <array>
#include <cstdint>

namespace zan {

enum MediaDirection : uint32_t { send_and_receive = 0, send_only = 1, receive_only = 2, inactive = 3 };

struct MediaDirections {
    uint32_t audio = send_and_receive;
    uint32_t video = send_and_receive;
    uint32_t aux = send_and_receive;
};

constexpr uint32_t no_media_session = 0xFFFFFFFF;

struct CallMediaState {
    uint32_t ulMediassd = no_media_session;
    MediaDirections directions;
    uint32_t keep_directions = 0;  // the client chose them: the next modification leaves them alone
    uint32_t local_total_bandwidth = 0;
    uint32_t svc_active = 0;
    std::array<uint32_t, 7> svc_streams{0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF,
                                        0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};
    uint32_t srtp_key_update_pending = 0;
    uint32_t video_dropped_for_bandwidth = 0;
    uint32_t channels_open = 0;  // the signalling was asked to open them
    uint32_t encrypted = 0;
    uint32_t preview_open = 0;
    bool sends(uint32_t) const { return false; }
    bool receives(uint32_t) const { return false; }
};

}  // namespace zan
