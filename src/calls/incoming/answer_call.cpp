#include "calls/incoming/answer_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/far_end.h"
#include "calls/stages.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

uint32_t answer_media(CALL_S_BASIC_CALL& call) {
    CALL_S_CAP_CONTROL control{};
    if (call.bAcceptVideo) {
        // What was offered for a video call when it came in still holds.
        call.video_requested = CallConfigGetPreCompareEnable(call.account) != 1 || !call.is_video();
        if (!call.video_requested) return 0;
        control.bSetVideo = 1;
    }
    return CallBasicSetLocalCaps(call.ulCallID, &control);
}

uint32_t reject_without_common_media(const CALL_S_BASIC_CALL& call, uint32_t error) {
    PA_S_CALL_END_INFO end{488, 0, 0};
    PA_GetSipNegoFailedReason(error, &end);
    LOG_ERROR("CallBasicSetLocalCaps callid=%u, ret=0x%x, cause=%u", call.ulCallID, error, end.ulDetailCode);
    PA_CallEnd(call.ulConnectionId, call.enProtocol, 488);
    CallBasicCallEndedInd(call.ulCallID, 0, &end);
    return 0;
}

}  // namespace

uint32_t CallBasicAcceptCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    if (call.enCallState != CALL_E_CALL_STATE_IN) {
        LOG_ERROR("Call State not CALL_E_CALL_STATE_IN, state:%u", call.enCallState);
        return CALL_E_ERR_CALL_STATE_ERROR;
    }
    if (call.accepted) return 0;
    stop_call_tone(call);
    clear_deadline(call);
    if (const uint32_t result = run_stage(call, CallStage::accept)) {
        LOG_ERROR("accept call fail, callID:0x%x, ret:0x%x", call_id, result);
        return result;
    }
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (const uint32_t result = run_stage(call, CallStage::accepted)) {
        LOG_ERROR("After accept call process fail, callID:0x%x, ret:0x%x", call_id, result);
        if (find_call(call_id)) undo_stage(call, CallStage::accept);
        return result;
    }
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    call.accepted = true;
    return 0;
}

uint32_t CallBasicAcceptNormalCall(CALL_S_BASIC_CALL& call) {
    if (call.uriType == 1) call.hold.directions = MediaDirections::all(receive_only);
    if (const uint32_t error = answer_media(call)) return reject_without_common_media(call, error);
    const uint32_t result = PA_CallAccept(call.ulCallID, call.ulConnectionId, call.enProtocol);
    if (result) LOG_ERROR("PA_CallAccept Error=0x%x", result);
    return result;
}

}  // namespace zan
