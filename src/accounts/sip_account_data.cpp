// An account's settings, as the SIP stack takes them.

#include <array>

#include "accounts/account_settings.h"
#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "adapters/protocol/local_network.h"
#include "common/log.h"
#include "common/quotes.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Turns stored settings and logins into the records that the SIP stack takes. While running,
// take_settings_over notes the wanted login as told, settles the listening port and calls
// hand_over_to_sip, which passes on four records per account. For the start,
// get_sip_start_settings gathers the same records for all accounts at once, along with values
// taken from one account for the whole stack. The firewall setting overrides the accounts' own
// transport and, for HTTPS, their server ports.
constexpr uint16_t https_port = 443;

// Without shared settings no firewall is assumed, and the accounts' own transport and ports hold.
Firewall firewall() {
    const UserSettings* settings = shared_settings();
    return settings ? settings->call.firewall : Firewall::none;
}

// People write the port behind the address: "pbx.example.org:5070". The one beside it is then only the usual one.
void copy_server(const CALL_S_CFG_SERVER& from, SipServer& to) {
    HostPort written;
    // An address that can't be parsed goes to the stack as it was written.
    const bool is_read = sip::parse_host_port(from.address, &written) == 0;
    copy_text(to.address, is_read ? text_of(written.host) : text_of(from.address));
    // A written port of 0 counts as none. With 5060 set beside it, an address ending in \":5070\"
    // gives 5070, and one without a port gives 5060.
    to.port = written.port ? written.port : static_cast<uint16_t>(from.port);
    // Comes last because it outranks both ports: even a written 5070 becomes 443 here.
    if (firewall() == Firewall::passes_https) to.port = https_port;
}

// The loop runs over the login's list, so the stack's array must have at least as many places.
void copy_servers(const LineLogin::Servers& from, SipServer (&to)[sip_server_count]) {
    for (size_t i = 0; i < from.size(); ++i) copy_server(from[i], to[i]);
}

// The firewall decides before the account does. HTTPS passage needs TLS here to match the port
// that copy_server sets; otherwise an account value other than 1 or 2 means UDP.
uint32_t transport_of(const LineLogin& login) {
    if (firewall() == Firewall::passes_datagrams) return sip_udp;
    if (firewall() == Firewall::passes_https) return sip_tls;
    switch (login.sip_transport()) {
        case 1:
            return sip_tls;
        case 2:
            return sip_tcp;
        default:
            return sip_udp;
    }
}

// The common frame of the record getters: it finds the account's settings, checks the pointer,
// clears the record and only then lets fill write. Whatever fill leaves out therefore has its
// default value, not one from an earlier use. On an error here the record is untouched.
template <typename Record, typename Fill>
Result fill_for(uint32_t account, Record* record, Fill fill) {
    const SipAccountSettings* settings = config::sip_account(account);
    if (!settings) return CALL_E_ERR_SIPID_NOEXIST;
    if (!record) return CALL_E_ERR_PARAM_ERROR;
    *record = {};
    return fill(*settings, *record);
}

}  // namespace

Result get_sip_account(uint32_t account, SipAccount* record) {
    return fill_for(account, record, [&](const SipAccountSettings& own, SipAccount& to) {
        const LineLogin login = current_login(account, Protocol::sip);
        copy_servers(login.registrars, to.servers);
        copy_servers(login.proxies, to.proxies);
        copy_text(to.number, text_of(login.auth.number));
        // Without a user name of its own the account identifies itself by its number.
        copy_text(to.user_name, text_of(login.auth.username[0] ? login.auth.username : login.auth.number));
        copy_text(to.display_name, without_quotes(text_of(own.account.label)));

        to.times = {login.seconds(), own.sip.reregister_timeout, own.sip.subscribe_timeout};
        to.subscribes_to_eua = own.sip.corporate_directory;
        return uint32_t{0};
    });
}

Result get_sip_server_choice(uint32_t account, SipServerChoice* record) {
    constexpr uint32_t disaster_modes = 2;
    return fill_for(account, record, [&](const SipAccountSettings& own, SipServerChoice& to) -> Result {
        const PhoneEnvironment* environment = config::environment_of(account);
        if (!environment) return CALL_E_ERR_CONFIG_ERROR;
        // Only modes 0 and 1 are passed on; from 2 upwards the record keeps its default.
        if (environment->disaster_recovery_mode < disaster_modes) to.recovery = environment->disaster_recovery_mode;
        to.transport = transport_of(current_login(account, Protocol::sip));
        // An account with transport mode 0 also follows the main account: its own flag may be off
        // and the main account's on, and the result is on. With any other mode only its own flag
        // counts.
        to.tls_with_sip_uri = own.sip.tls_nonstandard ||
                              (!own.sip.transport_mode && config::sip_account(main_account)->sip.tls_nonstandard);
        to.next_server_after = own.sip.switch_call_timeout;
        return 0;
    });
}

static Result get_sip_signalling_manner(uint32_t account, SipSignallingManner* record) {
    return fill_for(account, record, [](const SipAccountSettings& own, SipSignallingManner& to) {
        // Only the lowest bit counts here and in the abilities below: 2 reads as off, 3 as on.
        to.asserted_identity_first = own.sip.pai_priority & 1;
        to.uses_tel_uri = own.sip.uri_scheme & 1;
        to.user_type = own.sip.user_type;
        to.p_early_media = own.sip.early_media;
        return uint32_t{0};
    });
}

static Result get_sip_signalling_abilities(uint32_t account, SipSignallingAbilities* record) {
    return fill_for(account, record, [&](const SipAccountSettings& own, SipSignallingAbilities& to) {
        to.supports_100rel = own.sip.support_100rel & 1;
        to.allows_prack = own.sip.allow_prack & 1;
        to.allows_update = own.sip.allow_update & 1;
        to.allows_subscribe = own.sip.allow_subscribe & 1;
        to.allows_notify = own.sip.allow_notify & 1;
        to.allows_info = own.sip.allow_info & 1;
        to.allows_refer = own.sip.allow_refer & 1;
        to.allows_message = own.sip.allow_message & 1;
        to.requires_100rel = own.sip.require_100rel & 1;
        config::get_user_agent(account, to.user_agent, sizeof(to.user_agent));
        return uint32_t{0};
    });
}

// Passes the four records on in a fixed order and stops at the first failure. Those already set
// stay with the stack, nothing is rolled back. The caller gets one general error code, and only
// the log names the step. The rebuild flag concerns the account record alone.
Result hand_over_to_sip(uint32_t account, bool rebuild) {
    SipServerChoice service;
    SipSignallingManner manner;
    SipSignallingAbilities information;
    SipAccount record;
    const char* failed = [&]() -> const char* {
        // A record reaches the stack only if its getter returned 0, because the second call is
        // skipped otherwise.
        if (get_sip_server_choice(account, &service) || sip::set_server_choice(account, &service)) return "SRVMNR";
        if (get_sip_signalling_manner(account, &manner) || sip::set_signalling_manner(account, &manner))
            return "SGNMNR";
        if (get_sip_signalling_abilities(account, &information) || sip::set_signalling_abilities(account, &information))
            return "SGNINFO";
        if (get_sip_account(account, &record) || sip::set_account(account, &record, rebuild)) return "account";
        return nullptr;
    }();
    if (!failed) return 0;
    LOG_ERROR("Account[%u]: set %s fail", account, failed);
    return 0xFFFFFFFF;
}

SessionTimerSettings session_timer_of(const SipAccountSettings& own) {
    return {own.sip.session_timer != 0, own.sip.session_time, own.sip.session_update_mode};
}

RepetitionTimes repetition_of(const SipAccountSettings& own) { return {own.sip.t1, own.sip.t2}; }

// Here main_account is the caller's parameter and hides the constant of that name used elsewhere
// in these functions.
Result get_sip_start_settings(SipStartSettings* config, uint32_t main_account) {
    if (!config) return CALL_E_ERR_PARAM_ERROR;
    *config = {};
    // A failure is only logged, so one unusable account doesn't stop the start. What couldn't be
    // filled stays as cleared above.
    for (uint32_t account = 0; account < account_count; ++account) {
        logged(get_sip_signalling_abilities(account, &config->abilities[account]));
        logged(get_sip_signalling_manner(account, &config->manners[account]));
        logged(get_sip_server_choice(account, &config->server_choices[account]));
        logged(get_sip_account(account, &config->accounts[account]));
    }
    // These times hold for the whole stack, so one account supplies them. Without its settings
    // they keep their defaults.
    if (const SipAccountSettings* own = config::sip_account(main_account)) {
        config->session_timer = session_timer_of(*own);
        config->repetition = repetition_of(*own);
    }
    config->dscp = config::sip_dscp(main_account);
    copy_text(config->tls_root_certificate, text_or_empty(config::tls_root_certificate(main_account)));

    config->opens_channels_early = config::opens_channels_early(main_account);
    get_local_address(main_account, &config->local_address);
    return 0;
}

Result take_settings_over(uint32_t account, Protocol protocol) {
    std::optional<LineLogin>& told = line_record(account, protocol).told;
    const LineLogin now = wanted_login(account, protocol);
    // Must be read before told is overwritten. At the first handover there is no earlier port, so
    // the wanted one stands in and no change is seen. If 5060 was told and 5070 is wanted but
    // listening fails, listens_at_port puts 5060 back, and the handover still goes on.
    const uint32_t port_before = told ? told->sip_port() : now.sip_port();
    told = now;
    if (protocol == Protocol::h323) return hand_over_to_h323(account);
    // All accounts share the ports of the first.
    if (account == main_account && now.sip_port() != port_before && listen_on_local_address(account, false))
        listens_at_port(account, port_before);
    return hand_over_to_sip(account, false);
}

// Corrects the stored setting and the told login together, so that both name the port in use. The
// account must have settings. If nothing has been handed over yet, only the setting changes.
void listens_at_port(uint32_t account, uint32_t port) {
    config::sip_account(account)->sip.port = port;
    if (std::optional<LineLogin>& told = line_record(account, Protocol::sip).told) told->manner[0] = port;
}

}  // namespace zan
