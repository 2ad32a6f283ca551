// What happens when one of a call's clocks has run out; on the call thread.
#pragma once

#include <cstdint>

namespace zan {

void call_io_expired(uint32_t call_id);
void remote_control_expired(uint32_t call_id);
void look_for_silence(uint32_t call_id);
void report_quality(uint32_t call_id);
void look_at_channels(uint32_t account);

}  // namespace zan
