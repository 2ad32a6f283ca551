// The far end is handed to somebody else.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicBldTransferCall(CALL_S_BASIC_CALL& call, const char* number);
uint32_t CallBasicAtdTransferCall(CALL_S_BASIC_CALL& call, const CALL_S_BASIC_CALL& target);
uint32_t CallBasicTransferToConf(CALL_S_BASIC_CALL& call, const CALL_S_BASIC_CALL& conference);
uint32_t CallBasicMobileExtendCall(CALL_S_BASIC_CALL& call, const char* number);

}  // namespace zan
