// The two sides of a call tell each other how much they may send of a picture, in kbit/s.
#pragma once

#include "calls/call_record.h"

namespace zan {

// The far end wants less or more, or says what it sends itself.
void on_flow_control_request(uint32_t call_id, uint32_t channel_type, uint32_t rate);
void on_flow_control(uint32_t call_id, uint32_t channel_type, uint32_t rate);

// The far end hears what its pictures are sent with, once they have settled.
void tell_rates_soon(Call& call);

}  // namespace zan
