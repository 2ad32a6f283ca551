// What a call offers of sound and picture, and what both sides agree on.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct MediaComparison;

struct CALL_S_CAP_CONTROL {
    uint32_t bSetVideo = 0;
    uint32_t bUpdateSrtp = 0;  // make a new key
    uint32_t bVideoAdded = 0;  // an add-video request has just been accepted
};
void CallBasicCopyGlobalMediaCap(CALL_S_BASIC_CALL& call);  // when the call is created
uint32_t CallBasicSetLocalCaps(CALL_S_BASIC_CALL& call, const CALL_S_CAP_CONTROL* control);
uint32_t callBasicResetBfcpCapByConfig(CALL_S_BASIC_CALL& call);

// The signalling has compared what both sides can do.
uint32_t CallBasicOnCapCmpResult(CALL_S_BASIC_CALL& call, MediaComparison* result);

}  // namespace zan
