// Accounts log in at their servers, and out. The client hears of every change of state.
#pragma once

#include "common/account_of_call.h"
#include "platform/signalling/signalling_records.h"

struct CALL_S_SIPACCOUNT_INFO;

namespace zan {

uint32_t CallAccountHandleRegisterAccount(uint32_t account, uint32_t protocol);
uint32_t CallAccountHandleDeregisterAccount(uint32_t account, uint32_t protocol, uint32_t force);
// Reconfigure: the line keeps its transport and takes the changed settings over.
uint32_t CallAccountRegister(uint32_t account, uint32_t address_changed, uint32_t reconfigure, uint32_t protocol);
uint32_t CallAccountDeregisterAfterCancelLogin();
void log_out_everywhere();  // at once: the service ends

// The portal has let the user in, or not: the accounts follow their settings by themselves, or wait for the next try.
void rights_are_loaded();
void stay_logged_out(uint32_t account);

uint32_t CallAccountNotifySipRegisterState(uint32_t account, uint32_t state, uint32_t reason);
uint32_t CallAccountNotifyH323RegisterState(uint32_t account, uint32_t state, uint32_t reason, uint32_t detail);
uint32_t CallAccountGetAllSipAccountInfo(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count);
uint32_t CALLAccountGetSipServerLinkState(uint32_t server_index);

uint32_t CallAccountStopRefreshRegister(uint32_t account);
uint32_t CallAccountStartRefreshRegister(uint32_t account);
uint32_t CallAccountReRegisterOnNetConnected(uint32_t address_changed, uint32_t all_zero_address);
uint32_t CallAccountProcessBeforeLogout(uint32_t account);

// The signalling tells what became of it ...
uint32_t CallAccountOnRegisterResult(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t detail,
                                     const char* text);
uint32_t CallAccountOnDeregisterResult(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t detail);
uint32_t CallAccountOnRegSerChanged(uint32_t account);
uint32_t CallAccountOnRegConevne(uint32_t account, const uint32_t* flag);
uint32_t CallAccountIMSDisasterRecovryReReg(uint32_t account, uint32_t address_changed, uint32_t reconfigure);

// ... that the server sends the account away ...
uint32_t CallAccountLogOutNotify(uint32_t account);
uint32_t CallInfoForceUnregNotify(uint32_t account, const PA_S_FORCE_UNREG_INFO* info);
uint32_t CallAccountOnReLoginMessage(uint32_t account);

// ... which gatekeepers there are, and asks what a server wants to know.
uint32_t CallAccountOnAltGKNotify(uint32_t count, const PA_S_IP_ADDR* gatekeepers);
uint32_t CallAccountOnAutoGkNotify(const PA_S_IP_ADDR* gatekeeper);
uint32_t CallAccountGetPasswordInfo(uint32_t account, uint32_t protocol, uint8_t* buffer, uint32_t* length);
uint32_t CallAccountGetPaswdType(uint32_t account, uint32_t protocol, uint32_t* type);
uint32_t CallAccountGetRegCallCompletion(uint32_t account);

}  // namespace zan
