// A call as the client sees it.
#pragma once

#include <cstdint>

struct CALL_S_CALL_INFO;

namespace zan {

struct PA_S_CONNECTION_INFO;

uint32_t CallBasicGetCallInfo(uint32_t call_id, CALL_S_CALL_INFO* info);
uint32_t CallBasicGetIncomingCallInfo(const PA_S_CONNECTION_INFO* connection, CALL_S_CALL_INFO* info);

}  // namespace zan
