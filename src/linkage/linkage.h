// A desk phone paired with this client: calls can be carried by either of the two.
#pragma once

#include <cstdint>

#include "calls/stage_arguments.h"

struct CALL_S_CALL_INFO;

namespace zan {

// Whether the desk phone carries this call.
uint32_t CallLinkageIsJointCall(uint32_t call_id);

// What the desk phone does for a call that it carries.
uint32_t CallLinkageJointStartCall(uint32_t call_id);
uint32_t CallLinkageEndJointCall(uint32_t call_id);
uint32_t CallLinkageNeedAcceptOnPhone(uint32_t call_id);
uint32_t CallLinkageAcceptJointCall(uint32_t call_id);
uint32_t CallLinkageHoldJointCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallLinkageUnHoldJointCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallLinkageBldTransferJointCall(uint32_t call_id, const char* number);
uint32_t CallLinkageDivertJointCall(uint32_t call_id, const DivertParameters* divert);
uint32_t CallLinkageSendDtmf(uint32_t call_id, const DtmfParameters* dtmf);
uint32_t CallLinkageCtdCall(uint32_t call_id);
uint32_t CallLinkageEndCtdCall(uint32_t call_id);

// What the desk phone is told of this client's calls.
uint32_t CallLinkageReportOutgoingCall(uint32_t call_id);
uint32_t CallLinkageReportReplaceCallOut(uint32_t call_id);
uint32_t CallLinkageReportRinging(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);
uint32_t CallLinkageReportReplaceCallIn(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);
uint32_t CallLinkageReportEstablishCall(uint32_t call_id);
uint32_t CallLinkageReportHoldCall(uint32_t call_id, uint32_t result);
uint32_t CallLinkageReportUnHoldCall(uint32_t call_id, uint32_t result);
uint32_t CallLinkageReportBeHold(uint32_t call_id);
uint32_t CallLinkageReportCancelBeHold(uint32_t call_id);
uint32_t CallLinkageReportTransfer(uint32_t call_id, const CALL_S_BASIC_CALL* target);
uint32_t CallLinkageReportRmtNum(uint32_t call_id, const PA_S_REMOTE_INFO* remote);
uint32_t CallLinkageReportEndCall(uint32_t call_id);

// Non-zero: the phone still needs this call.
uint32_t CallLinkageOnLocalCallEnded(uint32_t call_id, const PA_S_CALL_END_INFO* end);

// 0: the pairing has dealt with the call, the client hears of it from there.
uint32_t CallLinkageOnIncomingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller, const CALL_S_CALL_INFO* info);
uint32_t CallLinkageGetPendingLinkCall(uint32_t account);  // 1: the phone is placing a call
uint32_t CallBasicIsExistPCJointRingingCall(const PA_S_CONNECTION_INFO* caller);

void CallLinkageDestroyLinkCall(uint32_t call_id);
uint32_t CallLinkageJointStateNotify(uint32_t call_id, uint32_t notice, const char* text, const void* extra);
uint32_t CallBasicJointStateNotify(uint32_t notice, uint32_t account, const char* text);  // about no call
uint32_t CallLinkageReportLogon(uint32_t account);

}  // namespace zan
