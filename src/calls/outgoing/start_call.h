// This side calls somebody.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct CallAttributes {
    uint32_t protocol;  // 0 SIP, 1 H.323, 2 either
    uint32_t call_type;
};
uint32_t CallBasicSetBlockAtt(CALL_S_BASIC_CALL& call, const CallAttributes* attributes);
uint32_t CallBasicSaveCallOutInfo(CALL_S_BASIC_CALL& call, uint32_t call_type, uint32_t aim, const char* number);
uint32_t CallBasicStartCall(CALL_S_BASIC_CALL& call);

}  // namespace zan
