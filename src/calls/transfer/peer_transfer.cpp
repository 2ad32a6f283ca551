// The far end hands this side to somebody else, and tells how this side's own transfers went.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/ending/hang_up.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/notices/system_notices.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/start_call.h"
#include "calls/request_results.h"
#include "calls/steps/service_blocks.h"
#include "calls/transfer/replace.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "events/conference_control.h"

namespace zan {

namespace {

uint32_t refuse(uint32_t connection, uint32_t protocol, uint32_t error) {
    PA_CallTransferReject(connection, protocol);
    return error;
}

uint32_t aim_of(uint32_t transfer_type) {
    switch (transfer_type) {
        case transfer_blind:
            return aim_blind_transfer;
        case transfer_attended:
            return aim_attended_transfer;
        default:
            return aim_normal;
    }
}

// The call that the far end asks for, ready to be placed.
FoundCall prepare_call(const CALL_S_BASIC_CALL& call, const PA_S_TRANSFER_INFO& request) {
    const FoundCall next = CallServiceCreateCallID(call.account, 0, call.line.ulSCALineID, nullptr);
    if (!next) {
        LOG_ERROR("CallServiceCreateCallID Error=0x%x", next.error);
        return next;
    }
    next->client_is_unaware = true;
    if (request.enTrsfType == transfer_blind || request.enTrsfType == transfer_attended) {
        next->bIsReplace = true;
        next->replaced_call = call.ulCallID;
    }
    const std::string number(text_of(request.stDstInfo.aszDstNum));
    const uint32_t result =
        CallBasicSaveCallOutInfo(*next, call.enCallType, aim_of(request.enTrsfType), number.c_str());
    next->media.capabilities = call.media.capabilities;
    if (result == 0) return next;
    CallBasicDestroyCall(*next);
    return {nullptr, result};
}

struct TransferAnswer {
    PendingRequest request;
    uint32_t (*take)(CALL_S_BASIC_CALL& call, uint32_t result);
};
constexpr TransferAnswer answers[] = {
    {pending_blind_transfer, CallServiceOnBldTransferCallResult},
    {pending_attended_transfer, CallServiceOnAtdTransferCallResult},
    {pending_mobile_extend, CallServiceOnMobileExtendlResult},
    {pending_transfer_to_conference, CallServiceOnTransferToConfResult},
    {CALL_E_PENDING_REQ_JOIN_TRIPARTITE_CONF,
     [](CALL_S_BASIC_CALL& call, uint32_t result) { return tell_transferred_to_conference(0, call.ulCallID, result); }},
};

}  // namespace

uint32_t CallBasicOnTransferCallRequest(CALL_S_BASIC_CALL& call, const PA_S_TRANSFER_INFO* request) {
    const uint32_t call_id = call.ulCallID;
    if (!request) {
        LOG_ERROR("Transfer req param invalid!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t connection = call.ulConnectionId, protocol = call.enProtocol;
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return refuse(connection, protocol, refuse_in_state(call));
    CALL_S_CALL_SERVICE* running = nullptr;
    if (CallServiceIsServiceRunning(&running)) {
        LOG_ERROR("Call Service Running!");
        return refuse(connection, protocol, CALL_E_ERR_OPERATION_ERROR);
    }
    if (call.enPendingReqType != pending_none) return refuse(connection, protocol, refuse_while_waiting(call));
    if (const uint32_t result = PA_CallTransferAccept(connection, protocol)) {
        LOG_ERROR("PA_CallTransferAccept Error=0x%x!", result);
        return refuse(connection, protocol, CALL_E_ERR_OPERATION_ERROR);
    }
    const FoundCall next = prepare_call(call, *request);
    if (!next) return refuse(connection, protocol, next.error);
    const uint32_t new_call = next->ulCallID;
    if (CallConfigGetIsReferAutoBye(0) == 1) {
        LOG_INFO("Begin send refer msg");
        tell(events::refer_notify, call_id);
        CallBasicEndCall(call);
    }
    if (const uint32_t result = services::place_replacing_call(call_id, new_call)) {
        LOG_ERROR("CallServiceStartReplaceCall Error=0x%x!", result);
        if (find_call(new_call)) CallBasicEndCall(*next);
        return find_call(call_id) ? refuse(connection, protocol, result) : result;
    }
    // The line now belongs to the new call.
    if (find_call(call_id)) call.line.ulSCALineID = no_id;
    return 0;
}

uint32_t CallBasicOnTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t, uint32_t result) {
    if (!call.connected()) return refuse_in_state(call);
    const uint32_t call_id = call.ulCallID;
    const bool parked = call.parked;
    uint32_t answer = 0;
    for (const TransferAnswer& one : answers) {
        if (one.request != call.enPendingReqType) continue;
        call.enPendingReqType = pending_none;
        answer = one.take(call, result);
        break;
    }
    if (!parked) return answer;
    if (find_call(call_id)) call.parked = false;
    if (!result) CallServiceOnCallParkSuccess(call);
    return answer;
}

uint32_t CallBasicOnTransferRecvSucRsp(CALL_S_BASIC_CALL& call) {
    if (!call.connected()) return refuse_in_state(call);
    if (call.enPendingReqType != pending_blind_transfer) return 0;
    if (CallServiceGetConfCtrlFlag() && CallServiceIsTransToConfCall(call.ulCallID))
        return conference_control::tell(conference_control::Notice::transfer_result, call.ulCallID);
    return CallServiceOnBldTransferRecvSucRsp(call);
}

// Its place has been taken by another call.
uint32_t CallBasicOnBeReplacedCall(CALL_S_BASIC_CALL& call) { return CallServiceInternalHangupCall(call.ulCallID); }

uint32_t CallBasicOnReplacedCall(CALL_S_BASIC_CALL& call) { return CallBasicOnBeReplacedCall(call); }

}  // namespace zan
