// The far end is handed to somebody else.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicBldTransferCall(uint32_t call_id, const char* number);
uint32_t CallBasicBldTransferInviteCall(CALL_S_BASIC_CALL& call, const char* number);  // as a stage of the call
uint32_t CallBasicAtdTransferCall(uint32_t transferer, uint32_t transferee);
uint32_t CallBasicTransferToConf(uint32_t call_id, uint32_t other_call);
uint32_t CallBasicMobileExtendCall(uint32_t call_id, const char* number);
uint32_t CallBasicSendTranferResult(uint32_t call_id, uint32_t other_call, uint32_t result);

}  // namespace zan
