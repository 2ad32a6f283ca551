/*
 * Collects from the settings what a login attempt needs: the portal's servers, the stored
 * credentials, this device's address and its location. read_settings() fills an attempt that
 * already names its account, and check_network() tells beforehand whether trying makes sense.
 */
#include "portal/attempt_settings.h"

#include <arpa/inet.h>

#include <cstring>

#include "adapters/protocol/local_network.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "config/telephone_system.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

std::string own_address() {
    const uint32_t address = zan::own_ipv4();
    char text[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &address, text, sizeof(text));
    return text;
}

// Chassis and port with a comma between, such as "a1,7"; empty without a chassis, while a missing
// port leaves "a1,".
std::string location_of(uint32_t account) {
    const LocationSettings* location = config::emergency_location(account);
    if (!location || !location->chassis_id[0]) return {};
    return std::string(text_of(location->chassis_id)) + ',' + std::string(text_of(location->port_id));
}

bool find_servers(Servers& servers) {
    const auto primary = read_address(conference_settings()->portal);
    if (!primary || primary->host.empty()) return false;
    // A backup that can't be read counts as none, and the primary server is asked first.
    servers = {*primary, read_address(conference_settings()->portal_backup).value_or(Address{}), false};
    return true;
}

}  // namespace

// When it returns false, the attempt is left without credentials, address and location.
bool read_settings(Attempt& attempt) {
    if (!find_servers(attempt.servers)) {
        LOG_ERROR("No Primary AA Server Info!");
        return false;
    }
    attempt.for_server = stored_credentials();
    attempt.own_address = own_address();
    attempt.location = location_of(attempt.account);
    return true;
}

http::Credentials stored_credentials() {
    CALL_S_CFG_ACCOUNT_AUTH own{};
    logged(config::get(CALL_D_CFG_ACCOUNT_AUTH_SIP, &own));
    http::Credentials credentials{std::string(text_of(own.number)), std::string(text_of(own.password))};
    // The texts were copied out before this, so only the raw settings are wiped.
    explicit_bzero(&own, sizeof(own));
    return credentials;
}

bool is_by_uc_account() { return conference_settings()->login_access_type == 1; }

Result check_network(uint32_t account) {
    // Comes first, so that a missing network isn't reported as an unknown environment.
    if (!network_is_connected()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    return config::telephone_system(account).is_unknown ? uint32_t{CALL_E_ERR_NET_ENVIRONMENT_ERROR} : 0;
}

}  // namespace zan::portal
