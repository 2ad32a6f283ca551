/*
 * Turns stored BFCP and media settings into records ready for use. The BFCP passwords are stored
 * enciphered, so clear_bfcp_tls deciphers them into a copy, which apply_floor_certificates gives
 * to the SIP stack and then wipes. get_media_line_settings handles no password and fills a record
 * that its caller provides.
 */
#include "settings/stack_settings.h"

#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/crypto/crypto.h"
#include "platform/sip/sip_api.h"
#include "settings/media_steps.h"

namespace zan {

// The result holds both passwords in clear, so whoever calls this has to wipe it after use.
CALL_S_CFG_BFCP_TLS clear_bfcp_tls(const BfcpSettings& bfcp) {
    CALL_S_CFG_BFCP_TLS tls = bfcp.tls;
    std::string server = reveal(bfcp.tls.srv_private_kfile_pw, bfcp.server_password_key);
    std::string client = reveal(bfcp.tls.clt_private_kfile_pw, bfcp.client_password_key);
    // The fields still hold the ciphers here; clearing them keeps bytes of a cipher from remaining
    // behind a shorter password.
    std::memset(tls.srv_private_kfile_pw, 0, sizeof(tls.srv_private_kfile_pw));
    std::memset(tls.clt_private_kfile_pw, 0, sizeof(tls.clt_private_kfile_pw));
    copy_text(tls.srv_private_kfile_pw, server);
    copy_text(tls.clt_private_kfile_pw, client);
    crypto::wipe(server);
    crypto::wipe(client);
    return tls;
}

Result apply_floor_certificates(uint32_t account) {
    const BfcpSettings* bfcp = config::bfcp_settings_of(account);
    if (!bfcp) return 1;
    CALL_S_CFG_BFCP_TLS tls = clear_bfcp_tls(*bfcp);
    const FloorCertificates files{tls.tls_version, tls.srv_cert_file, tls.srv_private_kfile, tls.srv_private_kfile_pw};
    sip::set_floor_certificates(&files);
    // The wipe waits until the stack call is over, because files was built from the fields of tls.
    // It covers the whole record, and so the client's password too, which this function doesn't
    // pass on.
    crypto::wipe({reinterpret_cast<uint8_t*>(&tls), sizeof(tls)});
    return 0;
}

// If lines is null or the account has no settings, nothing is written, and the caller learns of it
// only from the log.
void get_media_line_settings(uint32_t account, MediaLineSettings* lines) {
    const UserSettings* own = user_settings(account);
    if (!lines || !own) {
        LOG_ERROR("param invalid!");
        return;
    }
    const MediaSettings& media = own->media;
    lines->srtp_type = srtp_type_of(media.srtp_mode);
    lines->first_floor_port = static_cast<uint16_t>(own->bfcp.ports.min_port);
    lines->last_floor_port = static_cast<uint16_t>(own->bfcp.ports.max_port);
    lines->encrypted_floor_port = static_cast<uint16_t>(own->bfcp.ports.ulTlsPort);
}

}  // namespace zan
