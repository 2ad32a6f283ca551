// Forwarding, voicemail and do-not-disturb, as an account's rights and numbers say.

#include <algorithm>
#include <span>

#include "common/log.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/telephone_services.h"
#include "platform/crypto/crypto.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan::config {

// Answers from an account's stored rights and numbers whether voicemail and call waiting may be
// used, where a call is forwarded locally and what a client needs to reach voicemail. The last
// function tells a client how switching do-not-disturb went. Nothing is kept between calls: the
// settings are looked up by account id each time, so a changed right counts from the next
// question.
bool voicemail_subscription_is_on(uint32_t account) {
    if (!sip_account(account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", account);
        return false;
    }
    constexpr ServiceRight voicemail_rights[] = {
        ServiceRight::voicemail_always,  ServiceRight::voicemail_on_busy, ServiceRight::voicemail_no_reply,
        ServiceRight::voicemail_offline, ServiceRight::visual_voicemail,  ServiceRight::voicemail,
    };
    // One granted right is enough. A right that can't be read counts as not granted.
    return std::ranges::any_of(voicemail_rights, [account](ServiceRight right) {
        call_s_service_info info{};
        return get_service_right(account, right, &info) == 0 && info.right != 0;
    });
}

// A portal, or the SIP server when it is asked to, says what a user may do. Without them he may do what he likes.
static bool is_given_rights(uint32_t account) {
    const ConferenceSettings* login = conference_settings();
    const SipAccountSettings* own = sip_account(account);
    return (login && (login->portal.address[0] || login->portal_backup.address[0])) ||
           (own && own->sip.subscribe_service_right);
}

// The account's switch comes first, then its rights. Without a portal address or a subscription to
// rights the switch alone decides; with them, rights that can't be read mean no call waiting.
bool call_waiting_right_is_on(uint32_t account) {
    if (!call_waiting_enabled(account)) return false;
    if (!is_given_rights(account)) return true;
    call_s_serviceright_cfg rights;
    return get_service_rights(account, &rights) == 0 && entry_of(ServiceRight::call_waiting, rights).right;
}

std::string local_forward_target(uint32_t account, DivertReason when) {
    if (setting_number(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE) != 1) return {};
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
    // A reason missing from the table ends at std::end; testing that first keeps the next
    // condition from reading past the table. Here registered decides, not right as for voicemail.
    if (forwarding == std::end(forwardings) || get_service_right(account, forwarding->right, &right) ||
        !right.registered)
        return {};
    // The member pointer picks the number that belongs to the reason: busy reads
    // callforwardonbusynum.
    return std::string(text_of(sip_account(account)->rights.param.*forwarding->target));
}

Result get_voicemail_access(uint32_t account, VoicemailAccess* record) {
    const SipAccountSettings* own = sip_account(account);
    if (!own || !record) {
        LOG_ERROR("Invalid param, record:%p, ulSipAccountID = %#x", static_cast<void*>(record), account);
        return 1;
    }
    const call_s_service_param& numbers = own->rights.param;
    // The PIN is in clear text from here on, and base64 hides nothing, so both strings are wiped
    // once used. Four digits become eight characters, which the record's password must have room
    // for.
    std::string pin = reveal(numbers.voicemailspin, own->voicemail_pin_key);
    std::string encoded = crypto::base64(crypto::bytes(pin));
    crypto::wipe(pin);
    const bool fits = copy_text(record->password, encoded);
    crypto::wipe(encoded);
    if (!fits) {
        // A cut PIN would be another PIN.
        crypto::wipe({reinterpret_cast<uint8_t*>(record->password), sizeof(record->password)});
        LOG_ERROR("the voicemail PIN is too long");
        return 1;
    }
    // Reached only with a complete password; after a failure these three fields stay as the caller
    // left them.
    record->right = entry_of(ServiceRight::visual_voicemail, own->rights).right;
    copy_text(record->number, text_of(numbers.voicemailnumber));
    record->secure = numbers.vvmhttpssupport;
    return 0;
}

Result on_dnd_switched(const uint32_t* results, uint32_t count, const DndSwitch* batch) {
    if (!results || !batch || batch->service_type < 1 || batch->service_type > 2) {
        LOG_ERROR("Invalid param, pstIPTData:%p, pulResultlist:%p", static_cast<const void*>(batch),
                  static_cast<const void*>(results));
        return 1;
    }
    if (batch->requested != 1) return 0;
    // A code of 0 is a success, and one is enough: 5 and 0 report success, 5 and 7 failure, and so
    // does a count of 0.
    if (std::ranges::count(std::span(results, count), 0U) > 0)
        tell_only(text_or_empty(batch->client), events::switch_dnd_success, 2, 2, batch->parameter);
    else
        tell_only(text_or_empty(batch->client), events::switch_dnd_failed, 2, 0, 0);
    return 0;
}

}  // namespace zan::config
