// The media engine as a whole: its start, its stop, and what settings and requests switch.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result start_media(bool video_enabled);
Result stop_media();
void hand_over_media_settings(uint32_t account);  // hands the account's settings over; always 0
Result load_extra_audio_capabilities(uint32_t account);
Result load_extra_video_capabilities(uint32_t account);
Result set_mos_time(uint32_t account);
Result set_qos_settings(uint32_t account);
Result set_ipc_handle(uint32_t handle);

// What single settings and requests switch.
Result set_packet_mode(uint32_t mode);
Result set_redundant_audio(bool on);
Result apply_redundant_audio_switch(uint32_t account);
Result set_delayed_packet_mode(bool on);
Result set_repeated_decoding(bool on);
Result set_h263_plus_presentation(bool on);
Result set_video_resize_mode(Call& call, uint32_t mode);
void set_h460_type(uint32_t type);
void set_h460_keep_alive(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t time,
                         uint32_t payload_type, const void* address);
void set_receive_multiplex_mode(uint32_t call_id, uint32_t media_type, uint32_t mode, uint32_t id);

}  // namespace zan
