// The smaller things that the far end, or a server, says about a call.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/notices/system_notices.h"
#include "calls/request_results.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s Error=0x%x", what, result);
    return result;
}

}  // namespace

uint32_t CallBasicOnPinCodeCall(uint32_t call_id, uint32_t valid) {
    return logged("CALL_NotifyPinCodeConnection", tell(events::pin_code_valid, call_id, valid));
}

uint32_t CallBasicOnPinCodeResult(uint32_t call_id, uint32_t result) {
    if (result > 1) {
        LOG_ERROR("CallBasicOnPinCodeResult Error, callID:0x%x, pinCodeRet:%u", call_id, result);
        return 1;
    }
    return tell(result ? events::pin_code_error : events::pin_code_ok, call_id);
}

uint32_t CallBasicSetCancelNoLog(CALL_S_BASIC_CALL& call) {
    call.end.completed_elsewhere = true;
    return 0;
}

uint32_t CallBasicOnConnectedRmtCtrl(CALL_S_BASIC_CALL& call, uint32_t remote_control) {
    call.remote_control = remote_control;
    return remote_control ? tell(events::remote_control_accepted, call.ulCallID, remote_control) : 0;
}

uint32_t CallBasicOnRecordResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return refuse_in_state(call);
    const PendingRequest request = call.enPendingReqType;
    if (request != pending_record_on && request != pending_record_off) return 1;
    call.enPendingReqType = pending_none;
    return request == pending_record_on ? CallServiceOnRecordResult(call, result)
                                        : CallServiceOnUnrecordResult(call, result);
}

uint32_t CallBasicOnACBCallRequest(uint32_t account, const char* number) {
    return logged("Notify ACB Call", CallServiceOnACBCallRequest(account, number));
}

uint32_t CallBasicOnACBCallTimeout(uint32_t account, const char* number) {
    return logged("Notify ACBCall Timeout", CallServiceOnACBCallTimeout(account, number));
}

uint32_t CallBasicOnCallParkInvalid(uint32_t call_id) {
    return logged("Notify CallPark Invalid", CallServiceOnCallParkInvalid(call_id));
}

uint32_t CallBasicOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate) {
    return logged("CallServiceOnTurnCallNotify", CallServiceOnTurnCallNotify(account, number, indicate)) ? 1 : 0;
}

uint32_t CallBasicOnSaveImsResult(CALL_S_BASIC_CALL& call, uint32_t result, uint32_t cause) {
    // For call barring the server's cause says more than its result.
    constexpr uint32_t barring_on = 45, barring_off = 46;
    if (call.enServiceCallType == barring_on || call.enServiceCallType == barring_off) {
        if (cause == 0) result = 0;
        if (cause == 2 || cause == 3) result = 1;
    }
    call.ims_result = result;
    call.ims_cause = cause;
    return 0;
}

uint32_t CallBasicOnDialogInfo(CALL_S_BASIC_CALL& call, const PA_S_CONTENT_TYPE* type, const char* body) {
    if (!type) {
        LOG_ERROR("param is null");
        return CALL_E_ERR_PARAM_ERROR;
    }
    CALL_S_DIALOG_INFO info{};
    copy_text(info.media_type, text_of(type->acType));
    copy_text(info.sub_media_type, text_of(type->acSubtype));
    copy_text(info.body, text_or_empty(body));
    if (!CallConfigContentTypeIsRegistered(call.account, info.media_type, info.sub_media_type)) {
        LOG_ERROR("not find same content type in config");
        return 1;
    }
    return tell(events::dialog_info, call.ulCallID, info);
}

uint32_t CallBasicNotifyCheckSync(uint32_t account, uint32_t need_reboot) {
    LOG_INFO("CALL_NotifyCheckSync accountid[%u], bNeedReboot[%u]", account, need_reboot);
    return 0;
}

uint32_t CallBasicOnLocMTNotify(CALL_S_BASIC_CALL& call, uint8_t m, uint8_t t) {
    call.media.token_m = m;
    call.media.token_t = t;
    call.service.focus = true;
    return CallServiceOnReportMultiPoint(call);
}

uint32_t CallBasicOnSiteCallInd(uint32_t call_id) { return tell(events::paying_site_indicated, call_id); }
uint32_t CallBasicOnNullTcsNotify(uint32_t call_id) { return tell(events::null_capabilities_received, call_id); }

uint32_t CallBasicOnDtmfNotify(uint32_t call_id, uint8_t) {
    LOG_DEBUG("callid: %#x", call_id);
    return 0;
}

uint32_t CallBasicOnH263MultiPicNotify(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures) {
    LOG_DEBUG("callid: %#x, EnMode: %u, PicMode: %u, PicNum: %u", call_id, mode, picture_mode, pictures);
    return 0;
}

uint32_t CallBasicOnConfctrlPwdNodity(uint32_t call_id) {
    LOG_DEBUG("callid: %#x", call_id);
    return 0;
}

uint32_t CallBasicOnRemIpNotify(uint32_t call_id, const void*, uint32_t port, uint32_t bandwidth) {
    LOG_DEBUG("callid: %#x, ulRemPort=%u, ulBandWidth=%u", call_id, port, bandwidth);
    return 0;
}

uint32_t CallBasicOnAccountInfo(uint32_t call_id, uint16_t time_left, uint16_t money_left) {
    LOG_DEBUG("callid: %#x, usLeaveTime=%u, usLeaveMoney=%u", call_id, time_left, money_left);
    return 0;
}

uint32_t CallBasicOnFollowRefreshInd(uint32_t call_id, uint32_t on) {
    LOG_DEBUG("callid: %#x, bEnFollowRefresh=%u", call_id, on);
    return 0;
}

uint32_t CallBasicOnFollowRefreshReq(uint32_t call_id, uint32_t channel) {
    LOG_DEBUG("callid: %#x, eChanType=%u", call_id, channel);
    return 0;
}

uint32_t CallBasicOnBackupInd(uint32_t call_id, uint16_t backup_time) {
    LOG_DEBUG("callid: %#x, uwBackupTime=%u", call_id, backup_time);
    return 0;
}

uint32_t CallBasicOnRemMSDStatusValue(uint32_t call_id, uint32_t value) {
    LOG_DEBUG("callid: %#x, ulRemMSDEStatusValue=%u", call_id, value);
    return 0;
}

}  // namespace zan
