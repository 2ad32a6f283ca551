// Small things that happen to a call, handed on to the client.

#include "accounts/accounts.h"
#include "calls/basic/call_info.h"
#include "calls/basic/modify_call.h"
#include "calls/call_services.h"
#include "calls/engine/refusals.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "linkage/linkage.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// Answers null text, and an account of no_id, in the functions for pickups, turned calls and group
// rings; the two ACB functions answer null text with CALL_E_ERR_PARAM_ERROR instead.
constexpr uint32_t refused_argument = 1;

// A client's answer that never reached it is worth a line, no more.
uint32_t log_failure(uint32_t result, uint32_t event, uint32_t id) {
    // Zero is success and stays silent. The result is passed through unchanged, so a caller can
    // log and return it in one expression, or drop it where a lost notice must not decide the
    // outcome.
    if (result) LOG_ERROR("event %u of 0x%x can't be sent, error 0x%x", event, id, result);
    return result;
}

}  // namespace

// ---- Changes of a running call

uint32_t CallServiceModifyCall(uint32_t call_id) {
    // The caller gets 0 either way and can't learn of a failure from here; it is passed on through
    // CallBasicNotifyUIModifyCallType instead.
    if (const uint32_t result = CallBasicModifyCall(call_id)) {
        LOG_ERROR("ModifyCall failed!! lRet = %d", result);
        CallBasicNotifyUIModifyCallType(call_id, 1);
    }
    return 0;
}

// The return value says whether the intercom notice went out, not whether the change succeeded:
// for a call that is no intercom call it is 0 even when result is an error.
uint32_t CallServiceOnModifyCallResult(uint32_t call_id, uint32_t result) {
    CALL_S_CALL_INFO info{};
    if (CallBasicGetCallInfo(call_id, &info)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // Has to be set before the notice below, which carries this copy of the call's info as its
    // data.
    info.stCallStateInfo.ulReasonCode = result;
    uint32_t told = 0;
    constexpr uint32_t intercom = 1;
    if (info.enUriType == intercom) {
        const uint32_t event =
            result ? CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED : CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS;
        told = log_failure(CALL_NotifyCallStateChange(call_id, event, &info), event, call_id);
    }
    // Dispatched for intercom and other calls alike, and also when the notice above couldn't be
    // sent.
    CallServiceDispatchCallEvt(result ? CALL_E_EVT_CALL_MODIFY_FAILED : CALL_E_EVT_CALL_MODIFY_SUCCESS, call_id);
    return told;
}

uint32_t CallServiceOnSessionModified(uint32_t call_id, uint32_t parameter) {
    CALL_S_CALL_INFO info{};
    // The lookup's own error goes back here, whereas CallServiceOnModifyCallResult turns any
    // lookup error into CALL_E_ERR_CALLID_NOEXIT_ERROR.
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    return CALL_NotifySessionModified(call_id, &info, parameter);
}

uint32_t CallServiceOnRTPChannalCreated(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // The result is dropped on purpose: once the call is found this function returns 0, and a
    // notice that fails leaves only a log line.
    log_failure(CALL_NotifyRtpCreated(call_id, call->account), CALL_E_EVT_CALL_RTP_CREATED, call_id);
    return 0;
}

uint32_t CallServiceOnSRTPStatChanged(uint32_t call_id, uint32_t encrypted) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    log_failure(CALL_NotifyCallSRTPStat(call_id, encrypted), CALL_E_EVT_CALL_SRTP_STATE, call_id);
    return 0;
}

// ---- Intercom

uint32_t CallServicePickupIntercomCall(uint32_t call_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    // Picking up is a change of the existing call. Unlike CallServiceModifyCall, an error goes
    // straight to the caller; the later result of an intercom call becomes a pickup event in
    // CallServiceOnModifyCallResult.
    return CallBasicModifyCall(call_id);
}

uint32_t CallServiceOnIntercomBePickUp(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    return CALL_NotifyCallStateChange(call_id, CALL_E_EVT_CALL_INTERCOM_BEPICKUP, &info);
}

// ---- Who is on the other side

uint32_t CallServiceOnUpdateRemoteInfo(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    if (const uint32_t result = CALL_NotifyUpdateRemoteInfo(call_id, &info))
        return log_failure(result, CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    // Reached only after the client has been told; if that notice fails, its logged error is
    // returned and nothing is dispatched.
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    return 0;
}

uint32_t CallServiceOnPickUpRemoteInfo(uint32_t call_id, const char* number, const char* name) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // Comes before the check of the texts, so with any other environment than 0 even null texts
    // give 0 and not a refusal.
    if (CallConfigGetNetworkEnvironment(call->account) != 0) return 0;
    if (!number || !name) return refused_argument;
    if (call->enServiceCallType != ipt_group_pickup && call->enServiceCallType != ipt_directed_pickup) return 0;
    std::string_view shown = name;
    // Takes one pair of quotes off: "Ann" in quotes becomes Ann, and so does a name with only the
    // opening quote. A name that is a single quote is too short and stays, as does one with only a
    // closing quote.
    if (shown.size() >= 2 && shown.starts_with('"')) {
        shown.remove_prefix(1);
        if (shown.ends_with('"')) shown.remove_suffix(1);
    }
    CALL_S_REMOTE_PARTY party{};
    copy_text(party.acNumber, number);
    copy_text(party.acName, shown);
    return CALL_NotifyPickUpRemoteInfo(call_id, &party);
}

uint32_t CallBasicOnHeadImgUpdateNotify(uint32_t id, const char* text) { return CALL_NotifyHeadImgUpdate(id, text); }

// ---- From the telephone system

uint32_t CallServiceOn183Busy(uint32_t call_id, uint32_t value) {
    // An id of 0 means there is no call to tell about and counts as success; other ids are passed
    // on without a lookup.
    return call_id == 0 ? 0 : CALL_Notify183Busy(call_id, value);
}

uint32_t CallServiceOnServerLinkOk(uint32_t value) {
    return CALL_NotifyServerLinkOk(static_cast<uint8_t>(value), CALL_E_EVT_SERVER_LINK_OK);
}

uint32_t CallServiceOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate) {
    return number ? CALL_NotifyTurnCall(account, number, indicate) : refused_argument;
}

uint32_t CallServiceOnGroupRing(uint32_t account, const char* caller, const char* ringing, uint32_t pickup_type,
                                uint32_t parameter) {
    // Only no_id is refused as an account; other numbers aren't compared with the configured
    // accounts here.
    if (!caller || !ringing || account == no_id) return refused_argument;
    return CALL_NotifyGroupRing(account, caller, ringing, pickup_type, parameter);
}

uint32_t CallServiceOnACBCallRequest(uint32_t account, const char* number) {
    // The number is checked first, so a null number with an unknown account gives the parameter
    // error.
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    return CALL_NotifyACBCallInfo(account, CALL_E_EVT_CALL_ACBCALL_REQ, number);
}

uint32_t CallServiceOnACBCallTimeout(uint32_t account, const char* number) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (!CallConfigGetSipAccount(account)) return CALL_E_ERR_SIPID_NOEXIST;
    // The braces zero the whole record, so that only the callback number carries anything when it
    // goes out as a service result.
    call_s_ipt_data data{};
    copy_text(data.data.callback.number, number);
    return CALL_NotifySetServiceResult(account, CALL_E_EVT_CALL_ACBCALL_TIMEOUT, &data, 1);
}

uint32_t CallServiceOnCallParkSuccess(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return refuse_missing_call(call_id);
    // Elsewhere the transfer to the parking place isn't its end.
    if (CallConfigGetNetworkEnvironment(call->account) != 1) return CALL_E_ERR_ERROR;
    return CALL_NotifyCallParkSuccess(call_id);
}

uint32_t CallServiceOnCallParkInvalid(uint32_t id) {
    return CALL_NotifyCallParkInvalid(id, CALL_E_EVT_CALL_CALLPARK_INVALID);
}

// ---- The paired phone is let go before a logout

uint32_t CallServiceJointCmdReq(uint32_t account, uint32_t notice) {
    constexpr uint32_t last_notice = 61;
    // Notices 1 to 61 pass, while 0 and 62 are refused. The account has to be in range before it
    // is used for the configuration lookups below.
    if (account >= account_count || notice == 0 || notice > last_notice) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t environment = CallConfigGetNetworkEnvironment(account);
    // Nothing to let go counts as success: another environment than 0, 1 or 6, or an account whose
    // joint setting is off, returns 0 without any notice.
    if ((environment != 0 && environment != 1 && environment != 6) || !CallConfigCheckIfJointOn(account)) return 0;
    // An error here ends the work before the setting is switched off and before the client hears
    // of a close.
    if (const uint32_t result = CallBasicJointStateNotify(notice, account, nullptr)) return result;
    CallConfigJointSetting(account, 0, nullptr);
    CALL_S_JOINT_CMD_INFO command{};
    command.ulSipAccountID = account;
    // The line id is 0 from the braces until this fills it in; the result of the lookup isn't
    // looked at.
    CallConfigGetJointLineID(account, &command.ulLineID);
    // The setting is already off by now, so a notice that can't be sent is logged and the function
    // still returns 0.
    log_failure(CALL_NotifyJointCmdEx(account, CALL_E_EVT_TO_UI_JOINT_CLOSE, 0, &command), CALL_E_EVT_TO_UI_JOINT_CLOSE,
                account);
    return 0;
}

}  // namespace zan
