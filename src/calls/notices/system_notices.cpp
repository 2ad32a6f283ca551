#include "calls/notices/system_notices.h"

#include "calls/call_record.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"
#include "zan_call/service_rights.h"

namespace zan {

namespace {

constexpr uint32_t refused_argument = 1;

}  // namespace

uint32_t CallBasicOnHeadImgUpdateNotify(uint32_t id, const char* text) { return CALL_NotifyHeadImgUpdate(id, text); }

uint32_t CallServiceOn183Busy(uint32_t call_id, uint32_t value) {
    return call_id == 0 ? 0 : CALL_Notify183Busy(call_id, value);
}

uint32_t CallServiceOnServerLinkOk(uint32_t value) {
    return CALL_NotifyServerLinkOk(static_cast<uint8_t>(value), CALL_E_EVT_SERVER_LINK_OK);
}

uint32_t CallServiceOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate) {
    return number ? CALL_NotifyTurnCall(account, number, indicate) : refused_argument;
}

uint32_t CallServiceOnACBCallRequest(uint32_t account, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    return CALL_NotifyACBCallInfo(account, CALL_E_EVT_CALL_ACBCALL_REQ, number);
}

uint32_t CallServiceOnACBCallTimeout(uint32_t account, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    call_s_ipt_data data{};
    copy_text(data.data.callback.number, number);
    return CALL_NotifySetServiceResult(account, CALL_E_EVT_CALL_ACBCALL_TIMEOUT, &data, 1);
}

uint32_t CallServiceOnCallParkSuccess(CALL_S_BASIC_CALL& call) {
    // Elsewhere the transfer to the parking place isn't its end.
    if (CallConfigGetNetworkEnvironment(call.account) != 1) return CALL_E_ERR_ERROR;
    return CALL_NotifyCallParkSuccess(call.ulCallID);
}

uint32_t CallServiceOnCallParkInvalid(uint32_t id) {
    return CALL_NotifyCallParkInvalid(id, CALL_E_EVT_CALL_CALLPARK_INVALID);
}

uint32_t CallServiceRecordInfoNotification(uint32_t account, uint32_t id, const PA_S_RECORD_INFO* record) {
    if (!record || account >= account_count) {
        LOG_ERROR("Invalid param, pstRecordInfo:%p, sipAccountID:%u", static_cast<const void*>(record), account);
        return CALL_E_ERR_ERROR;
    }
    call_s_service_info right{};
    if (CallConfigGetServiceRightInfo(account, CALL_E_SERVICE_RIGHT_TYPE_RECORDING, &right))
        return CALL_E_ERR_GET_SERVICE_RIGHT_FAILED;
    CALL_S_RECORD_INFO info{record->ulStatus, record->ulRight};
    if (CallConfigGetNetworkEnvironment(account) == 0 && right.right == 0) info.ulRecordRight = 0;
    return CALL_NotifyRecordInfo(id, 0, CALL_E_EVT_CALL_RECORDINFO_NOTIFY, &info);
}

}  // namespace zan
