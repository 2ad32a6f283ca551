// Answering a colleague's telephone, calling back, and parking a call: the telephone system does it when its code is
// dialled. Whoever can't dial it ends the call that was made for it.
#pragma once

#include <cstdint>

struct CALL_S_GROUP_RING;
struct call_s_ipt_data;

namespace zan {

uint32_t CallServiceGroupPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring);
uint32_t CallServiceDesPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring);

uint32_t CallServiceRegisterCallBack(uint32_t account, const char* number);
uint32_t CallServiceUnRegisterCallBack(uint32_t account, const char* number);

uint32_t CallServiceCallPark(uint32_t call_id);
uint32_t CallServiceDirectCallPark(uint32_t call_id, const char* number);
uint32_t CallServiceGetCallPark(uint32_t call_id, uint32_t call_type, const char* number);

uint32_t CallServiceGetServiceCode(uint32_t account, const call_s_ipt_data* data, char* code, uint32_t size);

}  // namespace zan
