// What the settings of an account mean for the signalling, and how they change while it is registered.
#pragma once

#include "common/protocol.h"

namespace zan {

struct SIP_S_ACCOUNT;
struct SIP_S_CONFIG;
struct SIP_S_SGNINFO;
struct SIP_S_SGNMNR;
struct SIP_S_SRVMNR;

// While an account is registered, what its registration depends on is parked: the account logs out, takes the values
// over and comes back.
uint32_t CallAccountHookCfgChange(uint32_t account, uint32_t protocol);
uint32_t CallAccountUnHookCfgChange(uint32_t account, uint32_t protocol);

uint32_t CallAccountCheckServerInfo(uint32_t account, uint32_t protocol);
inline uint32_t CallAccountCheckSipServerInfo(uint32_t account) {
    return CallAccountCheckServerInfo(account, protocol_sip);
}

// An account's settings as the SIP stack takes them.
uint32_t CallAccountGetSipCfg(SIP_S_CONFIG* config, uint32_t main_account);
uint32_t CallAccountGetAccount(uint32_t account, SIP_S_ACCOUNT* record);
uint32_t CallAccountGetSRVMNR(uint32_t account, SIP_S_SRVMNR* record);
uint32_t CallAccountGetSGNMNR(uint32_t account, SIP_S_SGNMNR* record);
uint32_t CallAccountGetSGNINFO(uint32_t account, SIP_S_SGNINFO* record);
uint32_t CallAccountSetAllSipInfo(uint32_t account, uint32_t rebuild);
uint32_t CallAccountSetAllH323Info(uint32_t account);
uint32_t callAccountConvertH235Policy(uint32_t policy);

}  // namespace zan
