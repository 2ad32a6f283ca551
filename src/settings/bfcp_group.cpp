// The floor of a presentation: who may send it, over which connection.

#include "platform/crypto/crypto.h"
#include "settings/groups.h"
#include "settings/rows.h"
#include "settings/stack_settings.h"

namespace zan {

namespace {

using Bfcp = BfcpSettings;

// Keeps the settings of the floor connection, most of them through plain rows. The TLS parameters
// have their own setter and getter because they carry two passwords: set_tls checks and encrypts
// them before storing, and get_tls hands out a decrypted copy and wipes it.
Result set_tls(uint32_t account, const void* value) {
    Bfcp* bfcp = region<Bfcp>(account);
    if (!bfcp) return CALL_E_ERR_PARAM_ERROR;
    // Changes are made to a copy, so a refused value or a failed encryption leaves the stored
    // settings as they were.
    Bfcp changed = *bfcp;
    put(changed.tls, value);
    if (changed.tls.bfcp_tls_ctrl_mode > 1 || changed.tls.verify_mode > 2) {
        LOG_ERROR("invalid params %u, %u", changed.tls.bfcp_tls_ctrl_mode, changed.tls.verify_mode);
        return CALL_E_ERR_PARAM_ERROR;
    }
    // At least one of the lowest three bits must be set: 8 is refused, 9 passes.
    if ((changed.tls.tls_version & 7) == 0) {
        LOG_ERROR("tls version err:%u", changed.tls.tls_version);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t server = protect(changed.tls.srv_private_kfile_pw, changed.server_password_key);
    const uint32_t client = protect(changed.tls.clt_private_kfile_pw, changed.client_password_key);
    if (server || client) {
        LOG_ERROR("Encrypt auth info failed!");
        return server ? server : client;
    }
    *bfcp = changed;
    // The certificates are applied from what was just stored, so a failure here leaves the new
    // settings in place.
    return apply_floor_certificates(account);
}

Result get_tls(uint32_t account, Buffer out) {
    const Bfcp* bfcp = region<Bfcp>(account);
    if (!bfcp) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_BFCP_TLS tls = clear_bfcp_tls(*bfcp);
    const uint32_t result = take(tls, out);
    crypto::wipe({reinterpret_cast<uint8_t*>(&tls), sizeof(tls)});
    return result;
}

constexpr SettingRow rows[] = {
    setting<&Bfcp::parameters>(CALL_D_CFG_BFCP_PARAM),
    setting<&Bfcp::ports>(CALL_D_CFG_BFCP_PORT_RANGE),
    write_only(setting<&Bfcp::enabled>(CALL_D_CFG_MEDIA_ENABLE_BFCP)),
    {CALL_D_CFG_BFCP_TLS_PARAMS, set_tls, get_tls},
};

}  // namespace

constinit const SettingGroup bfcp_group = group_of_rows<18, rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
