// Conferences with a window for each attendee.

#include "events/events.h"
#include "events/post_event.h"

namespace zan {

// The third word repeats the number of rows, so windows must point to at least count entries. As
// in the functions below, the caller gets back whatever post_event returns.
uint32_t CALL_NotifyCreateVideoServerConfWndResult(uint32_t conference, uint32_t result,
                                                   const call_s_videownd_info* windows, uint32_t count) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_CREATEWND_RESULT, {conference, result, count},
                      rows(windows, count));
}

// The reason stands in the second word, where the event above has its result, and no list follows.
uint32_t CALL_NotifyVideoServerConfCreateFailed(uint32_t conference, uint32_t reason) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_CREATEVIDEO_MEETING_FAILED, {conference, reason});
}

// Carries a result and no number. The similarly named LEAVE_CONF event further down carries a
// number and no result.
uint32_t CALL_NotifyVideoServerConfLeaveResult(uint32_t conference, uint32_t result) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_LEAVECONF_RESULT, {conference, result});
}

uint32_t CALL_NotifyVideoServerConfAttendJoined(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_ATTEND_JOINED_CONF, {conference}, {number, 1});
}

uint32_t CALL_NotifyVideoServerConfHaveAttendLeave(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_LEAVE_CONF, {conference}, {number, 1});
}

// The number goes on as a bare pointer here, while the next function passes it with a count of 1.
// The two forms initialise post_event's last parameter differently, so they aren't interchangeable
// spellings.
uint32_t CALL_NotifyVideoServerWarningFlowControl(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_WARNING_FLOWCONTROL, {conference}, number);
}

uint32_t CALL_NotifyVideoServerNotifyFlowControl(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_NOTIFY_FLOWCONTROL, {conference}, {number, 1});
}

uint32_t CALL_NotifyVideoServerConfKeyFrameInd(uint32_t conference, const char* number) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEO_ON_FIRST_KEYFRAME, {conference}, {number, 1});
}

uint32_t CALL_NotifyVideoServerConfEnd(uint32_t conference) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_END_CONF, {conference});
}

uint32_t CALL_NotifyVideoServerConfBeKickout(uint32_t conference) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_BEKICKOUT_CONF, {conference});
}

uint32_t CALL_NotifyVideoServerConfVideoDisconnect(uint32_t conference) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_DISCONNECT, {conference});
}

uint32_t CALL_NotifyVideoServerConfVideoReconnect(uint32_t conference) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_RECONNECT, {conference});
}

// The first word is the status, for no conference is passed in. The other functions here put the
// conference there, so a receiver has to look at the kind of event before it reads that word.
uint32_t CALL_NotifyVideoServerConfNetStatus(uint32_t status) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_NET_STATUS, {status});
}

// The number comes before the status among the arguments, but the status joins the conference in
// the words and the number becomes the payload.
uint32_t CALL_NotifyVideoServerConfAttendVideoChange(uint32_t conference, const char* number, uint32_t status) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_STATUS_CHANGE, {conference, status}, {number, 1});
}

uint32_t CALL_NotifyVideoServerConfAttendDeviceIsInPut(uint32_t conference, const char* number, uint32_t status) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_DEVICE_STATUS, {conference, status}, number);
}

uint32_t CALL_NotifyVideoServerConfDeviceStatusChange(uint32_t conference, const char* number, uint32_t status) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_USERDEVICE_STATUSCHANGE, {conference, status}, {number, 1});
}

// p2 and p3 go on unchanged as the second and third word. They have the same type, so the compiler
// wouldn't notice if they were swapped.
uint32_t CALL_NotifyVideoServerConfAttendVideoOpenCloseNotify(uint32_t conference, const char* number, uint32_t p2,
                                                              uint32_t p3) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_REQUEST_CHANGE, {conference, p2, p3}, {number, 1});
}

// Posts one record, not a list: the count is fixed at 1.
uint32_t CALL_NotifyVideoServerConfAttendJoinChannel(uint32_t conference, const CALL_S_DOUBLE_STREAM_STATUS* status) {
    return post_event(CALL_E_EVT_SERVERCONF_VIDEOCONF_JOINCHANNEL, {conference}, {status, 1});
}

}  // namespace zan
