/*
 * Turns an account's settings into the login that the client wants, and tells how two logins
 * differ. SIP and H.323 settings are packed into the same LineLogin, so one comparison serves both
 * protocols. The comparison goes from the gravest difference, another user, down to the password
 * and reports just the first it meets.
 */
#include "accounts/line_login.h"

#include <algorithm>

#include "common/text.h"
#include "config/config_readers.h"
#include "platform/crypto/crypto.h"

namespace zan {

namespace {

// A shorter time in the SIP settings is raised to this: 10 becomes 30, 600 stays 600.
constexpr uint32_t shortest_registration = 30;  // s

bool same_server(const CALL_S_CFG_SERVER& one, const CALL_S_CFG_SERVER& other) {
    return one.port == other.port && text_of(one.address) == text_of(other.address);
}

bool same_user(const LineLogin& one, const LineLogin& other) {
    return text_of(one.auth.number) == text_of(other.auth.number) &&
           std::ranges::equal(one.registrars, other.registrars, same_server) &&
           text_of(one.h323_id) == text_of(other.h323_id);
}

bool same_way(const LineLogin& one, const LineLogin& other) {
    return std::ranges::equal(one.proxies, other.proxies, same_server) && one.manner == other.manner;
}

// The passwords are compared in the clear, since each login has its own key and equal passwords
// needn't have equal ciphertexts. The outcome is stored first, because both strings must be wiped
// before the return.
bool same_proof(const LineLogin& one, const LineLogin& other) {
    std::string first = one.password(), second = other.password();
    const bool same = first == second && text_of(one.auth.username) == text_of(other.auth.username);
    crypto::wipe(first);
    crypto::wipe(second);
    return same;
}

LineLogin sip_login(uint32_t account, const SipAccountSettings& own) {
    // The last group fills manner, which sip_port(), sip_transport() and seconds() read by
    // position, so its order must stay.
    return {own.account.auth,
            own.account.password_key,
            {own.registrar, own.registrar_backup1, own.registrar_backup2, own.registrar_backup3, own.registrar_local},
            {own.proxy, own.proxy_backup1, own.proxy_backup2, own.proxy_backup3, own.proxy_local},
            {own.sip.port, config::transport_mode(account), std::max(own.sip.register_timeout, shortest_registration)}};
}

LineLogin h323_login(const H323AccountSettings& own) {
    LineLogin login{
        own.account.auth,
        own.account.password_key,
        {own.gatekeeper},
        {},
        {own.ports.q931_port, own.ports.h245_port, own.ports.ras_port, own.h235_policy, own.register_type, own.h460}};
    copy_text(login.h323_id, text_of(own.id));
    return login;
}

}  // namespace

// An account without settings gives an empty login, not an error.
LineLogin wanted_login(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::h323) {
        const H323AccountSettings* own = config::h323_account(account);
        return own ? h323_login(*own) : LineLogin();
    }
    const SipAccountSettings* own = config::sip_account(account);
    return own ? sip_login(account, *own) : LineLogin();
}

LineChange change_between(const LineLogin& told, const LineLogin& wanted) {
    if (!same_user(told, wanted)) return LineChange::user;
    if (!same_way(told, wanted)) return LineChange::way;
    return same_proof(told, wanted) ? LineChange::none : LineChange::password;
}

}  // namespace zan
