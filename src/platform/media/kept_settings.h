// Settings that nothing in the engine uses yet; their owners will read them here.
#pragma once

#include <map>
#include <mutex>

#include "platform/media/media_settings.h"

namespace zan::media {

// The initial values are what a reader finds until a setter is called.
struct KeptSettings {
    // Sound
    uint32_t sound_channel = 0;
    uint32_t audio_route = 0;
    bool audio_engine = true;
    uint32_t net_ate = 0;
    std::array<uint32_t, 9> net_ate_params{};
    uint32_t open_sles_mode = 0;
    bool redundant_payload = false;

    // Video
    HardwareParams camera;
    CoderActionCallback coder_action = nullptr;
    DecoderSuccessCallback decoder_success = nullptr;
    KeyFrameCallback wireless_key_frame = nullptr;
    DataRateCallback wireless_data_rate = nullptr;
    MtuCallback wireless_mtu = nullptr;
    // Null until set, so test before calling.
    FrameCallback local_frame = nullptr, remote_frame = nullptr, data_frame = nullptr;
    // Look keys up with find: [] would add an entry of 0 for a session that never chose a mode.
    std::map<uint32_t, uint32_t> multi_slice_modes, resize_modes;  // by session
    std::map<uint32_t, uint32_t> clarity;                          // by stream
    std::map<uint32_t, uint32_t> aux_ports;                        // by call
    uint32_t bandwidth_limit_mode = 0, second_close_time = 0;
    bool sporadic_anti_packet = false, up_down_speed = false, video_net_ate = false, delayed_packet_mode = false;
    bool repeated_decoding = false, h263_plus_aux = false;

    // Networks of H.323 and the host
    bool tunnel = false;
    uint32_t firewall_mode = 0, h460_type = 0, ipc_handle = 0;
    std::array<uint32_t, 6> client_keep_alive{};
    std::array<uint32_t, 4> receive_multiplexing{};
    LogRecord log;
    SupportLogRecord support_log;
};

// The lock lasts as long as this object, and the reference must not be used after it. The
// lock_guard makes it impossible to copy or move.
struct KeptAccess {
    std::lock_guard<std::mutex> lock;
    KeptSettings& settings;
};
// Keep the result in a named variable to work on several fields together; as a temporary it
// unlocks at the end of the statement.
KeptAccess kept_settings();

}  // namespace zan::media
