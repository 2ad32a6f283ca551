// Features of the telephone system, such as forwarding, that are switched by dialling their code.
#pragma once

#include <cstdint>

struct call_s_forward_info;
struct call_s_ipt_data;

namespace zan {

uint32_t CallServiceStartServiceCall(uint32_t account, const call_s_ipt_data* data);
uint32_t CallServiceSetIPTServiceBatch(const call_s_ipt_data* data);  // on every account
uint32_t CallServiceForwardConfig(const char* client, const call_s_forward_info* settings, uint32_t count);

// The telephone system has answered a call that dials a code.
uint32_t CallServiceSpecialCallSucc(uint32_t call_id);

}  // namespace zan
