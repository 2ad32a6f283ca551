/*
 * Holds one record for each account and protocol, and answers from it, from the settings and from
 * the registration state who a line is and whether it could log in. As long as a line isn't logged
 * out, the login its server was told counts; afterwards the settings do. The checks return 0 or an
 * error, and check_account has to succeed before the settings may be read through their pointer.
 */
#include "accounts/line_record.h"

#include <algorithm>
#include <array>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "common/account_of_call.h"
#include "common/during_run.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

static DuringRun<std::array<std::array<LineRecord, account_count>, 2>> records;

LineRecord& line_record(uint32_t account, Protocol protocol) {
    return (*records)[static_cast<size_t>(protocol)][account];
}

// A record keeps its told login after the logout, so the mere presence of one isn't enough to use
// it.
LineLogin current_login(uint32_t account, Protocol protocol) {
    const LineRecord& line = line_record(account, protocol);
    return line.told && !is_logged_out(account, protocol) ? *line.told : wanted_login(account, protocol);
}

// A logout under way doesn't count as logged out, nor does a state that can't be read: in both
// cases current_login keeps to what the server was told.
bool is_logged_out(uint32_t account, Protocol protocol) {
    RegistrationState state = unregistered;
    return !line_record(account, protocol).is_leaving && get_registration_state(account, protocol, &state) == 0 &&
           state != registering && state != registered;
}

Result check_account(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::sip) return config::sip_account(account) ? 0 : CALL_E_ERR_SIPID_NOEXIST;
    if (protocol == Protocol::h323) return config::h323_account(account) ? 0 : CALL_E_ERR_H323ID_NOEXIST;
    return CALL_E_ERR_PARAM_ERROR;
}

bool is_account_enabled(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::sip) {
        const SipAccountSettings* own = config::sip_account(account);
        return own && own->account.enabled;
    }
    const H323AccountSettings* own = config::h323_account(account);
    return own && own->account.enabled;
}

// Over H.323 it is enough that the account has settings; the number itself isn't looked at.
bool has_number(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::h323) return config::h323_account(account);
    const SipAccountSettings* own = config::sip_account(account);
    return own && own->account.auth.number[0];
}

Result check_server(uint32_t account, Protocol protocol) {
    // This also guarantees that the settings read below exist, as they are used without a null
    // check.
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    bool known = false;
    if (protocol == Protocol::sip) {
        const SipAccountSettings* own = config::sip_account(account);
        // One filled address among the five is enough, whichever it is.
        known = std::ranges::any_of(std::array{&own->registrar, &own->registrar_backup1, &own->registrar_backup2,
                                               &own->registrar_backup3, &own->registrar_local},
                                    [](const CALL_S_CFG_SERVER* server) { return server->address[0] != 0; });
    } else {
        constexpr uint32_t finds_its_gatekeeper = 0;
        const H323AccountSettings* own = config::h323_account(account);
        // With register type 0 an empty gatekeeper address is no obstacle.
        known = own->register_type == finds_its_gatekeeper || own->gatekeeper.address[0];
    }
    return known ? 0 : CALL_E_ERR_SIP_SERVER_ERROR;
}

}  // namespace zan
