// Telephone services: shared lines, forwarding, call-back, parking, pickup, paging.

#include <algorithm>
#include <span>

#include "common/log.h"
#include "common/text.h"
#include "events/client_names.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

uint32_t CALL_NotifySCASubResult(uint32_t account, uint32_t is_subscribe, uint32_t result) {
    if (result > 1) {
        LOG_ERROR("ulResult is not OK or NOK");
        return 0;
    }
    constexpr uint32_t events[2][2] = {
        {CALL_E_EVT_CALL_CALLINFO_UNSUB_SUCCESS, CALL_E_EVT_CALL_CALLINFO_UNSUB_FAILED},
        {CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS, CALL_E_EVT_CALL_CALLINFO_SUB_FAILED},
    };
    return post_event(events[is_subscribe != 0][result], {account}) == 0 ? 0 : CALL_E_ERR_MESSAGE_ERROR;
}

uint32_t CALL_NotifyLineSeizeResult(uint32_t account, uint32_t line, uint32_t is_seize, uint32_t failed) {
    constexpr uint32_t events[2][2] = {
        {CALL_E_EVT_CALL_LINESEIZE_UNSUB_SUCCESS, CALL_E_EVT_CALL_LINESEIZE_UNSUB_FAILED},
        {CALL_E_EVT_CALL_LINESEIZE_SUCCESS, CALL_E_EVT_CALL_LINESEIZE_FAILED},
    };
    return post_event(events[is_seize != 0][failed != 0], {account, line}) == 0 ? 0 : CALL_E_ERR_MESSAGE_ERROR;
}

uint32_t CALL_NotifyCallInfoState(const CALL_S_SCA_LINE_INFO* lines, uint32_t count) {
    if (!lines) return post_event(CALL_E_EVT_CALL_CALLINFO_NOTIFY, {}, {lines, 1});
    return post_event(CALL_E_EVT_CALL_CALLINFO_NOTIFY, {count}, rows(lines, count));
}

uint32_t CALL_NotifySetIPTServiceResult(uint32_t account, uint32_t service_type, uint32_t failed,
                                        const CALL_S_IPT_RESULT* result) {
    return post_event(failed ? CALL_E_EVT_SET_IPT_SERVICE_FAILED : CALL_E_EVT_SET_IPT_SERVICE_SUCCESS,
                      {service_type, account}, result ? MessageData(result) : MessageData());
}

uint32_t CALL_NotifySetIPTSrvBatchResult(uint32_t service_type, const uint32_t* results, uint32_t count,
                                         const char* receiver) {
    const bool any_done = results && std::ranges::count(std::span(results, count), 0u) > 0;
    return post_event_to(text_or_empty(receiver),
                         any_done ? CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS : CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED,
                         {service_type, count}, rows(results, count));
}

uint32_t CALL_NotifySetServiceResult(uint32_t p1, uint32_t event, const call_s_ipt_data* data, uint32_t p2) {
    return post_event(event, {p1, p2}, data);
}

uint32_t CALL_NotifySwitchDNDResult(uint32_t event, const char* receiver, uint32_t p1, uint32_t p2, uint32_t p3) {
    return post_event_to(text_or_empty(receiver), event, {p1, p2, p3});
}

uint32_t CALL_NotifyForwardResult(const CALL_S_FORWARD_RESULT* result) {
    return post_event_to(result ? text_of(result->acRecvNotifyApp) : "", CALL_E_EVT_FORWARD_RESULT, {}, result);
}

uint32_t CALL_NotifyACBCallInfo(uint32_t account, uint32_t event, const char* number) {
    if (!number) return post_event(event, {account}, number);
    CALL_S_ACB_CALL_INFO info{account, {}};
    copy_text(info.acRemoteNum, number);
    return post_event(event, {account}, info);
}

uint32_t CALL_NotifyACBCallState(uint32_t account, const char* number, uint32_t timed_out, uint32_t value) {
    if (timed_out) return post_event(CALL_E_EVT_CALL_ACBCALL_TIMEOUT, {account}, number);
    return post_event(CALL_E_EVT_CALL_ACBCALL_REQ, {account, value}, number);
}

uint32_t CALL_NotifyACBCallSubResult(uint32_t account, const char* number, uint32_t failed) {
    return post_event_to(event_target(),
                         failed ? CALL_E_EVT_CALL_ACBCALL_ACTIVE_FAILED : CALL_E_EVT_CALL_ACBCALL_ACTIVE_SUCCESS,
                         {account}, number, 1);
}

uint32_t CALL_NotifyACBFullNumber(uint32_t call_id, const char* number) {
    return post_event_to(event_target(), CALL_E_EVT_ACB_FULL_NUMBER, {call_id}, number, 1);
}

uint32_t CALL_NotifyGroupRing(uint32_t account, const char* caller, const char* ringing, uint32_t indicate,
                              uint32_t p3) {
    if (!caller || !ringing) return post_event(CALL_E_EVT_PICKUP_NOTIFY, {}, static_cast<const char*>(nullptr));
    CALL_S_GROUP_RING ring{};
    copy_text(ring.caller, caller);
    copy_text(ring.ring, ringing);
    return post_event(CALL_E_EVT_PICKUP_NOTIFY, {indicate, account, p3}, ring);
}

uint32_t CALL_NotifyPickUpRemoteInfo(uint32_t call_id, const CALL_S_REMOTE_PARTY* party) {
    return post_event(CALL_E_EVT_CALL_PICKUP_REMOTE_INFO, {call_id}, party);
}

uint32_t CALL_NotifyCallParkSuccess(uint32_t call_id) {
    return post_event(CALL_E_EVT_CALL_CALLPARK_SUCCESS, {call_id});
}

uint32_t CALL_NotifyCallParkInvalid(uint32_t call_id, uint32_t event) { return post_event(event, {call_id}); }

uint32_t CALL_NotifyTurnCall(uint32_t account, const char* number, uint32_t indicate) {
    return post_event(CALL_E_EVT_TURN_CALL_NOTIFY, {indicate, account}, number);
}

uint32_t CALL_NotifyIntercomNumber(uint32_t account, const char* number) {
    return post_event(CALL_E_EVT_CALL_INTERCOM_NUMBER, {account}, {number, CALL_E_ERR_MESSAGE_ERROR});
}

uint32_t CALL_NotifyRecordResult(uint32_t event, uint32_t id, uint32_t id_type) {
    return post_event(event, {id, id_type});
}

uint32_t CALL_NotifyRecordInfo(uint32_t p1, uint32_t p2, uint32_t event, const CALL_S_RECORD_INFO* info) {
    return post_event(event, {p1, p2}, info);
}

}  // namespace zan
