// How a hold, a transfer, a recording or another request went: the client hears of it, then the waiting services.
#pragma once

#include <cstdint>

namespace zan {

// Rows of the stage table.
uint32_t CallServiceOnHoldCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnUnholdCallResult(uint32_t call_id, uint32_t result);

uint32_t CallServiceOnBldTransferCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnBldTransferRecvSucRsp(uint32_t call_id);
uint32_t CallServiceOnAtdTransferCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnMobileExtendlResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnTransferToConfResult(uint32_t call_id, uint32_t result);
uint32_t tell_transferred_to_conference(uint32_t conference, uint32_t call_id, uint32_t result);
uint32_t CallServiceOnRecordResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnUnrecordResult(uint32_t call_id, uint32_t result);

}  // namespace zan
