// How a hold, a transfer, a recording or another request went: the client hears of it, then the waiting services.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;

// Rows of the stage table.
uint32_t CallServiceOnHoldCallResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnUnholdCallResult(CALL_S_BASIC_CALL& call, uint32_t result);

uint32_t CallServiceOnBldTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnBldTransferRecvSucRsp(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnAtdTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnMobileExtendlResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnTransferToConfResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result);
uint32_t CallServiceOnRecordResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnUnrecordResult(CALL_S_BASIC_CALL& call, uint32_t result);

}  // namespace zan
