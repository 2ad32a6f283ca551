// What is true while no desk phone can be paired: it carries no call and needs no report.

#include "absent/linkage.h"
#include "zan_call/errors.h"

namespace zan {

static constexpr uint32_t refused = CALL_E_ERR_OPERATION_ERROR;

uint32_t CallLinkageIsJointCall(uint32_t) { return 0; }
uint32_t CallLinkageOnIncomingCall(uint32_t, const PA_S_CONNECTION_INFO*, const CALL_S_CALL_INFO*) { return refused; }
uint32_t CallLinkageGetPendingLinkCall(uint32_t) { return 0; }
uint32_t CallBasicIsExistPCJointRingingCall(const PA_S_CONNECTION_INFO*) { return 0; }

void CallLinkageDestroyLinkCall(uint32_t) {}
uint32_t CallLinkageJointStateNotify(uint32_t, uint32_t, const char*, const void*) { return refused; }
uint32_t CallBasicJointStateNotify(uint32_t, uint32_t, const char*) { return refused; }
uint32_t CallLinkageReportLogon(uint32_t) { return 0; }

}  // namespace zan
