// What is true while no desk phone can be paired: it carries no call and needs no report.

#include "linkage/linkage.h"
#include "zan_call/errors.h"

namespace zan {

// The answer to whatever would need a phone to act, so that no caller takes it for done.
static constexpr uint32_t refused = CALL_E_ERR_OPERATION_ERROR;

// A question and not a command: 0 says no, and the call is treated as one of this client alone.
uint32_t CallLinkageIsJointCall(uint32_t) { return 0; }

uint32_t CallLinkageJointStartCall(uint32_t) { return refused; }
uint32_t CallLinkageEndJointCall(uint32_t) { return refused; }
// Stands among the commands but is a question as well. With an error here, a nonzero answer would
// read as a yes.
uint32_t CallLinkageNeedAcceptOnPhone(uint32_t) { return 0; }
uint32_t CallLinkageAcceptJointCall(uint32_t) { return refused; }
uint32_t CallLinkageHoldJointCall(uint32_t, uint32_t) { return refused; }
uint32_t CallLinkageUnHoldJointCall(uint32_t, uint32_t) { return refused; }
// The number, like the parameter records of the functions below, is never read, so a null pointer
// does no harm here.
uint32_t CallLinkageBldTransferJointCall(uint32_t, const char*) { return refused; }
uint32_t CallLinkageDivertJointCall(uint32_t, const DivertParameters*) { return refused; }
uint32_t CallLinkageSendDtmf(uint32_t, const DtmfParameters*) { return refused; }
uint32_t CallLinkageCtdCall(uint32_t) { return refused; }
uint32_t CallLinkageEndCtdCall(uint32_t) { return refused; }

// Reports succeed without doing anything. An error would look like a failure of a call that has
// nothing to do with a phone.
uint32_t CallLinkageReportOutgoingCall(uint32_t) { return 0; }
uint32_t CallLinkageReportReplaceCallOut(uint32_t) { return 0; }
uint32_t CallLinkageReportRinging(uint32_t, const PA_S_CONNECTION_INFO*) { return 0; }
uint32_t CallLinkageReportReplaceCallIn(uint32_t, const PA_S_CONNECTION_INFO*) { return 0; }
uint32_t CallLinkageReportEstablishCall(uint32_t) { return 0; }
uint32_t CallLinkageReportHoldCall(uint32_t, uint32_t) { return 0; }
uint32_t CallLinkageReportUnHoldCall(uint32_t, uint32_t) { return 0; }
uint32_t CallLinkageReportBeHold(uint32_t) { return 0; }
uint32_t CallLinkageReportCancelBeHold(uint32_t) { return 0; }
uint32_t CallLinkageReportTransfer(uint32_t, const CALL_S_BASIC_CALL*) { return 0; }
uint32_t CallLinkageReportRmtNum(uint32_t, const PA_S_REMOTE_INFO*) { return 0; }
uint32_t CallLinkageReportEndCall(uint32_t) { return 0; }

uint32_t CallLinkageOnLocalCallEnded(uint32_t, const PA_S_CALL_END_INFO*) { return 0; }
// Unlike the reports above, this one returns the error, so its result can't be taken for a mere
// acknowledgement.
uint32_t CallLinkageOnIncomingCall(uint32_t, const PA_S_CONNECTION_INFO*, const CALL_S_CALL_INFO*) { return refused; }
uint32_t CallLinkageGetPendingLinkCall(uint32_t) { return 0; }
uint32_t CallBasicIsExistPCJointRingingCall(const PA_S_CONNECTION_INFO*) { return 0; }

// Nothing in these functions creates a link call, so there is nothing to release.
void CallLinkageDestroyLinkCall(uint32_t) {}
uint32_t CallLinkageJointStateNotify(uint32_t, uint32_t, const char*, const void*) { return refused; }
uint32_t CallBasicJointStateNotify(uint32_t, uint32_t, const char*) { return refused; }
uint32_t CallLinkageReportLogon(uint32_t) { return 0; }

}  // namespace zan
