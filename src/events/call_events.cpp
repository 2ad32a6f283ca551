// The life of a call, as the client follows it.

#include <algorithm>
#include <iterator>

#include "common/log.h"
#include "common/text.h"
#include "events/call_facts.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

static CALL_S_ACCOUNT_CALL with_account(uint32_t call_id) { return {account_of(call_id), call_id}; }

uint32_t CALL_NotifyStarCallResult(uint32_t call_id, uint32_t result) {
    return post_event(CALL_E_EVT_CALL_STARTCALL_RESULT, {call_id, result}, with_account(call_id));
}

uint32_t CALL_NotifyIncommingCall(uint32_t call_id, const CALL_S_CALL_INFO* info) {
    return post_event(CALL_E_EVT_CALL_INCOMING, {call_id}, info);
}

uint32_t CALL_NotifyOutgoingCall(uint32_t call_id, const CALL_S_CALL_INFO* info) {
    return post_event(CALL_E_EVT_CALL_OUTGOING, {call_id}, info);
}

uint32_t Call_NotifyRingbackState(uint32_t call_id, const CALL_S_CALL_INFO* info, uint32_t ringback) {
    return post_event(CALL_E_EVT_CALL_RINGBACK, {call_id, 1, ringback}, info);
}

uint32_t CALL_NotifyCallStateChange(uint32_t call_id, uint32_t event, const CALL_S_CALL_INFO* info) {
    return post_event(event, {call_id, 1}, info);
}

uint32_t CALL_NotifyLocalEndCallResult(const CALL_S_CALL_INFO* info) {
    return post_event(CALL_E_EVT_LOCAL_END_CALL_RESULT, {}, info);
}

uint32_t CALL_NotifyCallReinvited(uint32_t call_id, uint32_t hold_type, const CALL_S_CALL_INFO* info) {
    return post_event(CALL_E_EVT_CALL_CALL_REINVITED, {call_id, hold_type}, info);
}

uint32_t CALL_NotifyUpdateRemoteInfo(uint32_t call_id, const CALL_S_CALL_INFO* info) {
    return post_event(CALL_E_EVT_CALL_UPATE_REMOTEINFO, {call_id}, info);
}

uint32_t CALL_NotifySessionModified(uint32_t call_id, const CALL_S_CALL_INFO* info, uint32_t hold_type) {
    if (!info) return post_event(CALL_E_EVT_SESSION_MODIFIED, {call_id}, info);
    CALL_S_SESSION_MODIFIED session{};
    session.ulCallID = call_id;
    session.bIsFocus = info->bIsFocus;
    if (info->bIsFocus == 1) {
        copy_text(session.acServerConfType, text_of(info->acServerConfType));
        copy_text(session.acServerConfID, text_of(info->acServerConfID));
    }
    session.ulOrientType = info->ulOrientType;
    copy_text(session.acLocalAddr, text_of(info->acLocalAddr));
    copy_text(session.acRemoteAddr, text_of(info->acRemoteAddr));
    session.enHoldType = hold_type;
    session.enAudioSendMode = info->enAudioSendMode;
    session.enVideoSendMode = info->enVideoSendMode;
    session.enDataSendMode = info->enDataSendMode;
    session.bIsLowBWSwitchToAudio = info->bIsLowBWSwitchToAudio;
    session.ulConfMediaType = info->ulConfMediaType;
    session.enConfTopology = info->enConfTopology;
    session.bIsSvcCall = info->bIsSvcCall;
    session.ucSvcLableCount = info->ucSvcLableCount;
    if (info->bIsSvcCall) std::ranges::copy(info->aulSvcLable, session.aulSvcLable);
    return post_event(CALL_E_EVT_SESSION_MODIFIED, {call_id, info->stCallStateInfo.ulSipAccountID}, session);
}

uint32_t CALL_NotifyEndCallFailed(uint32_t call_id, uint32_t error) {
    return post_event(CALL_E_EVT_CALL_ENDCALL_FAILED, {call_id, error});
}

uint32_t CALL_NotifyDivertFailed(uint32_t call_id, uint32_t error) {
    return post_event(CALL_E_EVT_CALL_DIVERT_FAILED, {call_id, error});
}

uint32_t CALL_NotifyOneKeyToWMFailed(uint32_t call_id, uint32_t error) {
    return post_event(CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL, {call_id, error});
}

uint32_t CALL_NotifyReferNotify(uint32_t call_id) {
    return post_event(CALL_E_EVT_REFER_NOTIFY, {call_id, account_of(call_id)});
}

uint32_t CALL_NotifyDialoginfo(uint32_t call_id, const CALL_S_DIALOG_INFO* info) {
    return post_event(CALL_E_EVT_DIALOG_INFO, {call_id, account_of(call_id)}, info);
}

uint32_t CALL_NotifyTeminalCallState(uint32_t before, uint32_t after) {
    return post_event(CALL_E_EVT_TEMINAL_CALL_STATE, {before, after});
}

uint32_t CALL_Notify183Busy(uint32_t call_id, uint32_t value) {
    return post_event(CALL_E_EVT_CALL_183_BUSY, {call_id, value});
}

uint32_t CALL_NotifyCallSRTPStat(uint32_t call_id, uint32_t is_srtp) {
    return post_event(CALL_E_EVT_CALL_SRTP_STATE, {call_id, is_srtp}, with_account(call_id));
}

uint32_t CALL_NotifyPinCodeConnection(uint32_t call_id, uint32_t valid) {
    return post_event(CALL_E_EVT_CALL_PINCODE_VALID, {call_id, valid});
}

uint32_t CALL_NotifyPinCodeResult(uint32_t call_id, uint32_t event) { return post_event(event, {call_id}); }

uint32_t CALL_NotifyCallAcceptRmtCtrl(uint32_t call_id, uint32_t is_remote_control) {
    return post_event(CALL_E_EVT_CALL_CALLACCEPTED_RMTCTRL, {call_id, is_remote_control});
}

uint32_t CALL_NotifyImsFoward(uint32_t account, uint32_t call_id, const CALL_S_HISTORY_INFO* history) {
    return post_event(CALL_E_EVT_IMS_FORWARD_RESULT, {account, call_id}, history);
}

uint32_t CALL_NotifyImsConfJoinInd(uint32_t call_id) { return post_event(CALL_E_EVT_IMS_CONF_JOIN_IND, {call_id}); }

uint32_t CALL_NotifyRecvNullTcs(uint32_t call_id) { return post_event(CALL_E_EVT_RECV_NULL_TCS, {call_id}); }

uint32_t CALL_NotifyPayingSiteInd(uint32_t call_id) { return post_event(CALL_E_EVT_PAYING_SITE_IND, {call_id}); }

}  // namespace zan
