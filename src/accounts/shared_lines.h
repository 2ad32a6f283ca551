// Lines that several telephones share: who uses them, and who may.
#pragma once

#include "common/account_of_call.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

uint32_t CallAccountSCAStateSub(uint32_t account);
uint32_t CallAccountSCAStateUnSub(uint32_t account, uint32_t force);
uint32_t CallAccountSCALineSeize(uint32_t account, uint32_t line);
uint32_t CallAccountSCAUnLineSeize(uint32_t account, uint32_t line);
uint32_t CallServiceSCAProcessNetConnected();     // after the network was gone
void CallAccountRefreshSCASub(uint32_t account);  // after a change of rights

// The signalling tells how that went, and the news.
uint32_t CallAccountOnSCAStateSubResult(uint32_t account, uint32_t result);
uint32_t CallAccountOnSCAStateUnSubResult(uint32_t account, uint32_t result);
uint32_t CallAccoutOnSCAStateNotify(uint32_t account, const PA_S_SHARED_LINE_STATE* lines, uint32_t count);
uint32_t CallAccoutOnLineSeizeSubResult(uint32_t account, uint32_t line, uint32_t result);
uint32_t CallAccoutOnLineSeizeUnSubResult(uint32_t account, uint32_t line, uint32_t result);
uint32_t CallAccoutOnLineSeizeNotify(uint32_t account, uint32_t line, uint32_t result);

}  // namespace zan
