// What a call knows about the server's conference that it belongs to, or is to enter.
#pragma once

#include <cstdint>

struct CALL_S_CONF_PARAM;

namespace zan {

struct CALL_S_BASIC_CALL;

bool CallBasicIsServerConfCall(const CALL_S_BASIC_CALL& call);
uint32_t CallBasicSetConfParam(CALL_S_BASIC_CALL& call, const CALL_S_CONF_PARAM* parameters);

}  // namespace zan
