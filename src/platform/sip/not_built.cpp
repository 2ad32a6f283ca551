// Presentations and conferences: asked for, they are refused until they exist.

#include "platform/sip/sip_api.h"

namespace zan {

using sip::not_built;

uint32_t SIP_CloseAuxChan(uint32_t) { return not_built; }
uint32_t SIP_RequsetAuxToken(uint32_t) { return not_built; }
uint32_t SIP_ReleaseAuxToken(uint32_t) { return not_built; }
uint32_t SIP_SendMicMuteState(uint32_t, uint32_t) { return not_built; }
uint32_t SIP_ReportTermConfCap(uint32_t, uint32_t) { return not_built; }

}  // namespace zan
