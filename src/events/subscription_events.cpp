// What servers tell about other people, mailboxes and address books.

#include <algorithm>
#include <cstring>

#include "events/events.h"
#include "events/post_event.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

static_assert(sizeof(CALL_S_ONLINE_STATE) == sizeof(PA_S_PRESENCE_ENTRY));

uint32_t CALL_NotifyOnlineState(uint32_t account, const PA_S_PRESENCE_LIST* list) {
    if (!list || (list->usCount > 0 && !list->pstEntries))
        return post_event(CALL_E_EVT_ONLINESTATE_NOTIFY_INFO, {account}, list ? nullptr : list);
    uint32_t result = 0;
    for (uint32_t sent = 0; sent < list->usCount;) {
        CALL_S_ONLINE_STATE_CHUNK chunk{};
        chunk.ulErrorCode = list->ulError;
        chunk.usCount = static_cast<uint16_t>(std::min<uint32_t>(list->usCount - sent, CALL_D_ONLINE_STATES_AT_ONCE));
        const size_t size = chunk.usCount * sizeof(CALL_S_ONLINE_STATE);
        std::memcpy(chunk.astState, list->pstEntries + sent, size);
        sent += chunk.usCount;
        chunk.bIsLast = list->bIsLast == 1 && sent == list->usCount;
        result = post_event(CALL_E_EVT_ONLINESTATE_NOTIFY_INFO, {account, chunk.usCount},
                            bytes_of(chunk).first(offsetof(CALL_S_ONLINE_STATE_CHUNK, astState) + size));
    }
    return result;
}

uint32_t CALL_NotifyOnlineSubResult(uint32_t account, uint32_t result) {
    return post_event(CALL_E_EVT_SUB_ONLINESTATE_RESULT_INFO, {account, result});
}

uint32_t CALL_NotifyBlfSubResult(uint32_t account, const char* text, uint32_t result) {
    return post_event(CALL_E_EVT_SUB_BLF_RESULT_NOTIFY, {account, result}, text);
}

uint32_t CALL_NotifyRlsSubResult(uint32_t account, uint32_t result) {
    return post_event(CALL_E_EVT_SUB_RLS_RESULT_NOTIFY, {account, result});
}

uint32_t CALL_NotifyNetAddress(uint32_t account, uint32_t count, const CALL_S_NET_ADDRESS* addresses) {
    return post_event(CALL_E_EVT_NETADDR_NOTIFY_INFO, {account, count}, rows(addresses, count));
}

uint32_t CALL_NotifyAccessNum(uint32_t account, const CALL_S_ACCESS_NUM* number) {
    return post_event(CALL_E_EVT_ACCESSNUM_NOTIFY_INFO, {account}, number);
}

uint32_t CALL_NotifyVmrInfo(uint32_t account, const CALL_S_VMR_INFO* room) {
    return post_event(CALL_E_EVT_VMR_NOTIFY_INFO, {account}, room);
}

uint32_t CALL_NotifyConfListInfo(uint32_t account, const CALL_S_CONF_LIST_INFO* list) {
    return post_event(CALL_E_EVT_CONF_LIST_NOTIFY_INFO, {account}, list);
}

uint32_t CALL_NotifyMessageWait(uint32_t account, const CALL_S_MSG_WAIT_INFO* messages) {
    return post_event(CALL_E_EVT_SIPACCOUNT_WMI, {account}, messages);
}

uint32_t CALL_NotifyUMMsg(uint32_t account, const CALL_S_UM_MSG* message) {
    return post_event(CALL_E_EVT_UM_MSG_NOTIFY, {account}, {message, 1});
}

uint32_t CALL_NotifyMeetingMsg(uint32_t account, const CALL_S_MEETING_MSG* message) {
    return post_event(CALL_E_EVT_MEETING_MSG_NOTIFY, {account}, {message, 1});
}

uint32_t CALL_NotifyVoiceMailSubResult(uint32_t account, uint32_t failed) {
    return post_event(failed ? CALL_E_EVT_CALL_VoiceMail_SUB_FAILED : CALL_E_EVT_CALL_VoiceMail_SUB_SUCCESS, {account});
}

uint32_t CALL_NotifyHeadImgUpdate(uint32_t id, const char* text) {
    return post_event(CALL_E_EVT_CALL_HEAD_IMG_UPDATE, {id}, text);
}

}  // namespace zan
