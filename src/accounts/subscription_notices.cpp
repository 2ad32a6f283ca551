// What subscriptions bring goes to the client.

#include <algorithm>
#include <vector>

#include "accounts/account_events.h"
#include "accounts/account_runtime.h"
#include "common/log.h"
#include "common/text.h"
#include "events/events.h"
#include "zan_call/errors.h"

namespace zan {

// Results without a public name.
constexpr uint32_t access_numbers_not_told = 0x800215B, room_not_told = 0x800215C, conferences_not_told = 0x800215D;

// For an account that exists; `failed` is the answer when the event can't be sent.
template <typename Notify>
static uint32_t tell_client(uint32_t account, uint32_t failed, Notify notify) {
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    return notify() ? failed : 0;
}

// ---- Results

uint32_t CallAccountOnVoiceMailSubResult(uint32_t account, uint32_t failed) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return CALL_NotifyVoiceMailSubResult(account, failed); });
}

uint32_t CallAccountOnBlfSubResult(uint32_t account, const char* number, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return CALL_NotifyBlfSubResult(account, number, result); });
}

uint32_t CallAccountOnRlsSubResult(uint32_t account, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return CALL_NotifyRlsSubResult(account, result); });
}

uint32_t CallAccountOnOnlineSubResult(uint32_t account, uint32_t result) {
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return CALL_NotifyOnlineSubResult(account, result); });
}

uint32_t CallAccountOnCallCompletionSubResult(uint32_t account, const char* number, uint32_t result) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, CALL_E_ERR_NOTIFY_ACCOUNT_FAILED,
                       [=] { return CALL_NotifyACBCallSubResult(account, number, result); });
}

// ---- News

uint32_t CallPresenceOnlineStatusNotify(uint32_t account, const PA_S_PRESENCE_LIST* list) {
    return tell_client(account, CALL_E_ERR_ONLINESTATE_NOTIFY_ERROR,
                       [=] { return CALL_NotifyOnlineState(account, list); });
}

uint32_t CallSubNetAddressNotify(uint32_t account, uint32_t count, const PA_S_NET_ADDRESS* from, uint32_t last) {
    if (count == 0 || !from) return CALL_E_ERR_SIPID_NOEXIST;
    return tell_client(account, CALL_E_ERR_NETADDR_NOTIFY_ERROR, [=] {
        constexpr int32_t book_type[] = {2, 1};  // LDAP, FTP
        std::vector<CALL_S_NET_ADDRESS> addresses(count);
        for (uint32_t i = 0; i < count; ++i) {
            CALL_S_NET_ADDRESS& to = addresses[i];
            to.enEuaType = from[i].enType < std::size(book_type) ? book_type[from[i].enType] : 0;
            copy_text(to.acAddress, text_of(from[i].acAddress));
            copy_text(to.acUserName, text_of(from[i].acUserName));
            to.ulPasswordLen = std::min<uint32_t>(from[i].ulPasswordLength, sizeof(to.aucPassword));
            std::copy_n(from[i].aucPassword, to.ulPasswordLen, to.aucPassword);
            copy_text(to.acFilePath, text_of(from[i].aacText[0]));
            copy_text(to.acDnValue, text_of(from[i].aacText[1]));
            copy_text(to.acVersion, text_of(from[i].aacText[2]));
            to.bIsLast = last == 1;
        }
        return CALL_NotifyNetAddress(account, count, addresses.data());
    });
}

uint32_t CallSubAccessNumNotify(uint32_t account, const PA_S_ACCESS_NUMBER* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, access_numbers_not_told, [=] {
        CALL_S_ACCESS_NUM to{};
        copy_text(to.acAccessNum, text_of(from->aacNumber[0]));
        copy_text(to.acSecondNum, text_of(from->aacNumber[1]));
        return CALL_NotifyAccessNum(account, &to);
    });
}

uint32_t CallSubVmrInfoNotify(uint32_t account, const PA_S_VMR_INFO* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, room_not_told, [=] {
        CALL_S_VMR_INFO to{};
        copy_text(to.acAccessNum, text_of(from->acNumber));
        copy_text(to.acChairmanPwd, text_of(from->acChairPassword));
        copy_text(to.acGuestPwd, text_of(from->acGuestPassword));
        to.ulType = from->ulResult;
        return CALL_NotifyVmrInfo(account, &to);
    });
}

uint32_t CallSubConfListInfoNotify(uint32_t account, const PA_S_CONF_LIST* from, uint32_t) {
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    return tell_client(account, conferences_not_told, [=] {
        CALL_S_CONF_LIST_INFO to{};
        to.ulResult = from->ulResult;
        to.usCount = from->usCount;
        std::ranges::copy(from->aucEntries, to.aucEntries);
        return CALL_NotifyConfListInfo(account, &to);
    });
}

uint32_t CallAccountCallCompletionNotify(uint32_t account, const char* number, uint32_t timed_out, uint32_t value,
                                         uint32_t) {
    if (!number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    return CALL_NotifyACBCallState(account, number, timed_out, value);
}

uint32_t CallAccountACBFullNumberNotify(uint32_t call_id, const char* number) {
    return number ? CALL_NotifyACBFullNumber(call_id, number) : 1;
}

uint32_t CallAccountOnNotifyAuthType(uint32_t account, uint32_t type) { return CALL_NotifySipAuthType(account, type); }

// ---- H.323 gatekeepers

static CALL_S_GK_ADDR address_of(const PA_S_IP_ADDR& from) {
    CALL_S_GK_ADDR to{from.enFamily, {}};
    std::ranges::copy(from.aucAddr, to.aucAddress);
    return to;
}

uint32_t CallAccountOnAltGKNotify(uint32_t count, const PA_S_IP_ADDR* gatekeepers) {
    if (!gatekeepers) return CALL_E_ERR_PARAM_ERROR;
    std::vector<CALL_S_GK_ADDR> addresses(count);
    std::transform(gatekeepers, gatekeepers + count, addresses.begin(), address_of);
    return CALL_NotifyAltGkInfo(count, addresses.data());
}

uint32_t CallAccountOnAutoGkNotify(const PA_S_IP_ADDR* gatekeeper) {
    if (!gatekeeper) return CALL_E_ERR_PARAM_ERROR;
    const CALL_S_GK_ADDR address = address_of(*gatekeeper);
    return CALL_NotifyAutoGkInfo(&address);
}

}  // namespace zan
