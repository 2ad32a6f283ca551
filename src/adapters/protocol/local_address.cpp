// Where the accounts listen: in the network that the host is in, at the ports of their settings.
#include <algorithm>

#include "adapters/protocol/local_network.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

void get_local_address(uint32_t account, LocalAddress* address) {
    const SipAccountSettings* main_account = config::sip_account(0);
    if (!address || !main_account) {
        LOG_ERROR("param is null");
        return;
    }
    address->ipv4 = own_ipv4();
    address->has_ipv4 = address->ipv4 != 0;
    const Ipv6Address ipv6 = own_ipv6();
    address->has_ipv6 = ipv6 != Ipv6Address{};
    std::ranges::copy(ipv6, address->ipv6);

    // All accounts share the ports of the first.
    const SipSettings& sip = main_account->sip;
    address->port = static_cast<uint16_t>(sip.port);
    address->tls_port = static_cast<uint16_t>(sip.tls_port);
    address->all_zero_address = config::uses_all_zero_address(account);
    address->port_adaptive = sip.listen_port_adaptive;
    address->tls_port_set = sip.tls_port_set;
    address->tcp_listen = sip.tcp_listen;
}

}  // namespace zan
