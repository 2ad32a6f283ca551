#include "calls/call_notices.h"

#include "calls/call_info.h"
#include "calls/changes/modify_call.h"
#include "calls/feature_codes/service_codes.h"
#include "calls/find_call.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t refused_argument = 1;

// A client's answer that never reached it is worth a line, no more.
uint32_t log_failure(uint32_t result, uint32_t event, uint32_t id) {
    if (result) LOG_ERROR("event %u of 0x%x can't be sent, error 0x%x", event, id, result);
    return result;
}

}  // namespace

// ---- Changes of a running call

uint32_t CallServiceModifyCall(CALL_S_BASIC_CALL& call) {
    if (const uint32_t result = for_call<CallBasicModifyCall>(call.ulCallID)) {
        LOG_ERROR("ModifyCall failed!! lRet = %d", result);
        CallBasicNotifyUIModifyCallType(call, 1);
    }
    return 0;
}

uint32_t CallServiceOnModifyCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    const uint32_t call_id = call.ulCallID;
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = result;
    uint32_t told = 0;
    constexpr uint32_t intercom = 1;
    if (info.enUriType == intercom) {
        const uint32_t event =
            result ? CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED : CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS;
        told = log_failure(CALL_NotifyCallStateChange(call_id, event, &info), event, call_id);
    }
    CallServiceDispatchCallEvt(result ? CALL_E_EVT_CALL_MODIFY_FAILED : CALL_E_EVT_CALL_MODIFY_SUCCESS, call_id);
    return told;
}

uint32_t CallServiceOnSessionModified(CALL_S_BASIC_CALL& call, uint32_t parameter) {
    CALL_S_CALL_INFO info = info_of(call);
    return CALL_NotifySessionModified(call.ulCallID, &info, parameter);
}

uint32_t CallServiceOnRTPChannalCreated(CALL_S_BASIC_CALL& call) {
    log_failure(CALL_NotifyRtpCreated(call.ulCallID, call.account), CALL_E_EVT_CALL_RTP_CREATED, call.ulCallID);
    return 0;
}

uint32_t CallServiceOnSRTPStatChanged(CALL_S_BASIC_CALL& call, uint32_t encrypted) {
    log_failure(CALL_NotifyCallSRTPStat(call.ulCallID, encrypted), CALL_E_EVT_CALL_SRTP_STATE, call.ulCallID);
    return 0;
}

// ---- Intercom

uint32_t CallServicePickupIntercomCall(CALL_S_BASIC_CALL& call) { return CallBasicModifyCall(call); }

uint32_t CallServiceOnIntercomBePickUp(CALL_S_BASIC_CALL& call) {
    CALL_S_CALL_INFO info = info_of(call);
    return CALL_NotifyCallStateChange(call.ulCallID, CALL_E_EVT_CALL_INTERCOM_BEPICKUP, &info);
}

// ---- Who is on the other side

uint32_t CallServiceOnUpdateRemoteInfo(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    CALL_S_CALL_INFO info = info_of(call);
    if (const uint32_t result = CALL_NotifyUpdateRemoteInfo(call_id, &info))
        return log_failure(result, CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    return 0;
}

uint32_t CallServiceOnPickUpRemoteInfo(CALL_S_BASIC_CALL& call, const char* number, const char* name) {
    if (CallConfigGetNetworkEnvironment(call.account) != 0) return 0;
    if (!number || !name) return refused_argument;
    if (call.enServiceCallType != ipt_group_pickup && call.enServiceCallType != ipt_directed_pickup) return 0;
    std::string_view shown = name;
    if (shown.size() >= 2 && shown.starts_with('"')) {
        shown.remove_prefix(1);
        if (shown.ends_with('"')) shown.remove_suffix(1);
    }
    CALL_S_REMOTE_PARTY party{};
    copy_text(party.acNumber, number);
    copy_text(party.acName, shown);
    return CALL_NotifyPickUpRemoteInfo(call.ulCallID, &party);
}

}  // namespace zan
