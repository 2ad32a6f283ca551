// The network a phone runs in and the product it is.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/read.h"

namespace zan {

const PhoneEnvironment* CallConfigGetPhoneEnv(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->environment : nullptr;
}

uint32_t CallConfigGetNetworkEnvironment(uint32_t account) {
    constexpr uint32_t unknown_network = 12;
    return environment<&PhoneEnvironment::solution>(account, unknown_network);
}

uint32_t CallConfigGetProductType(uint32_t account) { return environment<&PhoneEnvironment::product_type>(account); }

uint32_t CallConfigGetDeRegDisconnectTLS(uint32_t account) {
    return environment<&PhoneEnvironment::deregistering_closes_tls>(account);
}

uint32_t CallConfigGetPreventAttack(uint32_t account) {
    return environment<&PhoneEnvironment::prevent_attack>(account);
}

uint32_t CallConfigGetSocketUseAllZeroIp(uint32_t account) {
    return environment<&PhoneEnvironment::socket_uses_all_zero_address>(account);
}

void CallConfigGetUserAgent(uint32_t account, char* text, uint32_t size) {
    const PhoneEnvironment* own = CallConfigGetPhoneEnv(account);
    if (own && text && size > 0) copy_text(text, size, text_of(own->user_agent));
}

const char* CallConfigGetSipTlsRootCertPath(uint32_t account) {
    const PhoneEnvironment* own = CallConfigGetPhoneEnv(account);
    return own ? own->tls_root_certificate : nullptr;
}

const CALL_S_CFG_H323_PRODUCT_INFO* CallConfigGetH323ProductInfo(uint32_t account) {
    const PhoneEnvironment* own = CallConfigGetPhoneEnv(account);
    return own ? &own->h323_product : nullptr;
}

uint32_t CallConfigGetLogPrintMode(uint32_t* mode) {
    const LogSettings* log = log_settings();
    if (!log || !mode) return 1;
    *mode = log->number_print_rule;
    return 0;
}

uint32_t CallConfigGetEnableLogout() {
    const ConferenceSettings* conference = conference_settings();
    return conference ? conference->logout_enabled : 0;
}

}  // namespace zan
