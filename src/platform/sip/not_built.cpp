// Presentations, server conferences and paired devices: asked for, they are refused until they exist.

#include "platform/sip/sip_api.h"

namespace zan {

using sip::not_built;

uint32_t SIP_CloseAuxChan(uint32_t) { return not_built; }
uint32_t SIP_RequsetAuxToken(uint32_t) { return not_built; }
uint32_t SIP_ReleaseAuxToken(uint32_t) { return not_built; }
uint32_t SIP_SendBfcpConfCtrlMsg(uint32_t, const void*, uint32_t) { return not_built; }

uint32_t SIP_VrelConfReq(const PA_S_VREL_CONF_REQ*) { return not_built; }
uint32_t SIP_ReqServerConfRandomNumber(uint32_t, uint32_t) { return not_built; }
uint32_t SIP_ServerConfSendJoinInfo(uint32_t, const char*, const char*) { return not_built; }
uint32_t SIP_StartDataConf(uint32_t) { return not_built; }
uint32_t SIP_CreateServerConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_AddServerConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_DropServerConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_ModifyServerConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_EndServerConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_ReqServerConfMergerConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_ReqServerConfSplitConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_CreateLinkAgeConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_BeTranferToLinkageConf(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_SendLinkageReferResult(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_AddLinkAgeConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_DropLinkAgeConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_ModifyLinkAgeConfAttendee(const CALL_S_SERVERCONF_REQ*) { return not_built; }
uint32_t SIP_JointStateNotify(uint32_t, const PA_S_JOINT_STATE_INFO*, uint32_t*) { return not_built; }
uint32_t SIP_JointCmdInfoResponse(uint32_t, uint32_t) { return not_built; }
uint32_t SIP_StopPagingGroup(uint32_t, uint32_t, const char*, const char*) { return not_built; }

uint32_t SIP_SendMicMuteState(uint32_t, uint32_t) { return not_built; }
uint32_t SIP_SendUeCtrlReq(uint32_t) { return not_built; }
uint32_t SIP_ReportTermConfCap(uint32_t, uint32_t) { return not_built; }
uint32_t SIP_PublishStatus(uint32_t, uint32_t, const void*) { return not_built; }

}  // namespace zan
