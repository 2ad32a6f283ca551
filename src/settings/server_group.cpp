// The servers of an account. A registered account follows a changed server at once.

#include "adapters/protocol/h323_operations.h"
#include "settings/groups.h"
#include "settings/line_push.h"
#include "settings/rows.h"

namespace zan {

namespace {

// The cast keeps the whole port only up to 65535, the bound that has_a_port tests.
void use_gatekeeper(const CALL_S_CFG_SERVER* server) {
    signalling::set_gatekeeper(server->address, static_cast<uint16_t>(server->port));
}

using Account = SipAccountSettings;

// Port 65535 passes and 65536 doesn't: the bound is the largest number that 16 bits can hold.
constexpr auto has_a_port = [](const CALL_S_CFG_SERVER& server) { return server.port <= 0xFFFF; };

// Each server row is built here and so carries has_a_port. A row that names no Apply gets
// nothing_at_once.
template <auto Member, auto Apply = nothing_at_once>
constexpr SettingRow server(uint32_t id) {
    return checked<Field<Member>, Apply, has_a_port>(id);
}

// push_line is given the account and not the new server, so it depends on the server being in the
// settings by then.
template <auto Member>
constexpr SettingRow line_server(uint32_t id) {
    return server<Member, between_logins<Protocol::sip, for_account<push_line>>>(id);
}

// What follows a write differs by the kind of server. Registrars and proxies go through
// between_logins for SIP, the two messaging servers use push_line without it, the gatekeeper has
// the H.323 form, and the portals and keplo name nothing to apply.
constexpr SettingRow rows[] = {
    line_server<&Account::registrar>(CALL_D_CFG_SERVER_REG_PRIMARY),
    line_server<&Account::registrar_backup1>(CALL_D_CFG_SERVER_REG_BACKUP1),
    line_server<&Account::registrar_backup2>(CALL_D_CFG_SERVER_REG_BACKUP2),
    line_server<&Account::registrar_backup3>(CALL_D_CFG_SERVER_REG_BACKUP3),
    line_server<&Account::registrar_local>(CALL_D_CFG_SERVER_REG_LOCAL),
    line_server<&Account::proxy>(CALL_D_CFG_SERVER_PROXY_PRIMARY),
    line_server<&Account::proxy_backup1>(CALL_D_CFG_SERVER_PROXY_BACKUP1),
    line_server<&Account::proxy_backup2>(CALL_D_CFG_SERVER_PROXY_BACKUP2),
    line_server<&Account::proxy_backup3>(CALL_D_CFG_SERVER_PROXY_BACKUP3),
    line_server<&Account::proxy_local>(CALL_D_CFG_SERVER_PROXY_LOCAL),
    server<&Account::messaging, for_account<push_line>>(CALL_D_CFG_SERVER_DRELM_PRIMARY),
    server<&Account::messaging_backup, for_account<push_line>>(CALL_D_CFG_SERVER_DRELM_BACKUP),
    server<&ConferenceSettings::portal>(CALL_D_CFG_SERVER_AA_PRIMARY),
    server<&ConferenceSettings::portal_backup>(CALL_D_CFG_SERVER_AA_BACKUP),
    server<&H323AccountSettings::gatekeeper, between_logins<Protocol::h323, use_gatekeeper>>(
        CALL_D_CFG_SERVER_H323_PRIMARY),
    only_kept(server<&Account::keplo>(CALL_D_CFG_SERVER_KEPLO_SERVER)),
};

constexpr SettingGroup servers = group_of_rows<2, rows, CALL_E_ERR_PARAM_ERROR>();

// The size is tested before the row is looked up, so a buffer one byte short gives 1 whatever the
// id is. A larger buffer is let through.
Result get_server(uint32_t id, Buffer out) { return out.size < sizeof(CALL_S_CFG_SERVER) ? 1 : servers.get(id, out); }

}  // namespace

// Everything comes from servers except get, where get_server puts its size test in front.
// constinit has the table filled at compile time, so code that runs during static initialisation
// can already use it.
constinit const SettingGroup server_group = {servers.number, servers.set,     get_server,
                                             servers.apply,  servers.is_used, servers.is_of_account};

}  // namespace zan
