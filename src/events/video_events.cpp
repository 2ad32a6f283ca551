// Video and the presentation of a call.

#include "events/call_facts.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

// Pairs the account with the call, account first, while the words of the events below begin with
// the call. The account is looked up at the time of posting, so callers need only the call's id.
static CALL_S_ACCOUNT_CALL with_account(uint32_t call_id) { return {account_of(call_id), call_id}; }

uint32_t CALL_NotifyRtpCreated(uint32_t call_id, uint32_t value) {
    return post_event(CALL_E_EVT_CALL_RTP_CREATED, {call_id, value});
}

uint32_t CALL_NotifyAddVideo(uint32_t call_id) {
    return post_event(CALL_E_EVT_CALL_ADD_VIDEO, {call_id, facts_of_call(call_id).orientation}, with_account(call_id));
}

// Here the account is the second word and there is no record; when video is added, that word is
// the orientation and the account travels in the record.
uint32_t CALL_NotifyDelVideo(uint32_t call_id) {
    return post_event(CALL_E_EVT_CALL_DEL_VIDEO, {call_id, account_of(call_id)});
}

uint32_t CALL_NotifyModifyVideoResult(uint32_t call_id, uint32_t result, uint32_t is_video, uint32_t video_result) {
    // One lookup serves both the orientation and the account, so the two come from the same copy
    // of the facts.
    const CallFacts call = facts_of_call(call_id);
    return post_event(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT, {call_id, result},
                      CALL_S_MODIFY_VIDEO_RESULT{call_id, result, is_video, is_video == 1 ? call.orientation : 0,
                                                 video_result, call.account});
}

uint32_t CALL_NotifyRereshView(uint32_t call_id, uint32_t media_type, uint32_t view_event) {
    return post_event(CALL_E_EVT_REFRESH_VIEW, {call_id, account_of(call_id)},
                      CALL_S_REFRESH_VIEW{call_id, media_type, view_event});
}

uint32_t CALL_NotifyDecodeSuccess(uint32_t call_id, uint32_t media_type) {
    return post_event(CALL_E_EVT_DECODE_SUCCESS, {call_id, account_of(call_id)},
                      CALL_S_DECODE_SUCCESS{call_id, media_type});
}

uint32_t CALL_NotifyVideoOperation(uint32_t call_id, uint32_t operation, uint32_t render, uint32_t type) {
    return post_event(CALL_E_EVT_VIDEO_OPERATION, {call_id, account_of(call_id)},
                      CALL_S_VIDEO_OPERATION{call_id, operation, render, type});
}

// Any value of is_data but 0 selects the data event. Unlike in the neighbouring functions, the
// call is the second argument.
uint32_t CALL_NotifyVideoFramesizeChange(uint32_t is_data, uint32_t call_id, uint32_t width, uint32_t height) {
    return post_event(is_data ? CALL_E_EVT_DATA_FRAMESIZE_CHANGE : CALL_E_EVT_VIDEO_FRAMESIZE_CHANGE,
                      {call_id, account_of(call_id)}, CALL_S_FRAME_SIZE{call_id, width, height});
}

// The second word is the flag, so the account goes into the record instead.
uint32_t CALL_NotifyDataReady(uint32_t call_id, uint32_t is_ready) {
    return post_event(CALL_E_EVT_DATA_READY, {call_id, is_ready}, with_account(call_id));
}

uint32_t CALL_NotifyDataStopped(uint32_t call_id, uint32_t is_send) {
    return post_event(CALL_E_EVT_DATA_STOPPED, {call_id, is_send}, with_account(call_id));
}

uint32_t CALL_NotifyOpenLogicChannel(uint32_t call_id, const CALL_S_LOGIC_CHANNEL_INFO* channel) {
    return post_event(CALL_E_EVT_CHAN, {call_id}, channel);
}

}  // namespace zan
