// What subscriptions bring goes to the client.

#include <algorithm>
#include <cstring>
#include <vector>

#include "accounts/account_runtime.h"
#include "accounts/subscriptions.h"
#include "common/log.h"
#include "common/text.h"
#include "events/accounts.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"

namespace zan {

// Results without a public name.
constexpr uint32_t access_numbers_not_told = 0x800215B, room_not_told = 0x800215C, conferences_not_told = 0x800215D;

// For an account that exists; `failed` is the answer when the event can't be sent.
template <typename Notify>
static uint32_t tell_client(uint32_t account, uint32_t failed, Notify notify) {
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    return notify() ? failed : 0;
}

uint32_t on_voicemail_subscribed(uint32_t account, uint32_t failed) {
    const auto event = failed ? events::voicemail_subscription_failed : events::voicemail_subscribed;
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED, [=] { return tell(event, account); });
}

uint32_t on_lamp_subscribed(uint32_t account, const char* number, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return tell(events::blf_subscribed, account, result, number); });
}

uint32_t on_lamp_list_subscribed(uint32_t account, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return tell(events::rls_subscribed, account, result); });
}

uint32_t on_presence_subscribed(uint32_t account, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return tell(events::online_state_subscribed, account, result); });
}

uint32_t on_call_completion_subscribed(uint32_t account, const char* number, uint32_t result) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    const auto event = result ? events::call_back_registration_failed : events::call_back_registered;
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED, [=] { return tell(event, account, number); });
}

// A long list comes in pieces, and only the last one says that it is complete.
static uint32_t tell_presence(uint32_t account, const PresenceList* list) {
    static_assert(sizeof(CALL_S_ONLINE_STATE) == sizeof(PresenceEntry));
    if (!list || (list->count > 0 && !list->entries)) return CALL_E_ERR_PARAM_ERROR;
    uint32_t result = 0;
    for (uint32_t sent = 0; sent < list->count;) {
        CALL_S_ONLINE_STATE_CHUNK chunk{};
        chunk.ulErrorCode = list->error;
        chunk.usCount = static_cast<uint16_t>(std::min<uint32_t>(list->count - sent, CALL_D_ONLINE_STATES_AT_ONCE));
        const size_t size = chunk.usCount * sizeof(CALL_S_ONLINE_STATE);
        std::memcpy(chunk.astState, list->entries + sent, size);
        sent += chunk.usCount;
        chunk.bIsLast = list->is_last == 1 && sent == list->count;
        result = tell(events::online_state, account, chunk.usCount,
                      bytes_of(chunk).first(offsetof(CALL_S_ONLINE_STATE_CHUNK, astState) + size));
    }
    return result;
}

uint32_t on_presence(uint32_t account, const PresenceList* list) {
    return tell_client(account, CALL_E_ERR_ONLINESTATE_NOTIFY_ERROR, [=] { return tell_presence(account, list); });
}

uint32_t on_net_addresses(uint32_t account, uint32_t count, const NetAddress* from, uint32_t last) {
    if (count == 0 || !from) return CALL_E_ERR_SIPID_NOEXIST;
    return tell_client(account, CALL_E_ERR_NETADDR_NOTIFY_ERROR, [=] {
        constexpr int32_t book_type[] = {2, 1};  // LDAP, FTP
        std::vector<CALL_S_NET_ADDRESS> addresses(count);
        for (uint32_t i = 0; i < count; ++i) {
            CALL_S_NET_ADDRESS& to = addresses[i];
            to.enEuaType = from[i].type < std::size(book_type) ? book_type[from[i].type] : 0;
            copy_text(to.acAddress, text_of(from[i].address));
            copy_text(to.acUserName, text_of(from[i].user_name));
            to.ulPasswordLen = std::min<uint32_t>(from[i].password_length, sizeof(to.aucPassword));
            std::copy_n(from[i].password, to.ulPasswordLen, to.aucPassword);
            copy_text(to.acFilePath, text_of(from[i].texts[0]));
            copy_text(to.acDnValue, text_of(from[i].texts[1]));
            copy_text(to.acVersion, text_of(from[i].texts[2]));
            to.bIsLast = last == 1;
        }
        return tell(events::address_books, account, count, addresses);
    });
}

uint32_t on_access_numbers(uint32_t account, const AccessNumbers* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, access_numbers_not_told, [=] {
        CALL_S_ACCESS_NUM to{};
        copy_text(to.acAccessNum, text_of(from->numbers[0]));
        copy_text(to.acSecondNum, text_of(from->numbers[1]));
        return tell(events::access_numbers, account, to);
    });
}

uint32_t on_meeting_room(uint32_t account, const MeetingRoom* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, room_not_told, [=] {
        CALL_S_VMR_INFO to{};
        copy_text(to.acAccessNum, text_of(from->number));
        copy_text(to.acChairmanPwd, text_of(from->chair_password));
        copy_text(to.acGuestPwd, text_of(from->guest_password));
        to.ulType = from->result;
        return tell(events::virtual_meeting_room, account, to);
    });
}

uint32_t on_conference_list(uint32_t account, const ConferenceList* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, conferences_not_told, [=] {
        CALL_S_CONF_LIST_INFO to{};
        to.ulResult = from->result;
        to.usCount = from->count;
        std::ranges::copy(from->entries, to.aucEntries);
        return tell(events::conference_list, account, to);
    });
}

uint32_t on_call_completion(uint32_t account, const char* number, uint32_t timed_out, uint32_t value, uint32_t) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    return timed_out ? tell(events::call_back_expired, account, number)
                     : tell(events::call_back_possible, account, value, number);
}

uint32_t on_call_back_number(uint32_t call_id, const char* number) {
    return number ? tell(events::call_back_full_number, call_id, number) : 1;
}

uint32_t on_authentication_type(uint32_t account, uint32_t type) { return tell(events::sip_auth_type, account, type); }

}  // namespace zan
