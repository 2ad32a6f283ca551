// Somebody calls this side: it rings, and answers.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicAlertingCall(CALL_S_BASIC_CALL& call);
uint32_t CallBasicSaveCallAcceptInfo(CALL_S_BASIC_CALL& call, uint32_t line, uint32_t accept_video);
uint32_t CallBasicAcceptCall(CALL_S_BASIC_CALL& call);
uint32_t CallBasicAcceptNormalCall(CALL_S_BASIC_CALL& call);  // as a stage of the call

}  // namespace zan
