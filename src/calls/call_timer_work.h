// What happens when one of a call's clocks has run out; on the call thread.
#pragma once

#include <cstdint>

namespace zan {

void CallBasicProcessCallIOTimeout(uint32_t call_id);
void CallBasicRmtCtrlCallTimeoutFunc(uint32_t call_id);
void CallBasicProcessNoStreamTimeout(uint32_t call_id);
void CallBasicSendQosTimeoutFunc(uint32_t call_id);
void CallBasicCallInfoTimeoutFunc(uint32_t account);

}  // namespace zan
