#include "calls/incoming/incoming_admission.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_info.h"
#include "calls/call_table.h"
#include "calls/far_end.h"
#include "calls/incoming/divert_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "platform/sip/sip_api.h"
#include "zan_call/calls.h"
#include "zan_call/errors.h"
#include "zan_call/service_rights.h"

namespace zan {

bool came_straight(const PA_S_CONNECTION_INFO& info) {
    if (info.enProtocol == protocol_h323) return !info.bThroughServer;
    SIP_S_HOST_PORT host;
    SIP_ParseHostPort(info.acDomain, &host);
    return host.enHostType == 1 || host.enHostType == 2;
}

void callbasicNotifyInCallRejected(const PA_S_CONNECTION_INFO& info, uint32_t cause) {
    CALL_S_CALL_INFO refused = info_of(info);
    refused.stCallStateInfo.ulCause = cause;
    tell(events::local_end_call_result, refused);
}

uint32_t CallBaiscIncommingCallCommonOperation(const PA_S_CONNECTION_INFO* info, CALL_S_BASIC_CALL& call) {
    if (!info) return 1;
    // Announcements, intercom and replacing calls ring whatever else goes on.
    if (info->enUriType != 0 || info->bIsReplace) return 0;
    if (CallConfigIsPCJointAndSwtichLocal() && info->bAutoAnswer) return 0;

    const uint32_t account = call.account;
    const bool call_waiting = CallConfigIsCallWaitOn(account);
    if (forward_locally(call, LocalForward::always)) return 1;
    if (call_waiting && forward_locally(call, LocalForward::busy)) return 1;

    // Strangers ring one after the other, or they could take every place and port that there is.
    if (call.from_stranger && another_stranger_rings(call.ulCallID)) return 1;

    const bool remote_control = CallBaiscHaveRmtCtrlCall();
    const bool busy = callbasicIsASpecialCallExclude(call.ulCallID);
    if (remote_control || (busy && !call_waiting)) {
        LOG_INFO("bBusy:[%u], bHaveCallWait:[%u], bHaveRmtCtrlCall:[%u], uritype:[%u]", busy, call_waiting,
                 remote_control, info->enUriType);
        return 1;
    }
    return 0;
}

uint32_t callbasicSetIncomeCallSCA4OVEX1(uint32_t account, CALL_S_BASIC_CALL& call) {
    if (!CallConfigGetSipAccount(account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    if (CallConfigGetNetworkEnvironment(account) != 0) return 0;
    for (const uint32_t right :
         {CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSERVICE, CALL_E_SERVICE_RIGHT_TYPE_SECRETARYSTATIONSERVICE}) {
        call_s_service_info service{};
        if (CallConfigGetServiceRightInfo(account, right, &service) || !service.right || !service.registered) continue;
        call.line.bIsShareLine = true;
        call.line.ulSCALineID = call.line.ulBossLineID = 1;
        break;
    }
    return 0;
}

}  // namespace zan
