// A right that is granted, taken or switched on changes what an account subscribes to.

#include "accounts/account_rights.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "common/service_right.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/call_thread/call_thread.h"
#include "service_rights/right_store.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Which voicemail right has changed makes no difference: voicemail_subscription_is_on decides for
// the account as a whole, and the subscription is started or ended to match.
void follow_voicemail_right(uint32_t account) {
    if (voicemail_subscription_is_on(account))
        subscribe_later(account, event_message_summary, by_subscribe);
    else
        logged(unsubscribe(account, event_message_summary, false));
}

void follow_right(uint32_t account, ServiceRight right) {
    const bool has_portal = config::telephone_system(account).has_portal;
    switch (right) {
        case ServiceRight::secretary:
        case ServiceRight::secretary_station:
        case ServiceRight::presence:
            // Without a portal these three rights change nothing here.
            if (has_portal) refresh_shared_line_subscription(account);
            break;
        case ServiceRight::voicemail_always:
        case ServiceRight::voicemail_on_busy:
        case ServiceRight::voicemail_no_reply:
        case ServiceRight::voicemail_offline:
        case ServiceRight::visual_voicemail:
        case ServiceRight::voicemail:
            follow_voicemail_right(account);
            break;
        default:
            break;
    }
}

// Where a forwarding right keeps its target.
char* target_of(call_s_service_param& parameters, ServiceRight right) {
    switch (right) {
        case ServiceRight::forward_always:
            return parameters.callforwardunconditionnum;
        case ServiceRight::forward_on_busy:
            return parameters.callforwardonbusynum;
        case ServiceRight::forward_no_reply:
            return parameters.callforwardnoreplynum;
        case ServiceRight::forward_offline:
            return parameters.callforwardofflinenum;
        default:
            return nullptr;
    }
}

}  // namespace

// 0 means that the work is posted, not that it is done. The values are captured by copy, as this
// call may be over by then. A desk phone refuses until the login is complete; other clients go on
// without it.
Result on_right_changed(uint32_t account, ServiceRight right) {
    if (account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    if (!is_logged_in() && config::is_desk_phone(main_account)) return CALL_E_ERR_SYSTEM_ERROR;
    call_thread::post([=] { follow_right(account, right); });
    return 0;
}

// Stores whether the feature is switched on and leaves the right to use it alone. A number is
// stored only for the four forwarding rights, and only when it isn't empty. Otherwise the switch
// is all that is written, and that is a success.
Result remember_feature_state(uint32_t account, ServiceRight right, uint32_t registered, const char* number) {
    if (account >= account_count || registered > 1) return CALL_E_ERR_PARAM_ERROR;
    // Needs a name so that it lives to the end of the function: its destructor compares the
    // settings after all writes with those from before.
    const RightsComeWithUser note(account);
    const uint32_t id = CALL_D_CFG_SERVRIGHT_TYPE(as_number(right)) | account;
    call_s_service_info service{};
    if (config::get(id, &service) != 0) return CALL_E_ERR_ERROR;
    service.registered = registered;
    if (config::set(id, &service) != 0) return CALL_E_ERR_ERROR;

    call_s_service_param parameters{};
    char* target = target_of(parameters, right);
    if (text_or_empty(number).empty() || !target) return 0;
    const uint32_t parameters_id = CALL_D_CFG_SERVPARAM | account;
    if (const uint32_t result = config::get(parameters_id, &parameters); result != 0) return result;
    // The pointer no longer knows the size of its array, so the size of one target stands for all
    // four, which have the same length.
    copy_text(target, sizeof(parameters.callforwardunconditionnum), number);
    return config::set(parameters_id, &parameters);
}

}  // namespace zan
