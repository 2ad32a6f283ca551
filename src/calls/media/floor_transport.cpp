// Where an account leaves it open how the right to present is passed, a far end that refuses one way is offered the
// next: datagrams, an encrypted stream, one in clear.

#include "calls/changes/modify_call.h"
#include "calls/media/negotiation.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

void offer_other_floor_transport(Call& call) {
    constexpr uint32_t automatic = 0;
    uint32_t configured = 0, mode = automatic;
    config::get_bfcp_tls(call.account, &configured, &mode);
    const CallSettings* settings = config::call_settings_of(call.account);
    // Only datagrams pass the firewall's tunnel.
    if (mode != automatic || !settings || is_in_the_way(settings->firewall)) return;

    uint32_t& transport = call.media.capabilities.bfcp.ulTransport;
    if (transport == FloorOffer::stream) return;  // that was the last one
    transport = transport == FloorOffer::tls ? FloorOffer::stream : FloorOffer::tls;
    LOG_INFO("the right to present is offered over transport %u, callID:0x%x", transport, call.id);
    change_soon(call, renegotiate);
}

}  // namespace zan
