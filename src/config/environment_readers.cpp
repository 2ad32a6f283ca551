// The network a phone runs in and the product it is.

#include "common/text.h"
#include "config/config_readers.h"
#include "config/read.h"

namespace zan::config {

// Points into the account's settings, not to a copy; null when the account has none. The readers
// below build on this and have to check for null.
const PhoneEnvironment* environment_of(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->environment : nullptr;
}

bool is_desk_phone(uint32_t account) {
    constexpr uint32_t desk_phone = 0;
    return environment<&PhoneEnvironment::product_type>(account) == desk_phone;
}

bool deregistering_closes_tls(uint32_t account) {
    return environment<&PhoneEnvironment::deregistering_closes_tls>(account);
}

bool uses_all_zero_address(uint32_t account) {
    return environment<&PhoneEnvironment::socket_uses_all_zero_address>(account);
}

// Without settings for the account the text stays untouched, so the caller has to put something
// valid there beforehand.
void get_user_agent(uint32_t account, char* text, uint32_t size) {
    const PhoneEnvironment* own = environment_of(account);
    if (own && text && size > 0) copy_text(text, size, text_of(own->user_agent));
}

const char* tls_root_certificate(uint32_t account) {
    const PhoneEnvironment* own = environment_of(account);
    return own ? own->tls_root_certificate : nullptr;
}

const CALL_S_CFG_H323_PRODUCT_INFO* h323_product(uint32_t account) {
    const PhoneEnvironment* own = environment_of(account);
    return own ? &own->h323_product : nullptr;
}

// Conference settings exist once, so no account is asked for; without them logout counts as
// disabled.
bool logout_enabled() {
    const ConferenceSettings* conference = conference_settings();
    return conference ? conference->logout_enabled : false;
}

bool hides_numbers_in_log() {
    const LogSettings* log = log_settings();
    // Without log settings the cautious answer counts and numbers are hidden. Only a rule of 0
    // shows them.
    return !log || log->number_print_rule != 0;
}

}  // namespace zan::config
