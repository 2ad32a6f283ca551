/*
 * Answers what a user may do from the rights and settings stored for his SIP account. The
 * questions about voicemail and local forwarding go through get_service_right, which wants a
 * registered account, so both come out as no before registration. Call waiting reads the stored
 * rights directly and does not ask about registration. The store is only read here.
 */
#include "accounts/account_rights.h"

#include <algorithm>

#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

// On an error the record stays as it was, so callers clear theirs first.
Result get_service_right(uint32_t account, ServiceRight right, call_s_service_info* record) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    if (!is_registered(account)) return CALL_E_ERR_UNREGISTERED;
    *record = entry_of(right, own->rights);
    return 0;
}

bool voicemail_subscription_is_on(uint32_t account) {
    if (!config::sip_account(account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", account);
        return false;
    }
    constexpr ServiceRight voicemail_rights[] = {
        ServiceRight::voicemail_always,  ServiceRight::voicemail_on_busy, ServiceRight::voicemail_no_reply,
        ServiceRight::voicemail_offline, ServiceRight::visual_voicemail,  ServiceRight::voicemail,
    };
    // One right that is switched on is enough, and the search stops there. A right that can't be
    // read counts as off.
    return std::ranges::any_of(voicemail_rights, [account](ServiceRight right) {
        call_s_service_info info{};
        return get_service_right(account, right, &info) == 0 && info.right != 0;
    });
}

// A portal, or the SIP server when it is asked to, says what a user may do. Without them he may do what he likes.
static bool is_given_rights(uint32_t account) {
    const ConferenceSettings* login = conference_settings();
    const SipAccountSettings* own = config::sip_account(account);
    // One address is enough, the main portal's or the backup's.
    return (login && (login->portal.address[0] || login->portal_backup.address[0])) ||
           (own && own->sip.subscribe_service_right);
}

// The user's own setting comes first: switched off, no right can turn it on. Where nobody grants
// rights the setting alone decides; otherwise unreadable rights mean no.
bool call_waiting_right_is_on(uint32_t account) {
    if (!config::call_waiting_enabled(account)) return false;
    if (!is_given_rights(account)) return true;
    call_s_serviceright_cfg rights;
    return config::get_service_rights(account, &rights) == 0 && entry_of(ServiceRight::call_waiting, rights).right;
}

std::string local_forward_target(uint32_t account, DivertReason when) {
    if (config::setting_number(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE) != 1) return {};
    struct Forwarding {
        DivertReason when;
        ServiceRight right;
        char (call_s_service_param::*target)[256];
    };
    constexpr Forwarding forwardings[] = {
        {DivertReason::always, ServiceRight::forward_always, &call_s_service_param::callforwardunconditionnum},
        {DivertReason::busy, ServiceRight::forward_on_busy, &call_s_service_param::callforwardonbusynum},
        {DivertReason::unanswered, ServiceRight::forward_no_reply, &call_s_service_param::callforwardnoreplynum},
    };
    const auto* const forwarding = std::ranges::find(forwardings, when, &Forwarding::when);
    call_s_service_info right{};
    // The end has to be tested first, because a reason outside the table has no right to look up.
    if (forwarding == std::end(forwardings) || get_service_right(account, forwarding->right, &right) ||
        !right.registered)
        return {};
    // The account can't be null here, since get_service_right has just succeeded for it.
    return std::string(text_of(config::sip_account(account)->rights.param.*forwarding->target));
}

}  // namespace zan
