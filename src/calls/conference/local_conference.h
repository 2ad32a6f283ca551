// The one conference that this side can mix itself, as clients and single calls see it.
#pragma once

#include <cstdint>

struct call_s_confer_local_info;

namespace zan {

struct CallIDList;

// ---- For clients

uint32_t CallServiceCreateLocalConf(uint32_t call_id);
uint32_t CallServiceJoinLocalConf(uint32_t call_id);
uint32_t CallServiceDropLocalConferee(uint32_t call_id);
uint32_t CallServiceHoldLocalConf();
uint32_t CallServiceUnHoldLocalConf();
uint32_t CallServiceEndLocalConf();
uint32_t CallBasicGetLocalConfInfo(call_s_confer_local_info* info);
uint32_t CallBasicMuteLocalConferee(uint32_t call_id);
uint32_t CallBasicUnMuteLocalConferee(uint32_t call_id);
uint32_t CallBasicMuteLocalSelf(uint32_t call_id);
uint32_t CallBasicUnMuteLocalSelf(uint32_t call_id);

// ---- For single calls

uint32_t CallBasicCallIsInLConf(uint32_t call_id);       // 1: a member
uint32_t CallBasicIsNeedToModifyCall(uint32_t call_id);  // 0: a member is held in the media engine alone
uint32_t CallBasicJoinLocalConf(uint32_t call_id);
uint32_t CallBasicDropLocalConfree(uint32_t call_id);
uint32_t CallBasicUnHoldLocalConfCall(CallIDList* held);
void CallBasicSetLocalConfState(uint32_t event, uint32_t call_id);
uint32_t CallBasicLocalConfPendingReplace(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallBasicLocalConfReplaceFinish(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallServiceSetConfreeState(uint32_t session, uint32_t talks);

}  // namespace zan
