/*
 * Passes settings and in-call requests to the H.323 stack through its table of entries. Most
 * functions hand their arguments on unchanged and return the stack's answer. The first group does
 * more: it converts addresses and rates, turns away null or oversized input, or folds several
 * switches into one number. The table has to be filled before any of them is called, because the
 * entries aren't tested here.
 */
#include "adapters/protocol/h323_operations.h"

#include <algorithm>
#include <array>

#include "common/log.h"
#include "platform/h323/conversions.h"
#include "platform/h323/stack.h"

namespace zan::signalling {

using h323::stack, h323::to_stack_rate;

uint32_t start_h323(const h323::StartRecord* start) { return stack.H323C_StartH323Stack(start); }

uint32_t set_nat_address(bool on, uint8_t count, const IpAddress* addresses) {
    std::array<h323::StackAddress, 3> converted{};
    // The stack gets at most three addresses, so a count of 4 is refused before anything is
    // written past the array. A null list is refused even with a count of 0.
    if (!addresses || count > converted.size()) {
        LOG_ERROR("invalid param: ucIpv4AddrNum = %d", count);
        return h323::no_stack;
    }
    // Fills the first count places; the others keep their default value. With a count of 2, the
    // third place stays empty.
    std::transform(addresses, addresses + count, converted.begin(), h323::to_stack);
    return stack.H323C_SetStaticNATAddress(on, count, converted.data());
}

uint32_t set_h323_local_address(uint32_t ipv4_count, const h323::Ipv4Host* ipv4, uint32_t ipv6_count,
                                const h323::Ipv6Host* ipv6) {
    // Each count belongs to the list right after it. Neither is compared with the list here, so
    // the caller has to keep them in step.
    return stack.H323C_SetLocalAddr(ipv4_count, ipv4, ipv6_count, ipv6);
}

uint32_t set_gatekeeper(const char* address, uint16_t port) {
    // A gatekeeper can't be cleared by passing null: the call ends here and the stack isn't told
    // anything.
    if (!address) return h323::no_stack;
    const h323::Gatekeeper gatekeeper = h323::gatekeeper_at(address, port);
    // The record is local, so its address is good only until this call returns.
    return stack.H323C_SetGKAddress(&gatekeeper);
}

uint32_t set_h323_fast_start(bool fast_start, bool tunnelling, bool video_fast_start) {
    enum Mode : uint32_t { neither = 0, fast = 1, fast_with_video = 2, only_tunnelling = 3 };
    constexpr uint32_t fast_start_parameter = 11;
    // Tunnelling decides first: without it the mode is 0, whatever the other two switches say.
    // With it, no fast start gives 3, fast start gives 1, and fast start with video gives 2. Video
    // alone changes nothing, so (false, true, true) still gives 3.
    const Mode mode = !tunnelling ? neither : !fast_start ? only_tunnelling : video_fast_start ? fast_with_video : fast;
    return stack.H323C_SetSubCfgParam(fast_start_parameter, mode);
}

uint32_t set_terminal_type(uint32_t type) {
    constexpr uint32_t terminal_type_parameter = 13;
    // Uses the same entry as the fast start mode; only the parameter number tells the two settings
    // apart.
    return stack.H323C_SetSubCfgParam(terminal_type_parameter, type);
}

// Callers give kbit/s, and to_stack_rate turns that into the stack's own unit. A rate that skips
// this step would be misread.
uint32_t set_max_bandwidth(uint32_t bandwidth) { return stack.H323C_SetMaxBandWidth(to_stack_rate(bandwidth)); }

uint32_t tell_flow_control(uint32_t connection, uint32_t channel_type, uint32_t rate) {
    // The rate is converted as in set_max_bandwidth, while the connection and the channel type
    // pass unchanged.
    return stack.H323C_SendFlowCtrlIndication(connection, channel_type, to_stack_rate(rate));
}

// ---- Handed on as they are

uint32_t set_h323_signal_port(uint32_t q931, uint32_t h245, uint32_t ras) {
    return stack.H323C_SetH323SignalPort(q931, h245, ras);
}
uint32_t set_dtmf_mode(uint32_t mode, uint32_t value) { return stack.H323C_SetDTMFMode(mode, value); }
uint32_t set_stack_version(uint32_t ipv4) { return stack.H323C_SetStackVersion(ipv4); }
uint32_t set_ras_parameters(uint32_t time_to_live, uint32_t interval) {
    return stack.H323C_SetRasParam(time_to_live, interval);
}
uint32_t set_h235_policy(uint32_t policy) {
    // Stored before the stack is asked, so the new policy stays in the table even if the stack
    // answers with an error.
    stack.h235_policy = policy;  // goes with every offer too
    return stack.H323C_SetH235Policy(policy);
}
uint32_t set_snp(bool on) { return stack.H323C_SetSNP(on); }
uint32_t set_keda_switch(bool on) { return stack.H323C_SetKedaSwtich(on); }
uint32_t set_site_name(const char* name) { return stack.H323C_SetSiteName(name); }
uint32_t set_product_info(const char* product, const char* version, const char* endpoint) {
    return stack.H323C_SetProductInfo(product, version, endpoint);
}
uint32_t set_h323_user_info(const h323::User* user) { return stack.H323C_SetUserInfo(user); }
uint32_t set_h460(bool on) { return stack.H323C_SetH460Param(on); }
uint32_t set_polycom_presentation_mode(bool on) { return stack.H323C_SetPolycomAuxMode(on); }
uint32_t set_qos(uint32_t value) { return stack.H323C_SetQosParam(value); }
uint32_t use_remote_bandwidth(bool on) { return stack.H323C_UseRemoteBandWidth(on); }
uint32_t set_q931_keepalive(bool on) { return stack.H323C_SetQ931Keepalive(on); }
uint32_t set_domain_call(bool on) { return stack.H323C_SetDomainCall(on); }
uint32_t set_media_loop(bool allowed, bool answers_by_itself) {
    return stack.H323C_SetMediaLoopParam(allowed, answers_by_itself);
}
uint32_t set_h323_log(bool on) { return stack.H323C_SetH323StackLogEnable(on); }
uint32_t set_signal_log(bool on) { return stack.H323C_SetSignalLog(on); }
uint32_t set_ztem900(bool on) { return stack.H323C_SetZTEM900(on); }
uint32_t send_dtmf(uint32_t connection, uint32_t character) {
    return stack.H323C_SendDTMFNumber(connection, character);
}
uint32_t set_non_standard_end_reason(uint32_t connection, uint32_t reason) {
    return stack.H323C_SetNonStdReasonForDropCall(connection, reason);
}
uint32_t request_loop(uint32_t connection, uint32_t channel_type) {
    return stack.H323C_SendMediaLoopReq(connection, channel_type);
}
uint32_t answer_loop(uint32_t connection, uint32_t channel_type, bool refused) {
    // True means no here, the opposite of `granted` in answer_presentation_request.
    return stack.H323C_SendMediaLoopRsp(connection, channel_type, refused);
}
uint32_t end_loop(uint32_t connection) { return stack.H323C_SendMediaLoopRelease(connection); }

uint32_t send_conference_message(uint32_t connection, std::span<const std::byte> message) {
    // A span has no closing zero, so the length has to go along with the pointer. The stack takes
    // it as 32 bits.
    return stack.H323C_SendH245ConfCtrlMsg(connection, message.data(), static_cast<uint32_t>(message.size()));
}
uint32_t send_file_information(std::span<const std::byte> information) {
    return stack.H323C_ProcessResponseFtpInfo(information.data(), static_cast<uint32_t>(information.size()));
}

}  // namespace zan::signalling
