// What a call knows about the server's conference that it belongs to, or is to enter.
#pragma once

#include <cstdint>

struct CALL_S_CONF_PARAM;

namespace zan {

uint32_t CallBasicIsServerConfCall(uint32_t call_id);
uint32_t CallBasicSetConfParam(uint32_t call_id, const CALL_S_CONF_PARAM* parameters);

}  // namespace zan
