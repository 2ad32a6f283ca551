// What is true while no conference server is spoken to: there is no conference, and no call belongs to one.

#include "absent/conference.h"

#include "zan_call/errors.h"

namespace zan {

uint32_t CallConfInitServerConf() { return 0; }
void CallConfUnInitServerConf() {}

uint32_t CallConfIsIncomingConf(uint32_t, const PA_S_CONNECTION_INFO*) { return 0; }
uint32_t CallConfOnEndConfCall(uint32_t, const PA_S_CALL_END_INFO*) { return 0; }
uint32_t CallConfGetIncommingConfCallType(const PA_S_CONNECTION_INFO*, uint32_t*) { return CALL_E_ERR_CONFID_NOEXIST; }

uint32_t CallConfGetCallID(uint32_t) { return 0xFFFFFFFF; }
const char* CallConfGetChairmanNumber(uint32_t) { return ""; }
uint32_t CallConfOfP2PCall(uint32_t) { return 0; }
uint32_t CallConfP2PConnected(uint32_t) { return CALL_E_ERR_CONFID_NOEXIST; }
uint32_t CallConfP2PHangup(uint32_t) { return CALL_E_ERR_CONFID_NOEXIST; }
uint32_t CallConfEndAllServerConf(uint32_t) { return 0; }

}  // namespace zan
