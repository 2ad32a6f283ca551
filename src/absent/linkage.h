// A desk phone paired with this client: calls can be carried by either of the two.
#pragma once

#include <cstdint>

#include "calls/stage_arguments.h"

struct CALL_S_CALL_INFO;

namespace zan {

// Whether the desk phone carries this call.
uint32_t is_joint_call(uint32_t call_id);

// 0: the pairing has dealt with the call, the client hears of it from there.
uint32_t offer_to_paired_phone(uint32_t call_id, const ConnectionInfo* caller, const CALL_S_CALL_INFO* info);
uint32_t paired_phone_is_calling(uint32_t account);  // 1: the phone is placing a call
uint32_t rings_on_paired_phone(const ConnectionInfo* caller);

void forget_joint_call(uint32_t call_id);
uint32_t tell_paired_phone(uint32_t call_id, uint32_t notice, const char* text, const void* extra);
uint32_t tell_paired_phone_state(uint32_t notice, uint32_t account, const char* text);  // about no call
uint32_t report_log_on(uint32_t account);

}  // namespace zan
