// This side changes what a running call carries, and answers when the far end wants to.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicModifyCall(CALL_S_BASIC_CALL& call);
uint32_t CallBasicAddVideoRsp(CALL_S_BASIC_CALL& call, uint32_t accept);
uint32_t CallBasicNotifyUIModifyCallType(CALL_S_BASIC_CALL& call, uint32_t result);
void callbasicNotifyMoidfyCallResult(CALL_S_BASIC_CALL& call, uint32_t result);

}  // namespace zan
