#include "settings/stack_settings.h"

#include <arpa/inet.h>

#include <algorithm>
#include <cstring>

#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/crypto/crypto.h"
#include "settings/media_steps.h"

namespace zan {

CALL_S_CFG_BFCP_TLS clear_bfcp_tls(const BfcpSettings& bfcp) {
    CALL_S_CFG_BFCP_TLS tls = bfcp.tls;
    std::string server = reveal(bfcp.tls.srv_private_kfile_pw, bfcp.server_password_key);
    std::string client = reveal(bfcp.tls.clt_private_kfile_pw, bfcp.client_password_key);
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
    crypto::wipe({reinterpret_cast<uint8_t*>(&tls), sizeof(tls)});
    return 0;
}

void config::get_local_address(uint32_t account, LocalAddress* address) {
    const SipAccountSettings* main_account = sip_account(0);
    if (!address || !main_account) {
        LOG_ERROR("param is null");
        return;
    }
    Ipv4Network ipv4;
    get_ipv4_network(&ipv4);
    address->has_ipv4 = ipv4.address != 0;
    address->ipv4 = ipv4.address;

    Ipv6Network ipv6;
    get_ipv6_network(&ipv6);
    address->has_ipv6 = std::ranges::any_of(ipv6.address, [](uint8_t byte) { return byte != 0; });
    std::ranges::copy(ipv6.address, address->ipv6);

    // All accounts share the ports of the first.
    const SipSettings& sip = main_account->sip;
    address->udp_port = address->tcp_port = static_cast<uint16_t>(sip.port);
    address->tls_port = static_cast<uint16_t>(sip.tls_port);
    address->all_zero_address = uses_all_zero_address(account);
    address->port_adaptive = sip.listen_port_adaptive;
    address->tls_port_set = sip.tls_port_set;
    address->tcp_listen = sip.tcp_listen;
}

void config::get_media_line_settings(uint32_t account, MediaLineSettings* lines) {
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
