// The one conference that this side can mix itself, as clients and single calls see it.
#pragma once

#include <cstdint>

struct call_s_confer_local_info;

namespace zan {

struct CALL_S_BASIC_CALL;
struct CallIDList;

// ---- For clients

uint32_t CallServiceCreateLocalConf(CALL_S_BASIC_CALL& call);
uint32_t CallServiceJoinLocalConf(CALL_S_BASIC_CALL& call);
uint32_t CallServiceDropLocalConferee(CALL_S_BASIC_CALL& call);
uint32_t CallServiceHoldLocalConf();
uint32_t CallServiceUnHoldLocalConf();
uint32_t CallServiceEndLocalConf();
uint32_t CallBasicGetLocalConfInfo(call_s_confer_local_info* info);
uint32_t CallBasicMuteLocalConferee(CALL_S_BASIC_CALL& call);
uint32_t CallBasicUnMuteLocalConferee(CALL_S_BASIC_CALL& call);
uint32_t CallBasicMuteLocalSelf(CALL_S_BASIC_CALL& call);
uint32_t CallBasicUnMuteLocalSelf(CALL_S_BASIC_CALL& call);

// ---- For single calls

bool CallBasicCallIsInLConf(const CALL_S_BASIC_CALL& call);       // 1: a member
bool CallBasicIsNeedToModifyCall(const CALL_S_BASIC_CALL& call);  // 0: a member is held in the media engine alone
uint32_t CallBasicJoinLocalConf(CALL_S_BASIC_CALL& call);
uint32_t CallBasicDropLocalConfree(CALL_S_BASIC_CALL& call);
uint32_t CallBasicUnHoldLocalConfCall(CallIDList* held);
void CallBasicSetLocalConfState(uint32_t event, uint32_t call_id);
uint32_t CallBasicLocalConfPendingReplace(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallBasicLocalConfReplaceFinish(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallServiceSetConfreeState(uint32_t session, uint32_t talks);

}  // namespace zan
