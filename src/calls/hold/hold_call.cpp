#include "calls/hold/hold_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/media/negotiation.h"
#include "calls/request_results.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "calls/steps/call_id_list.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

bool receives_only_while_held() { return setting_number(CALL_D_CFG_RESUME_RECVONLY_IF_BEHELD); }

MediaDirections directions_on_hold(const CALL_S_BASIC_CALL& call) {
    const bool both_hold = call.hold.by_peer && receives_only_while_held();
    const bool silent = both_hold || CallConfigGetNetworkEnvironment(call.account) == 8;
    return MediaDirections::all(silent ? inactive : send_only);
}

MediaDirections directions_after_hold(const CALL_S_BASIC_CALL& call) {
    const bool still_held = call.hold.by_peer && receives_only_while_held();
    return MediaDirections::all(still_held ? receive_only : send_and_receive);
}

uint32_t modification_for(uint32_t hold_type) {
    switch (hold_type) {
        case CALL_E_HOLD_HOLD:
            return modify_hold;
        case CALL_E_HOLD_UNHOLD:
            return modify_retrieval;
        case CALL_E_HOLD_PRIVATE:
            return modify_private_hold;
        case CALL_E_HOLD_PNOTIFICATION:
            return modify_hold_notified;
        case CALL_E_UNHOLD_PNOTIFICATION:
            return modify_retrieval_notified;
        default:
            LOG_ERROR("enHoldType is CALL_E_HOLD_BUTT!!");
            return modify_general;
    }
}

uint32_t change_directions(CALL_S_BASIC_CALL& call, uint32_t hold_type, bool with_video) {
    const CALL_S_CAP_CONTROL control{.bSetVideo = with_video};
    if (CallBasicSetLocalCaps(call, &control)) {
        LOG_ERROR("CallBasicSetLocalCaps Error!");
        return CALL_E_ERR_OPERATION_ERROR;
    }
    return PA_CallModify(call.ulConnectionId, call.enProtocol, modification_for(hold_type));
}

// A member of the conference on this side is held without a word to the far end.
void mix(const CALL_S_BASIC_CALL& call, uint32_t on) {
    MEDIA_SetSessionUpMix(call.ulMediassd, on);
    MEDIA_SetSessionDownMix(call.ulMediassd, on);
    call_thread::post([call_id = call.ulCallID] { for_call<callbasicNotifyMoidfyCallResult>(call_id, 0); });
}

}  // namespace

uint32_t CallBasicHoldCall(CALL_S_BASIC_CALL& call, uint32_t hold_type) {
    if (call.enCallState == CALL_E_CALL_STATE_HOLD) return 0;
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return refuse_in_state(call);
    if (call.enPendingReqType == pending_hold) return 0;
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    const uint32_t call_id = call.ulCallID;
    if (const uint32_t result = run_stage(call, CallStage::hold, hold_type)) return result;
    if (find_call(call_id)) call.enPendingReqType = pending_hold;
    return 0;
}

uint32_t CallBasicUnholdCall(CALL_S_BASIC_CALL& call, uint32_t hold_type) {
    if (call.enCallState == CALL_E_CALL_STATE_LIVE) return 0;
    if (call.enCallState != CALL_E_CALL_STATE_HOLD) return refuse_in_state(call);
    if (call.enPendingReqType == pending_unhold) return 0;
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    const uint32_t call_id = call.ulCallID;
    if (const uint32_t result = run_stage(call, CallStage::unhold, hold_type)) return result;
    if (find_call(call_id)) call.enPendingReqType = pending_unhold;
    return 0;
}

static uint32_t CallBasicHoldNormalCall(CALL_S_BASIC_CALL& call, uint32_t hold_type) {
    if (!CallBasicIsNeedToModifyCall(call)) {
        call.hold.only_local = true;
        mix(call, 0);
        return 0;
    }
    if (hold_type == CALL_E_HOLD_PNOTIFICATION) limit_remote_control(call);
    const MediaDirections before = call.hold.directions;
    remember_picture(call);
    call.hold.directions = directions_on_hold(call);
    const uint32_t result = change_directions(call, hold_type, false);
    if (result) {
        LOG_ERROR("Hold Call Failed Error=0x%x!", result);
        // The call goes on: its next offer must not silence the far end.
        call.hold.directions = before;
        stop_limiting_remote_control(call);
    }
    return result;
}

static uint32_t CallBasicUnHoldNormalCall(CALL_S_BASIC_CALL& call, uint32_t hold_type) {
    if (call.hold.only_local) {
        mix(call, 1);
        return 0;
    }
    const MediaDirections before = call.hold.directions;
    call.hold.directions = directions_after_hold(call);
    const uint32_t result = change_directions(call, hold_type, call.hold.ulUnHoldToVideo);
    if (result) {
        LOG_ERROR("Unhold Call Failed Error=0x%x!", result);
        call.hold.directions = before;
    }
    return result;
}

static uint32_t CallBasicOnHoldResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    if (result) {
        stop_limiting_remote_control(call);
        call.hold.directions = {};
        return 0;
    }
    call.enCallState = CALL_E_CALL_STATE_HOLD;
    if (CallBasicIsNeedToModifyCall(call) && setting_number(CALL_D_CFG_MEDIA_SENDONLYFREE))
        PA_CloseLogicChannel(call.ulConnectionId, call.enProtocol);
    return 0;
}

static uint32_t CallBasicOnUnHoldResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    if (result) return 0;
    call.enCallState = CALL_E_CALL_STATE_LIVE;
    call.hold.only_local = false;
    stop_limiting_remote_control(call);
    return 0;
}

// While the far end holds the call its picture is gone; what was there before still counts.
void remember_picture(CALL_S_BASIC_CALL& call) {
    if (call.enCallState == CALL_E_CALL_STATE_LIVE && !call.hold.by_peer) call.hold.ulUnHoldToVideo = call.is_video();
}

uint32_t CallBasicHoldAllActiveCallExclude(uint32_t call_id, CallIDList* held) {
    if (!held) {
        LOG_ERROR("Invalid param, pstCallIdList NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    for (CALL_S_BASIC_CALL& call : all_calls()) {
        // Announcements and intercom calls go on beside the new call.
        if (call.ulCallID == call_id || call.uriType != 0) continue;
        if (const uint32_t result = CallBasicHoldSpecialLiveCall(call, held, CALL_E_HOLD_HOLD)) return result;
    }
    return 0;
}

uint32_t CallBasicHoldSpecialLiveCall(CALL_S_BASIC_CALL& call, CallIDList* held, uint32_t hold_type) {
    const uint32_t call_id = call.ulCallID;
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return 0;
    if (const uint32_t result = CallBasicHoldCall(call, hold_type)) {
        LOG_ERROR("CallBasicHoldCall fail, callID:0x%x, ret:0x%x", call_id, result);
        return result;
    }
    return CallIDListAdd(held, call_id);
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::hold, always, in_stage<CallBasicHoldNormalCall>, nothing, stop},
    {CallStage::hold_result, always, in_stage<CallBasicOnHoldResult>, nothing, next},
    {CallStage::hold_result, always, in_stage<CallServiceOnHoldCallResult>, nothing, next},
    {CallStage::unhold, always, in_stage<CallBasicUnHoldNormalCall>, nothing, stop},
    {CallStage::unhold_result, always, in_stage<CallBasicOnUnHoldResult>, nothing, next},
    {CallStage::unhold_result, always, in_stage<CallServiceOnUnholdCallResult>, nothing, next},
};

}  // namespace zan
