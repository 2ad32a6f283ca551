// What happens when one of a call's clocks has run out; on the call thread.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;

void CallBasicProcessCallIOTimeout(CALL_S_BASIC_CALL& call);
void CallBasicRmtCtrlCallTimeoutFunc(CALL_S_BASIC_CALL& call);
void CallBasicProcessNoStreamTimeout(CALL_S_BASIC_CALL& call);
void CallBasicSendQosTimeoutFunc(CALL_S_BASIC_CALL& call);
void CallBasicCallInfoTimeoutFunc(uint32_t account);

}  // namespace zan
