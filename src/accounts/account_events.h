// What the signalling stacks tell and ask about accounts. The answer to a notice is only logged.
#pragma once

#include "platform/signalling/signalling_records.h"

namespace zan {

// ---- Registration
uint32_t CallAccountOnRegisterResult(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t detail,
                                     const char* text);
uint32_t CallAccountOnDeregisterResult(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t detail);
uint32_t CallAccountOnRegSerChanged(uint32_t account);
uint32_t CallAccountOnRegConevne(uint32_t account, const uint32_t* flag);
uint32_t CallAccountIMSDisasterRecovryReReg(uint32_t account, uint32_t address_changed, uint32_t reconfigure);

// ---- The server sends the account away
uint32_t CallAccountLogOutNotify(uint32_t account);
uint32_t CallInfoForceUnregNotify(uint32_t account, const PA_S_FORCE_UNREG_INFO* info);
uint32_t CallAccountOnReLoginMessage(uint32_t account);

// ---- Questions
uint32_t CallAccountGetPasswordInfo(uint32_t account, uint32_t protocol, uint8_t* buffer, uint32_t* length);
uint32_t CallAccountGetPaswdType(uint32_t account, uint32_t protocol, uint32_t* type);
uint32_t CallAccountGetRegCallCompletion(uint32_t account);

// ---- Subscriptions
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
uint32_t CallAccountOnAltGKNotify(uint32_t count, const PA_S_IP_ADDR* gatekeepers);
uint32_t CallAccountOnAutoGkNotify(const PA_S_IP_ADDR* gatekeeper);
uint32_t CallSubCorpDir(uint32_t account);
uint32_t CallUnsubCorpDir(uint32_t account);

// ---- Shared lines
uint32_t CallAccountOnSCAStateSubResult(uint32_t account, uint32_t result);
uint32_t CallAccountOnSCAStateUnSubResult(uint32_t account, uint32_t result);
uint32_t CallAccoutOnSCAStateNotify(uint32_t account, const PA_S_SHARED_LINE_STATE* lines, uint32_t count);
uint32_t CallAccoutOnLineSeizeSubResult(uint32_t account, uint32_t line, uint32_t result);
uint32_t CallAccoutOnLineSeizeUnSubResult(uint32_t account, uint32_t line, uint32_t result);
uint32_t CallAccoutOnLineSeizeNotify(uint32_t account, uint32_t line, uint32_t result);

}  // namespace zan
