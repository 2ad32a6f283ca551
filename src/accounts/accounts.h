// The SIP and H.323 accounts: registration, subscriptions, shared lines.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include <cstdint>

#include "common/account_of_call.h"
#include "common/protocol.h"

struct CALL_S_SIPACCOUNT_INFO;

namespace zan {

struct SIP_S_ACCOUNT;
struct SIP_S_CONFIG;
struct SIP_S_SGNINFO;
struct SIP_S_SGNMNR;
struct SIP_S_SRVMNR;
using PA_S_CONFIG = SIP_S_CONFIG;

// ---- Start and stop of the service

uint32_t CallAccountInitSCAInfo();
void CallAccountUnInit();

// ---- Registration. The client hears of every change of state.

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

// ---- Settings

// While an account is registered, what its registration depends on is parked: the account logs out, takes the values
// over and comes back.
uint32_t CallAccountHookCfgChange(uint32_t account, uint32_t protocol);
uint32_t CallAccountUnHookCfgChange(uint32_t account, uint32_t protocol);

uint32_t CallAccountCheckServerInfo(uint32_t account, uint32_t protocol);
inline uint32_t CallAccountCheckSipServerInfo(uint32_t account) {
    return CallAccountCheckServerInfo(account, protocol_sip);
}

// An account's settings as the SIP stack takes them.
uint32_t CallAccountGetSipCfg(PA_S_CONFIG* config, uint32_t main_account);
uint32_t CallAccountGetAccount(uint32_t account, SIP_S_ACCOUNT* record);
uint32_t CallAccountGetSRVMNR(uint32_t account, SIP_S_SRVMNR* record);
uint32_t CallAccountGetSGNMNR(uint32_t account, SIP_S_SGNMNR* record);
uint32_t CallAccountGetSGNINFO(uint32_t account, SIP_S_SGNINFO* record);
uint32_t CallAccountSetAllSipInfo(uint32_t account, uint32_t rebuild);
uint32_t CallAccountSetAllH323Info(uint32_t account);
uint32_t callAccountConvertH235Policy(uint32_t policy);

// ---- Subscriptions: method 1 subscribes, 2 sends the event once. Events are those of PA_E_EVENT_TYPE.

uint32_t CallAccountSubscribe(uint32_t account, uint32_t event, uint32_t method);
uint32_t CallAccountUnSubscribe(uint32_t account, uint32_t event, uint32_t force);
uint32_t CallAccontInternalSub(uint32_t account, uint32_t event, uint32_t method);  // a moment later
void CallAccountRefreshSubAsyn(uint32_t account);
uint32_t CallAccountGetSubState(uint32_t account, uint32_t event, uint32_t* state);  // RegistrationState

// ---- Shared lines

uint32_t CallAccountSCAStateSub(uint32_t account);
uint32_t CallAccountSCAStateUnSub(uint32_t account, uint32_t force);
uint32_t CallAccountSCALineSeize(uint32_t account, uint32_t line);
uint32_t CallAccountSCAUnLineSeize(uint32_t account, uint32_t line);
uint32_t CallServiceSCAProcessNetConnected();     // after the network was gone
void CallAccountRefreshSCASub(uint32_t account);  // after a change of rights

}  // namespace zan
