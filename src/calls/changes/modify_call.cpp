#include "calls/changes/modify_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/far_end.h"
#include "calls/media/negotiation.h"
#include "config/config_readers.h"

namespace zan {
namespace {

constexpr uint32_t not_now = 3, no_video_wanted = 5;

// What has to be over before the media may change again.
bool media_are_changing(const CALL_S_BASIC_CALL& call) {
    return call.enPendingReqType == pending_hold || call.enPendingReqType == pending_unhold ||
           call.enPendingReqType == pending_modify;
}

uint32_t offer(CALL_S_BASIC_CALL& call, bool with_video, bool video_added = false) {
    const CALL_S_CAP_CONTROL control{.bSetVideo = with_video, .bVideoAdded = video_added};
    return CallBasicSetLocalCaps(call, &control);
}

uint32_t refuse_offer(const CALL_S_BASIC_CALL& call, uint32_t error) {
    PA_CallModificationReject(call.ulConnectionId, call.enProtocol, not_now);
    return error;
}

// The far end waits until it is answered: whatever fails here refuses its offer.
uint32_t accept_offer(CALL_S_BASIC_CALL& call, bool with_video, bool video_added = false) {
    if (const uint32_t error = offer(call, with_video, video_added)) return refuse_offer(call, error);
    return PA_CallModificationAccept(call.ulConnectionId, call.enProtocol);
}

}  // namespace

uint32_t CallBasicModifyCall(CALL_S_BASIC_CALL& call) {
    if (call.enPendingReqType == pending_modify || call.enCallState != CALL_E_CALL_STATE_LIVE) {
        call.modification_wanted = true;
        return 0;
    }
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    if (!call.keep_directions) call.hold.directions = {};
    call.keep_directions = false;
    offer(call, call.is_video());
    call.enPendingReqType = pending_modify;
    if (const uint32_t result = PA_CallModify(call.ulConnectionId, call.enProtocol, modify_general)) {
        LOG_ERROR("Modify Call Failed Error=0x%x!", result);
        call.enPendingReqType = pending_none;
        return CALL_E_ERR_SIPC_EXECUTE_ERROR;
    }
    return 0;
}

uint32_t CallBasicAddVideoRsp(CALL_S_BASIC_CALL& call, uint32_t accept) {
    clear_deadline(call);
    if (!call.connected()) return refuse_offer(call, refuse_in_state(call));
    if (media_are_changing(call)) return refuse_offer(call, refuse_while_waiting(call));
    LOG_INFO("CallBasicAddVideoRsp Accept Add Video %u", accept);
    if (!accept && CallConfigGetSipRejectVideoType(call.account) != 0) {
        offer(call, false);
        return PA_CallModificationReject(call.ulConnectionId, call.enProtocol, no_video_wanted);
    }
    // Some servers would end the call on a refusal: it goes on as it is, with sound alone.
    if (const uint32_t error = accept_offer(call, accept, accept)) return error;
    if (accept) call.video_requested = true;
    return 0;
}

void callbasicNotifyMoidfyCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    const uint32_t joined = 0;
    if (CallBasicOnModifyCallResult(call, result, 1, &joined)) LOG_ERROR("CallServiceInternalMoidfyCallResult failed!");
}

}  // namespace zan
