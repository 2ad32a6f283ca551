#include "service/h323_start.h"

#include <algorithm>

#include "accounts/account_settings.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

void add_address(PA_S_H323_START_CFG& start, uint32_t family, const void* address, size_t size) {
    PA_S_IP_ADDR& entry = start.stLocalIP.astAddr[start.stLocalIP.ucNetAddrNum++];
    entry.enFamily = family;
    std::copy_n(static_cast<const uint8_t*>(address), size, entry.aucAddr);
}

void add_own_addresses(PA_S_H323_START_CFG& start) {
    Ipv4Network ipv4;
    Ipv6Network ipv6;
    CallMainGetIPV4NetInfo(&ipv4);
    CallMainGetIPV6NetInfo(&ipv6);
    if (ipv4.address != 0) add_address(start, 0, &ipv4.address, sizeof ipv4.address);
    if (std::ranges::any_of(ipv6.address, [](uint8_t byte) { return byte != 0; }))
        add_address(start, 1, ipv6.address, sizeof ipv6.address);
    constexpr uint8_t loopback[] = {127, 0, 0, 1};
    if (start.stLocalIP.ucNetAddrNum == 0) add_address(start, 0, loopback, sizeof loopback);
}

}  // namespace

uint32_t CallMainStartH323Stack() {
    const H323AccountSettings* account = CallConfigGetH323Account(0);
    const CallSettings* calls = CallConfigGetCallRegion(0);
    const CALL_S_CFG_H323_PRODUCT_INFO* product = CallConfigGetH323ProductInfo(0);
    if (!account || !calls || !product) return CALL_E_ERR_CONFIG_ERROR;

    PA_SetStackVersion(account->stack_version);
    PA_SetQ931Keepalive(account->q931_keepalive);
    PA_SetProductInfo(product->product_id, product->version_id, product->endpoint_id);

    PA_S_H323_START_CFG start;
    copy_text(start.acAddress, text_of(account->gatekeeper.address));
    start.ulPort = account->gatekeeper.port;
    start.usGKRasPort = static_cast<uint16_t>(account->gatekeeper.port);
    add_own_addresses(start);
    start.usQ931PORT = static_cast<uint16_t>(account->ports.q931_port);
    start.usH245PORT = static_cast<uint16_t>(account->ports.h245_port);
    start.usRASPORT = static_cast<uint16_t>(account->ports.ras_port);
    start.TerminalType = static_cast<uint8_t>(account->terminal_type);
    start.RoundTrip = static_cast<uint8_t>(account->hang_up_after_delay);
    start.ulLocalGKIsUse = account->gatekeeper_inside;
    start.ucGKTTL = static_cast<uint8_t>(account->time_to_live);
    start.ucQuickStart = static_cast<uint8_t>(account->fast_start);
    start.ulH460IsUse = account->h460;
    start.ulIsMiniMCU = account->mcu_inside;
    start.udwRtpDeliverMethod = calls->h323_rtp_deliver_method;
    start.ulMaxBandWidth = calls->max_bandwidth;
    start.ucMaxCallSiteCnt = static_cast<uint8_t>(calls->max_calls.audio);

    const uint32_t started = PA_StartH323Stack(&start);
    if (started != 0) LOG_ERROR("PA_StartH323Stack FAIL: %u", started);
    const uint32_t set = CallAccountSetAllH323Info(0);
    if (set != 0) LOG_ERROR("CallAccountSetAllH323Info FAIL: %u", set);
    return started ? started : set;
}

}  // namespace zan
