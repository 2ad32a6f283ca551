// The SIP and H.323 accounts: registration, subscriptions, shared lines.
#pragma once

#include <cstdint>

#include "common/protocol.h"

struct CALL_S_SIPACCOUNT_INFO;
struct CALL_S_CFG_SERVER;

namespace zan {

struct SIP_S_CONFIG;
using PA_S_CONFIG = SIP_S_CONFIG;
struct PA_S_CALL_END_INFO;
struct SIP_S_ACCOUNT;
struct SIP_S_SRVMNR;

enum RegistrationState : uint32_t { unregistered = 0, registering = 1, deregistering = 2, registered = 3 };

// Start and stop of the service.
uint32_t CallAccountInitSCAInfo();
void CallAccountUnInit();
uint32_t CallAccountGetSipCfg(PA_S_CONFIG* config, uint32_t main_account);

// Registration.
uint32_t CallAccountHandleRegisterAccount(uint32_t account, uint32_t protocol);
uint32_t CallAccountHandleDeregisterAccount(uint32_t account, uint32_t protocol, uint32_t force);
uint32_t CallAccountRegister(uint32_t account, uint32_t address_changed, uint32_t reconfigure, uint32_t protocol);
uint32_t CallAccountDeregisterAll(uint32_t force);
void CallAccountDeregisterAfterCancelLogin();
uint32_t CallAccountGetRegisterState(uint32_t account, uint32_t protocol, uint32_t* state);
uint32_t CallAccountNotifySipRegisterState(uint32_t account, uint32_t state, uint32_t reason);
uint32_t CallAccountNotifyH323RegisterState(uint32_t account, uint32_t state, uint32_t reason, uint32_t detail);
uint32_t CallAccountGetAllSipAccountInfo(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count);
uint32_t CALLAccountGetSipServerLinkState(uint32_t server_index);
uint32_t CallAccountStopRefreshRegister(uint32_t account);
uint32_t CallAccountStartRefreshRegister(uint32_t account);
uint32_t CallAccountReRegisterOnNetConnected(uint32_t address_changed, uint32_t all_zero_address);
void CallAccountOnEndCallReReg(uint32_t account);
uint32_t CallAccountOnEndCall(uint32_t call_id, const PA_S_CALL_END_INFO* end);  // the last to hear of it
void CallAccountProcessBeforeLogout(uint32_t account);

// What a changed setting does to an account.
uint32_t CallAccountCheckServerInfo(uint32_t account, uint32_t protocol);
inline uint32_t CallAccountCheckSipServerInfo(uint32_t account) {
    return CallAccountCheckServerInfo(account, protocol_sip);
}
uint32_t CallAccountSetAllSipInfo(uint32_t account, uint32_t rebuild);
uint32_t CallAccountSetAllH323Info(uint32_t account);
uint32_t CallAccountGetAccount(uint32_t account, SIP_S_ACCOUNT* record);
uint32_t CallAccountGetSRVMNR(uint32_t account, SIP_S_SRVMNR* record);
uint32_t CallAccountHookCfgChange(uint32_t account, uint32_t protocol);
uint32_t CallAccountUnHookCfgChange(uint32_t account, uint32_t protocol);
uint32_t callAccountConvertH235Policy(uint32_t policy);
uint32_t callAccountMapIncomingType(uint32_t transport);
uint32_t CallAccountGetServiceRightFlag(uint32_t account);

// Subscriptions: method 1 subscribes, 2 sends the event once.
uint32_t CallAccountSubscribe(uint32_t account, uint32_t event, uint32_t method);
uint32_t CallAccountUnSubscribe(uint32_t account, uint32_t event, uint32_t method);
uint32_t CallAccontInternalSub(uint32_t account, uint32_t event, uint32_t method);
uint32_t CallAccountRefreshSubAsyn(uint32_t account);
uint32_t CallAccountGetSubState(uint32_t account, uint32_t event, uint32_t* state);

// Shared lines.
uint32_t CallAccountGetHaveShareLine(uint32_t account);
uint32_t CallAccountSCAStateSub(uint32_t account);
uint32_t CallAccountSCAStateUnSub(uint32_t account, uint32_t line);
uint32_t CallAccountSCALineSeize(uint32_t account, uint32_t line);
uint32_t CallAccountSCAUnLineSeize(uint32_t account, uint32_t line);
uint32_t CallAccountSCALineSeizeUnSub(uint32_t account, uint32_t line, uint32_t force);

}  // namespace zan
