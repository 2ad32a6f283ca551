#include "service/h323_start.h"

#include <algorithm>

#include "accounts/account_settings.h"
#include "adapters/protocol/h323_operations.h"
#include "adapters/protocol/local_network.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/h323/conversions.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

void add_address(h323::StartRecord& start, uint32_t family, const void* address, size_t size) {
    IpAddress own{.family = family};
    std::copy_n(static_cast<const uint8_t*>(address), size, own.address);
    start.addresses[start.address_count++] = h323::to_stack(own);
}

void add_own_addresses(h323::StartRecord& start) {
    const uint32_t ipv4 = own_ipv4();
    const Ipv6Address ipv6 = own_ipv6();
    if (ipv4 != 0) add_address(start, 0, &ipv4, sizeof ipv4);
    if (ipv6 != Ipv6Address{}) add_address(start, 1, ipv6.data(), ipv6.size());
    constexpr uint8_t loopback[] = {127, 0, 0, 1};
    if (start.address_count == 0) add_address(start, 0, loopback, sizeof loopback);
}

}  // namespace

Result start_h323_stack() {
    const H323AccountSettings* account = config::h323_account(main_account);
    const CallSettings* calls = config::call_settings_of(main_account);
    const CALL_S_CFG_H323_PRODUCT_INFO* product = config::h323_product(main_account);
    if (!account || !calls || !product) return CALL_E_ERR_CONFIG_ERROR;

    signalling::set_stack_version(account->stack_version);
    signalling::set_q931_keepalive(account->q931_keepalive);
    signalling::set_product_info(product->product_id, product->version_id, product->endpoint_id);

    const auto gatekeeper_port = static_cast<uint16_t>(account->gatekeeper.port);
    h323::StartRecord start;
    start.gatekeeper = h323::gatekeeper_at(text_of(account->gatekeeper.address), gatekeeper_port);
    start.gatekeeper_ras_port = gatekeeper_port;
    add_own_addresses(start);
    start.q931_port = static_cast<uint16_t>(account->ports.q931_port);
    start.h245_port = static_cast<uint16_t>(account->ports.h245_port);
    start.ras_port = static_cast<uint16_t>(account->ports.ras_port);
    start.terminal_type = static_cast<uint8_t>(account->terminal_type);
    start.round_trip = static_cast<uint8_t>(account->hang_up_after_delay);
    start.uses_local_gatekeeper = account->gatekeeper_inside;
    start.gatekeeper_ttl = static_cast<uint8_t>(account->time_to_live);
    start.quick_start = static_cast<uint8_t>(account->fast_start);
    start.uses_h460 = account->h460;
    start.is_mini_mcu = account->mcu_inside;
    start.rtp_deliver_method = calls->h323_rtp_deliver_method;
    start.max_bandwidth = h323::to_stack_rate(calls->max_bandwidth);
    start.max_call_sites = static_cast<uint8_t>(calls->max_calls.audio);

    const uint32_t started = signalling::start_h323(&start);
    if (started != 0) LOG_ERROR("PA_StartH323Stack FAIL: %u", started);
    const uint32_t set = hand_over_to_h323(0);
    if (set != 0) LOG_ERROR("CallAccountSetAllH323Info FAIL: %u", set);
    return started ? started : set;
}

}  // namespace zan
