// This side calls somebody.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct CallAttributes {
    uint32_t protocol;  // 0 SIP, 1 H.323, 2 either
    uint32_t call_type;
};
uint32_t CallBasicSetBlockAtt(uint32_t call_id, const CallAttributes* attributes);
uint32_t CallBasicSaveCallOutInfo(uint32_t call_id, uint32_t call_type, uint32_t aim, const char* number);
uint32_t CallBasicStartCall(uint32_t call_id);

// ... on the way, as stages of the call.
uint32_t CallBasicPauseLineseize(const CALL_S_BASIC_CALL& call);
uint32_t CallBasicStartNormalCall(CALL_S_BASIC_CALL& call);

}  // namespace zan
