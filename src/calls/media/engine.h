// The media engine as a whole: its start, its stop, and what settings and requests switch.
#pragma once

#include "common/result.h"

namespace zan {

Result start_media(bool video_enabled);
Result stop_media();
void hand_over_media_settings(uint32_t account);
// For every user, and kept like the settings of the same names.
Result process_voice(uint32_t noise_reduction, uint32_t echo_cancelling, uint32_t gain_control);
Result set_mos_time(uint32_t account);
Result set_qos_settings(uint32_t account);

}  // namespace zan
