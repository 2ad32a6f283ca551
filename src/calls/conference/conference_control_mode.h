// A conference control beside this client may place and move calls. The client doesn't hear of those.
#pragma once

#include "calls/call_record.h"

namespace zan {

void CallServiceSetConfCtrlFlag(uint32_t on);
uint32_t CallServiceGetConfCtrlFlag();
void CallServiceSetTransToConfCallID(uint32_t call_id);
void CallServiceClearTransToConfCallID();
uint32_t CallServiceIsTransToConfCall(uint32_t call_id);
void CallServiceClearAccessConfCallID();
uint32_t CallServiceIsAccessConfCall(uint32_t call_id);

uint32_t tell_conference_control_connected(const CALL_S_BASIC_CALL& call, bool is_video);

}  // namespace zan
