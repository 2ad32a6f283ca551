// What subscriptions bring goes to the client.

#include <algorithm>
#include <span>
#include <vector>

#include "accounts/line_record.h"
#include "accounts/subscriptions.h"
#include "common/text.h"
#include "events/accounts.h"
#include "events/telephone_services.h"

namespace zan {

static bool is_there(uint32_t account) { return !check_account(account, Protocol::sip); }

void on_voicemail_subscribed(uint32_t account, uint32_t failed) {
    const auto event = failed ? events::voicemail_subscription_failed : events::voicemail_subscribed;
    if (is_there(account)) tell(event, account);
}

void on_contact_subscribed(uint32_t account, const char* number, uint32_t result) {
    if (result) forget_state(account, text_or_empty(number));
    if (is_there(account)) tell(events::blf_subscribed, account, result, number);
}

void on_contacts_subscribed(uint32_t account, uint32_t result) {
    if (is_there(account)) tell(events::rls_subscribed, account, result);
}

void on_presence_subscribed(uint32_t account, uint32_t result) {
    if (is_there(account)) tell(events::online_state_subscribed, account, result);
}

void on_call_completion_subscribed(uint32_t account, const char* number, uint32_t result) {
    if (!number) return;
    const auto event = result ? events::call_back_registration_failed : events::call_back_registered;
    if (is_there(account)) tell(event, account, number);
}

// A long list comes in pieces, and only the last one says that it is complete.
static void tell_presence(uint32_t account, const PresenceList* list) {
    if (!list || (list->count > 0 && !list->entries)) return;
    for (const PresenceEntry& entry : std::span(list->entries, list->count))
        remember_state(account, text_of(entry.number), entry.state);
    for (uint32_t sent = 0; sent < list->count;) {
        CALL_S_ONLINE_STATE_CHUNK chunk{};
        chunk.ulErrorCode = list->error;
        chunk.usCount = static_cast<uint16_t>(std::min<uint32_t>(list->count - sent, CALL_D_ONLINE_STATES_AT_ONCE));
        for (CALL_S_ONLINE_STATE& state : std::span(chunk.astState).first(chunk.usCount)) {
            const PresenceEntry& entry = list->entries[sent++];
            copy_text(state.acNumber, text_of(entry.number));
            state.ucState = entry.state;
        }
        chunk.bIsLast = list->is_last && sent == list->count;
        tell(events::online_state, account, chunk.usCount,
             bytes_of(chunk).first(offsetof(CALL_S_ONLINE_STATE_CHUNK, astState) +
                                   chunk.usCount * sizeof(CALL_S_ONLINE_STATE)));
    }
}

void on_presence(uint32_t account, const PresenceList* list) {
    if (is_there(account)) tell_presence(account, list);
}

void on_net_addresses(uint32_t account, uint32_t count, const NetAddress* from, bool is_last) {
    if (count == 0 || !from || !is_there(account)) return;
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
        to.bIsLast = is_last;
    }
    tell(events::address_books, account, count, addresses);
}

void on_access_numbers(uint32_t account, const AccessNumbers* from) {
    if (!from || !is_there(account)) return;
    CALL_S_ACCESS_NUM to{};
    copy_text(to.acAccessNum, text_of(from->numbers[0]));
    copy_text(to.acSecondNum, text_of(from->numbers[1]));
    tell(events::access_numbers, account, to);
}

void on_meeting_room(uint32_t account, const MeetingRoom* from) {
    if (!from || !is_there(account)) return;
    CALL_S_VMR_INFO to{};
    copy_text(to.acAccessNum, text_of(from->number));
    copy_text(to.acChairmanPwd, text_of(from->chair_password));
    copy_text(to.acGuestPwd, text_of(from->guest_password));
    to.ulType = from->result;
    tell(events::virtual_meeting_room, account, to);
}

void on_call_completion(uint32_t account, const char* number, bool waited_too_long) {
    if (!number || !is_there(account)) return;
    if (waited_too_long)
        tell(events::call_back_expired, account, number);
    else
        tell(events::call_back_possible, account, 0, number);
}

void on_authentication_type(uint32_t account, uint32_t type) { tell(events::sip_auth_type, account, type); }

}  // namespace zan
