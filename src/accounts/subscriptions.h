// What an account asks its servers to tell, and what they tell.
#pragma once

#include "common/account_of_call.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

// Method 1 subscribes, 2 sends the event once. Events are those of PA_E_EVENT_TYPE.
uint32_t CallAccountSubscribe(uint32_t account, uint32_t event, uint32_t method);
uint32_t CallAccountUnSubscribe(uint32_t account, uint32_t event, uint32_t force);
uint32_t CallAccontInternalSub(uint32_t account, uint32_t event, uint32_t method);  // a moment later
void CallAccountRefreshSubAsyn(uint32_t account);
uint32_t CallAccountGetSubState(uint32_t account, uint32_t event, uint32_t* state);  // RegistrationState

// The signalling tells how that went, and the news.
uint32_t CallAccountOnVoiceMailSubResult(uint32_t account, uint32_t failed);
uint32_t CallAccountOnBlfSubResult(uint32_t account, const char* number, uint32_t result);
uint32_t CallAccountOnRlsSubResult(uint32_t account, uint32_t result);
uint32_t CallAccountOnOnlineSubResult(uint32_t account, uint32_t result);
uint32_t CallAccountOnCorpDirSubResult(uint32_t account, uint32_t failed);
uint32_t CallAccountOnCallCompletionSubResult(uint32_t account, const char* number, uint32_t result);
uint32_t CallPresenceOnlineStatusNotify(uint32_t account, const PA_S_PRESENCE_LIST* list);
uint32_t CallSubNetAddressNotify(uint32_t account, uint32_t count, const PA_S_NET_ADDRESS* addresses, uint32_t last);
uint32_t CallSubAccessNumNotify(uint32_t account, const PA_S_ACCESS_NUMBER* numbers, uint32_t unused);
uint32_t CallSubVmrInfoNotify(uint32_t account, const PA_S_VMR_INFO* room, uint32_t unused);
uint32_t CallSubConfListInfoNotify(uint32_t account, const PA_S_CONF_LIST* list, uint32_t unused);
uint32_t CallAccountCallCompletionNotify(uint32_t account, const char* number, uint32_t timed_out, uint32_t value,
                                         uint32_t retention);
uint32_t CallAccountACBFullNumberNotify(uint32_t call_id, const char* number);
uint32_t CallAccountOnNotifyAuthType(uint32_t account, uint32_t type);
uint32_t CallSubCorpDir(uint32_t account);
uint32_t CallUnsubCorpDir(uint32_t account);

}  // namespace zan
