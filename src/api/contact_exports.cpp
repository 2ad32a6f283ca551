// Other people's state: contacts, busy lamps, call-back on busy.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/accounts.h"

using namespace zan;

uint32_t zan_call_get_contact_status(uint32_t count, call_s_contact_status* contacts) {
    constexpr uint32_t most_at_once = 200;
    if (count > 0 && !contacts) return CALL_E_ERR_PARAM_ERROR;
    uint32_t result = 0;
    for (uint32_t done = 0; done < count;) {
        const uint32_t chunk = std::min(count - done, most_at_once);
        const Answer answer = request(CALL_E_MSG_GET_CONTACT_STATUS, {chunk}, rows(contacts + done, chunk));
        if (!answer.came()) return answer.call_result();
        if (answer.result == 0) answer.copy_to(contacts + done, chunk);
        result = answer.result;
        done += chunk;
    }
    return result;
}

uint32_t zan_call_subscribe_contact(uint32_t accountid, uint32_t contact_type, const char* contact_number) {
    return post(CALL_E_MSG_SUBSCRIBE_CONTACT, {accountid, contact_type}, contact_number);
}

uint32_t zan_call_unsubscribe_contact(uint32_t accountid, const char* contact_number) {
    return post(CALL_E_MSG_UNSUBSCRIBE_CONTACT, {accountid}, contact_number);
}

uint32_t zan_call_contact_removed_indicate(uint32_t accountid, const char* contact_number) {
    return post(CALL_E_MSG_CONTACT_REMOVED_IND, {accountid}, contact_number);
}

uint32_t zan_call_subscriber_RLS(uint32_t accountid) { return post(CALL_E_MSG_SUBSCRIBE_RLS, {accountid}); }
uint32_t zan_call_unsubscriber_RLS(uint32_t accountid) { return post(CALL_E_MSG_UNSUBSCRIBE_RLS, {accountid}); }

uint32_t zan_call_subcribe_acbcall(uint32_t first, uint32_t second, const char* number) {
    return post(CALL_E_MSG_SUBSCRIBE_CALLBACK, {first, second}, number);
}

uint32_t zan_call_unsubcribe_acbcall(uint32_t first, const char* number) {
    return post(CALL_E_MSG_UNSUBSCRIBE_CALLBACK, {first}, number);
}

uint32_t zan_call_set_blflist(uint32_t count, const CALL_S_BLF_ENTRY* entries) {
    return ask(CALL_E_MSG_SET_BLFLIST, {count}, rows(entries, count));
}

uint32_t zan_call_progkey_modify_ind(uint32_t boardid, const uint32_t* keys, int32_t count) {
    const uint32_t given = count > 0 ? static_cast<uint32_t>(count) : 0;
    return post(CALL_E_MSG_PROGKEY_MDFY_IND, {boardid, given}, rows(given ? keys : nullptr, given));
}

uint32_t zan_call_publish_setting_status(uint32_t accountid, uint32_t status_type) {
    return post(CALL_E_MSG_PUBLISH_SETTING_STATUS, {accountid, status_type});
}
