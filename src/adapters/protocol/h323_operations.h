// What only the H.323 stack can do. Without one, all this answers 1. Rates are kbit/s.
#pragma once

#include <cstdint>
#include <span>

#include "platform/h323/stack_records.h"
#include "platform/signalling/signalling_records.h"

namespace zan::signalling {

// ---- Start, addresses, settings
uint32_t start_h323(const h323::StartRecord* start);
// The list must not be null, even when `on` is false or the count is 0. Either mistake, null or
// more than three, is logged and answered without asking the stack.
uint32_t set_nat_address(bool on, uint8_t count, const IpAddress* addresses);  // 3 at most
// Each count tells how many records its own list holds.
uint32_t set_h323_local_address(uint32_t ipv4_count, const h323::Ipv4Host* ipv4, uint32_t ipv6_count,
                                const h323::Ipv6Host* ipv6);
// A null address is refused.
uint32_t set_gatekeeper(const char* address, uint16_t port);
uint32_t set_h323_signal_port(uint32_t q931, uint32_t h245, uint32_t ras);
uint32_t set_max_bandwidth(uint32_t bandwidth);
uint32_t set_dtmf_mode(uint32_t mode, uint32_t value);
uint32_t set_stack_version(uint32_t ipv4);
uint32_t set_ras_parameters(uint32_t time_to_live, uint32_t interval);
// The policy is also remembered for later offers, so it should be set before the calls that are to
// use it.
uint32_t set_h235_policy(uint32_t policy);
uint32_t set_snp(bool on);
uint32_t set_keda_switch(bool on);
uint32_t set_site_name(const char* name);
uint32_t set_product_info(const char* product, const char* version, const char* endpoint);
uint32_t set_h323_user_info(const h323::User* user);
uint32_t set_h460(bool on);
uint32_t set_polycom_presentation_mode(bool on);
uint32_t set_qos(uint32_t value);
uint32_t use_remote_bandwidth(bool on);
uint32_t set_q931_keepalive(bool on);
uint32_t set_domain_call(bool on);
// The three switches become one mode. Without tunnelling the other two have no effect; without
// fast start the video switch has none.
uint32_t set_h323_fast_start(bool fast_start, bool tunnelling, bool video_fast_start);
uint32_t set_terminal_type(uint32_t type);
uint32_t set_media_loop(bool allowed, bool answers_by_itself);
uint32_t set_h323_log(bool on);
uint32_t set_signal_log(bool on);
uint32_t set_ztem900(bool on);

// ---- In a call
uint32_t send_dtmf(uint32_t connection, uint32_t character);
// The rate is in kbit/s like the others and is converted on the way to the stack.
uint32_t tell_flow_control(uint32_t connection, uint32_t channel_type, uint32_t rate);
uint32_t set_non_standard_end_reason(uint32_t connection, uint32_t reason);
// The far end leads a stream back to this side.
uint32_t request_loop(uint32_t connection, uint32_t channel_type);
// Pass true to turn the request down and false to agree.
uint32_t answer_loop(uint32_t connection, uint32_t channel_type, bool refused);
uint32_t end_loop(uint32_t connection);
// Between the conference controls of the two sides.
uint32_t send_conference_message(uint32_t connection, std::span<const std::byte> message);
// Takes no connection, unlike its neighbours, so it isn't bound to one call.
uint32_t send_file_information(std::span<const std::byte> information);

}  // namespace zan::signalling
