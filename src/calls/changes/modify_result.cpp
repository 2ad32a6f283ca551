// A change of a running call has come through, or not.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_progress.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/change_notices.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/local_conference.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/figures.h"
#include "calls/stages.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "events/conferences.h"
#include "platform/media/media_api.h"

namespace zan {
namespace {

constexpr uint32_t token_owned = 3;

void on_held(CALL_S_BASIC_CALL& call) {
    // Nothing flows any more that could be missed.
    stop_reporting_figures(call);
    stop_watching_for_silence(call);
}

void on_resumed(CALL_S_BASIC_CALL& call) {
    report_figures(call);
    watch_for_silence(call);
}

uint32_t callbasicOnModifyReqResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    const uint32_t call_id = call.ulCallID;
    const PendingRequest request = call.enPendingReqType;
    LOG_DEBUG("enPendingReqType is %u", request);
    switch (request) {
        case pending_hold:
            call.enPendingReqType = pending_none;
            if (!result) on_held(call);
            run_stage(call, CallStage::hold_result, result);
            return 0;
        case pending_unhold:
            call.enPendingReqType = pending_none;
            if (!result) on_resumed(call);
            run_stage(call, CallStage::unhold_result, result);
            return 0;
        case pending_modify: {
            call.enPendingReqType = pending_none;
            const uint32_t answer = for_call<CallServiceOnModifyCallResult>(call_id, result);
            for_call<CallBasicNotifyUIModifyCallType>(call_id, result);
            return answer;
        }
        case pending_add_video:
            call.enPendingReqType = pending_none;
            for_call<CallBasicNotifyUIModifyCallType>(call_id, call.is_video() ? result : 1);
            return 0;
        case pending_remove_video:
            call.enPendingReqType = pending_none;
            for_call<CallBasicNotifyUIModifyCallType>(call_id, result);
            return 0;
        case pending_nothing_to_tell:
            call.enPendingReqType = pending_none;
            return 0;
        default:
            return 0;
    }
}

void give_token_back(CALL_S_BASIC_CALL& call) {
    if (call.media.token_state != token_owned) return;
    call.media.token_released_by_hold = true;
    call.media.token_state = 0;
    PA_SendAuxVideoTokenReq(call.ulConnectionId, call.enProtocol, 0);
    PA_CloseAuxChan(call.ulConnectionId, call.enProtocol);
}

uint32_t callbasicOnBeModifyReqResult(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    const PendingPeerRequest request = call.enPendingBeReqType;
    LOG_DEBUG("enPendingBeReqType is %u", request);
    call.enPendingBeReqType = peer_asks_nothing;
    switch (request) {
        case peer_holds:
            if (call.is_video() && CallConfigGetNetworkEnvironment(call.account) == 6) remember_picture(call);
            call.hold.by_peer = true;
            if (call.bIsInLocalConference) MEDIA_SetConfMute(call.ulMediassd, 1);
            give_token_back(call);
            return run_stage(call, CallStage::held_by_peer);
        case peer_retrieves:
            call.hold.by_peer = false;
            if (call.bIsInLocalConference && !call.service.muted_by_conference)
                for_call<CallBasicUnMuteLocalConferee>(call_id);
            call.media.token_released_by_hold = false;
            run_stage(call, CallStage::retrieved_by_peer);
            return 0;
        case peer_picks_up:
            for_call<CallServiceOnIntercomBePickUp>(call_id);
            return 0;
        default:
            return 0;
    }
}

}  // namespace

uint32_t CallBasicOnModifyCallResult(CALL_S_BASIC_CALL& call, uint32_t result, uint32_t own_request,
                                     const uint32_t* joined_ims_conference) {
    const uint32_t call_id = call.ulCallID;
    if (!call.connected()) return refuse_in_state(call);
    if (own_request) {
        callbasicOnModifyReqResult(call, result);
        if (find_call(call_id)) call.media.key_update_running = false;
    } else {
        callbasicOnBeModifyReqResult(call);
    }
    if (!find_call(call_id)) return 0;
    CallServiceOnSessionModified(call, 0);
    if (!find_call(call_id)) return 0;
    tell_conference_ability(call);
    const uint32_t told = tell(events::data_ready, call_id, call.media.data_ready);
    if (told) LOG_ERROR("CALL_NotifyDataReady Error=0x%x, callID:0x%x", told, call_id);
    if (joined_ims_conference && *joined_ims_conference) tell(events::ims_conference_joined, call_id);
    send_waiting_modification(call);
    return told;
}

uint32_t CallBasicOnModifyCancel(CALL_S_BASIC_CALL& call) {
    if (call.enPendingBeReqType != peer_adds_video) return 0;
    call.enPendingBeReqType = peer_asks_nothing;
    clear_deadline(call);
    if (tell(events::video_removed, call.ulCallID)) {
        LOG_ERROR("Notify del Video Error!");
        return 1;
    }
    call.enCallType = CALL_E_CALL_TYPE_AUDIO;
    return 0;
}

uint32_t CallBasicNotifyUIModifyCallType(CALL_S_BASIC_CALL& call, uint32_t result) {
    CALL_S_MODIFY_VIDEO_RESULT change{call.ulCallID, result, call.is_video(), 0, call.media.turned_to_audio,
                                      call.account};
    if (call.is_video() && CallBasicGetVideoOrientType(call, &change.ulOrientType) != 0) change.ulOrientType = 0;
    return tell(events::video_modify_result, call.ulCallID, result, change);
}

}  // namespace zan
