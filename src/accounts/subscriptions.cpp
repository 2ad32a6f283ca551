// A registered account subscribes to what its servers can tell it.

#include "accounts/subscriptions.h"
#include "accounts/account_rights.h"
#include "accounts/line_record.h"
#include "accounts/shared_lines.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

Result subscribe(uint32_t account, SubscribedEvent event, SubscribeMethod method) {
    if (event == event_contacts) return CALL_E_ERR_PARAM_ERROR;  // whose?
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    if (method == by_subscribe) {
        RegistrationState state = unregistered;
        if (const uint32_t result = sip::get_subscription_state(account, event, &state); result != 0) return result;
        if (state == registering) return CALL_E_ERR_SUBSCRIBING;
    }
    const Result result = method == by_info ? sip::ask_event_by_info(account, event) : sip::subscribe(account, event);
    return result ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

Result unsubscribe(uint32_t account, SubscribedEvent event, bool force) {
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    RegistrationState state = unregistered;
    if (const uint32_t result = sip::get_subscription_state(account, event, &state); result != 0) return result;
    if (!force && state == deregistering) return 0;
    if (state == unregistered) {
        (void)sip::unsubscribe(account, event, force);  // it may still be tried now and then
        return 0;
    }
    return sip::unsubscribe(account, event, force) ? CALL_E_ERR_DEREGISTER_FAILED : 0;
}

Result get_subscription_state(uint32_t account, SubscribedEvent event, RegistrationState* state) {
    if (!state) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    return sip::get_subscription_state(account, event, state);
}

void subscribe_later(uint32_t account, SubscribedEvent event, SubscribeMethod method) {
    call_thread::post([=] {
        if (const uint32_t result = subscribe(account, event, method); result != 0)
            LOG_WARNING("account[%u] subscribe event %u fail: %#x", account, event, result);
    });
}

void refresh_subscriptions_later(uint32_t account) {
    call_thread::post([account] {
        if (check_account(account, Protocol::sip) == 0) logged(sip::subscribe_again(account));
    });
}

void subscribe_anew(uint32_t account) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own) return;
    if (has_secretary_right(account)) logged(subscribe_to_shared_lines(account));
    if (voicemail_subscription_is_on(account)) subscribe_later(account, event_message_summary, by_subscribe);
    if (own->sip.subscribe_reg) subscribe_later(account, event_registration, by_subscribe);
    if (own->sip.subscribe_service_right) subscribe_later(account, event_service_rights, by_subscribe);
    if (own->sip.subscribe_ua_profile) subscribe_later(account, event_user_agent_profile, by_subscribe);
}

}  // namespace zan
