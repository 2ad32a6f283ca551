// Who the settings speak to. In these tests they only write down what they hear, and answer what a test wants.

#include <cstring>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/subscriptions.h"
#include "adapters/media/media_adapter.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_table.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "calls/windows/windows.h"
#include "config/owners.h"
#include "network/network_changes.h"
#include "platform/http/http.h"
#include "platform/media/media_api.h"
#include "service_rights/service_rights.h"

namespace zan {

namespace test {

namespace {

// Takes the place of the accounts, calls, network, stacks and engine that the settings call.
// Nearly all functions end in hear, which adds a line with the name and arguments to one shared
// list and returns the answer a test has stored under that name, or 0. The HEARS macros write such
// functions from a name and its parameter types; those that must fill a record, or leave something
// out, are written by hand. The list, the answers and the registration last until forget_answers,
// so each fixture calls it in SetUp.
std::vector<std::string> calls;
std::map<std::string, uint32_t> answers;
// One state for all accounts and both protocols: a test can't have one account registered and
// another not.
RegistrationState registration{};

// The quotes tell an empty text, shown as "", from a null pointer, shown as none.
std::string shown(const char* text) { return text ? '"' + std::string(text) + '"' : "none"; }
// An address differs from run to run, so the line says only whether there was one.
std::string shown(const void* pointer) { return pointer ? "..." : "none"; }

// Takes what the two overloads above don't match exactly. Other pointers are cast to const void*
// and so reach the second one; without the cast they would come back here without end.
template <typename T>
std::string shown(const T& argument) {
    if constexpr (std::is_pointer_v<T>) {
        return shown(static_cast<const void*>(argument));
    } else if constexpr (std::is_enum_v<T>) {
        // Enums are shown as their number, which is why SubscribedEvent appears as 7 or 14 in the
        // expected texts.
        return std::to_string(as_number(argument));
    } else if constexpr (std::is_class_v<T>) {
        // std::to_string has no form for a record. With if constexpr that last branch isn't even
        // compiled for one.
        return "...";
    } else {
        // A bool is shown as 1 or 0, not as a word.
        return std::to_string(argument);
    }
}

// Writes down the call before looking for an answer, so a call that is told to fail is heard too.
template <typename... Arguments>
uint32_t hear(const char* name, const Arguments&... arguments) {
    // Puts a space before each argument: register_again with 0 and 0 becomes "register_again 0 0".
    // Without arguments the bare name is left.
    calls.push_back((name + ... + (" " + shown(arguments))));
    // Looked up by name alone, so one answer holds for all accounts and arguments.
    const auto answer = answers.find(name);
    return answer == answers.end() ? 0 : answer->second;
}

}  // namespace

// Joins the lines with "; " and empties the list. A second look straight after the first gives "".
std::string heard() {
    std::string all;
    for (const std::string& call : calls) all += (all.empty() ? "" : "; ") + call;
    calls.clear();
    return all;
}

// A later answer replaces the earlier one. The name must be spelled as hear gets it, with sip:: or
// engine:: where the macro has it; a wrong spelling is stored but changes nothing.
void answer(const std::string& name, uint32_t result) { answers[name] = result; }

// Tells nobody. The settings notice the new state when they next ask for it.
void set_registration(RegistrationState state) { registration = state; }

media::AudioAbilities sound;
media::VideoAbilities video;

// Leaves sound and video as they are, so a test that depends on them has to fill them itself.
void forget_answers() {
    calls.clear();
    answers.clear();
    registration = {};
}

}  // namespace test

using test::hear;

// Answers as the function that it stands in for.
template <typename Answer, typename... Arguments>
Answer stand_in(const char* name, const Arguments&... arguments) {
    // The cast gives 0 the meaning of the real type: success for a Result, but false for a bool.
    // So "all others answer 0" means that nobody is logged in and no account is idle unless a test
    // says otherwise.
    return static_cast<Answer>(hear(name, arguments...));
}

// decltype takes the return type from the declaration in the header, so a function that isn't
// declared there doesn't compile. #name gives the text under which the call is heard and answered.
#define HEARS0(name) \
    auto name() -> decltype(name()) { return stand_in<decltype(name())>(#name); }
// The parameter types must be those of the header. In a name without a namespace, a type that
// merely converts would define another overload, and the real function would be missing when
// linking.
#define HEARS1(name, A) \
    auto name(A a) -> decltype(name(a)) { return stand_in<decltype(name(a))>(#name, a); }
#define HEARS2(name, A, B) \
    auto name(A a, B b) -> decltype(name(a, b)) { return stand_in<decltype(name(a, b))>(#name, a, b); }
// Three parameters are the most a macro takes; sip::unsubscribe has five and is written out below.
#define HEARS3(name, A, B, C) \
    auto name(A a, B b, C c) -> decltype(name(a, b, c)) { return stand_in<decltype(name(a, b, c))>(#name, a, b, c); }

// Written by hand because it fills a record, which a macro can't. It doesn't call hear, so asking
// the engine leaves no line in heard().
Result media::get_audio_capabilities(media::AudioAbilities* abilities) {
    *abilities = test::sound;
    return 0;
}
Result media::get_video_capabilities(media::VideoAbilities* abilities) {
    *abilities = test::video;
    return 0;
}
// Fails without touching the record: in these tests there are no abilities for a second video.
Result media::get_second_video_capabilities(media::SecondVideoAbilities*) { return 1; }

// Like the other questions about the registration, this isn't written down, so tests needn't list
// how often the settings ask.
Result get_registration_state(uint32_t, Protocol, RegistrationState* state) {
    *state = test::registration;
    return 0;
}
// Reads the same state as is_registered, so the two can't both be true. In any state between them
// both are false.
bool is_logged_out(uint32_t, Protocol) { return test::registration == RegistrationState::unregistered; }
// Stays silent, so no expected text shows that the settings have called it.
void follow_wish_later(uint32_t, Protocol) {}
void listens_at_port(uint32_t account, uint32_t port) { hear("listens_at_port", account, port); }
bool is_registered(uint32_t) { return test::registration == RegistrationState::registered; }
void refresh_subscriptions_later(uint32_t account) { hear("refresh_subscriptions_later", account); }
uint32_t h235_policy_of(uint32_t policy) { return policy; }
// Leaves out the source location, which would change the expected text whenever a line moves in
// the calling file.
void tell_service_rights(uint32_t account, std::source_location) { hear("tell_service_rights", account); }
// The same address on each machine, so no test depends on the network it runs in.
uint32_t own_ipv4() { return 0x0100007F; }
Ipv6Address own_ipv6() { return {}; }

// The accounts.
HEARS3(subscribe_later, uint32_t, SubscribedEvent, SubscribeMethod)
HEARS2(check_server, uint32_t, Protocol)
HEARS2(get_sip_account, uint32_t, SipAccount*)
HEARS2(get_sip_server_choice, uint32_t, SipServerChoice*)
HEARS1(rights_are_being_written, uint32_t)
HEARS2(register_again, uint32_t, Protocol)
HEARS2(hand_over_to_sip, uint32_t, bool)
HEARS3(subscribe, uint32_t, SubscribedEvent, SubscribeMethod)

// Running calls.
HEARS1(account_is_idle, uint32_t)
HEARS1(hand_over_media_settings, uint32_t)
HEARS0(follow_presentation_policy)
HEARS0(all_calls_free)
HEARS1(other_accounts_have_calls, uint32_t)
HEARS1(set_mos_time, uint32_t)
HEARS1(set_qos_settings, uint32_t)
HEARS1(choose_camera, DeviceNumber)
HEARS2(set_rendering, uint32_t, const call_s_video_render_info*)

// The network.
HEARS1(on_network_changed, const CALL_S_CFG_NET_ADDRESS*)
HEARS2(listen_on_local_address, uint32_t, bool)

// The SIP stack.
HEARS2(sip::set_local_address, const LocalAddress*, bool)
HEARS1(sip::is_port_taken, uint16_t)
HEARS1(sip::set_floor_dscp, uint32_t)
HEARS1(sip::set_dscp, uint32_t)
HEARS0(sip::forget_srtp_suites)
HEARS0(sip::clear_dns_cache)
HEARS1(sip::drop_unused_media_lines, bool)
HEARS1(sip::set_srtp_keys_only_over_tls, bool)
HEARS1(sip::set_lenient_session_timer, bool)
HEARS3(sip::set_account, uint32_t, const SipAccount*, bool)
HEARS1(sip::set_floor_certificates, const FloorCertificates*)
HEARS1(sip::set_codec_choice, uint32_t)
HEARS2(sip::set_trusted_addresses, const IpAddress*, uint32_t)
HEARS1(sip::set_notify_180_instead, bool)
HEARS1(sip::set_early_channels, bool)
HEARS1(sip::take_next_registration_as_refresh, uint32_t)
HEARS2(sip::set_server_choice, uint32_t, const SipServerChoice*)
HEARS1(sip::set_session_timer, const SessionTimerSettings&)
HEARS1(sip::set_repetition, const RepetitionTimes&)
HEARS2(sip::set_srtp_suite, uint32_t, bool)
HEARS1(sip::set_srtp_type, uint32_t)
HEARS1(sip::set_srtp_mki, bool)
HEARS1(sip::set_strict_cseq, bool)
HEARS1(sip::set_tls_anonymous, bool)
HEARS1(sip::set_tls_root_certificate, const char*)
HEARS1(sip::set_tls_server_certificate, const char*)
HEARS1(sip::set_tls_server_key, const char*)
HEARS1(sip::set_tls_server_key_password, const char*)
HEARS2(sip::set_tls_version, uint32_t, uint32_t)
HEARS1(sip::set_user_agent, const char*)
Result sip::unsubscribe(uint32_t account, SubscribedEvent event, bool force, const char*, uint32_t) {
    // Only the first three arguments are written down: "sip::unsubscribe 0 7 1" is the account,
    // the event and the force flag. A test can't see the other two.
    return stand_in<Result>("sip::unsubscribe", account, event, force);
}
// A list of ciphers appears as "..." with its count behind it, so tests can check how many were
// given but not which.
HEARS2(sip::add_cipher_list, const uint32_t*, uint32_t)
HEARS2(sip::set_cipher_list, const uint32_t*, uint32_t)

// The H.323 stack.
HEARS2(signalling::set_dtmf_mode, uint32_t, uint32_t)
HEARS1(signalling::set_domain_call, bool)
HEARS2(signalling::set_gatekeeper, const char*, uint16_t)
HEARS1(signalling::set_h235_policy, uint32_t)
HEARS3(signalling::set_h323_fast_start, bool, bool, bool)
HEARS3(signalling::set_h323_signal_port, uint32_t, uint32_t, uint32_t)
HEARS1(signalling::set_h323_log, bool)
HEARS1(signalling::set_h460, bool)
HEARS1(signalling::set_keda_switch, bool)
HEARS1(signalling::set_max_bandwidth, uint32_t)
HEARS2(signalling::set_media_loop, bool, bool)
HEARS1(signalling::set_polycom_presentation_mode, bool)
HEARS3(signalling::set_product_info, const char*, const char*, const char*)
HEARS1(signalling::set_q931_keepalive, bool)
HEARS1(signalling::set_qos, uint32_t)
HEARS2(signalling::set_ras_parameters, uint32_t, uint32_t)
HEARS1(signalling::set_snp, bool)
HEARS1(signalling::set_site_name, const char*)
HEARS1(signalling::set_stack_version, uint32_t)
HEARS3(signalling::set_nat_address, bool, uint8_t, const IpAddress*)
HEARS1(signalling::set_terminal_type, uint32_t)
HEARS1(signalling::set_ztem900, bool)
HEARS1(signalling::use_remote_bandwidth, bool)

// The media engine.
HEARS1(media::set_audio_route, uint32_t)
HEARS3(media::set_jitter_buffer, uint32_t, uint32_t, uint32_t)
HEARS2(engine::set_arq_latency, uint32_t, uint32_t)
HEARS3(engine::set_anr_aec_agc, uint32_t, bool, bool)
HEARS1(engine::set_audio_dscp, uint32_t)
HEARS1(engine::set_data_capture, void*)
HEARS1(engine::set_forced_key_frames, bool)
HEARS1(engine::choose_microphone, DeviceNumber)
HEARS1(engine::set_loose_ports, bool)
HEARS1(engine::choose_loudspeaker, DeviceNumber)
HEARS2(engine::set_audio_ports, uint32_t, uint32_t)
HEARS1(engine::set_rtp_keep_alive_interval, uint32_t)
HEARS1(engine::set_tone_parameters, const CALL_S_CFG_SIGNAL_VALUE*)
HEARS2(engine::set_video_ars, const CALL_S_CFG_ARS*, uint32_t)
HEARS3(engine::set_capture_rotation, uint32_t, DeviceNumber, uint32_t)
HEARS2(engine::set_video_dscp, uint32_t, uint32_t)
HEARS1(engine::set_video_fec_rate, const CALL_S_CFG_FEC_RATE*)
HEARS1(engine::set_capture_file, const char*)
HEARS2(engine::set_video_key_frame_interval, uint32_t, uint32_t)
HEARS1(engine::set_video_mtu, uint32_t)
HEARS2(engine::set_video_net_loss_rate, uint32_t, uint32_t)
HEARS3(engine::set_video_ports, uint32_t, uint32_t, uint32_t)
HEARS1(engine::set_voice_value, const CALL_S_CFG_VOICE_VALUE*)
HEARS1(engine::set_loose_addresses, bool)

// The client.

// The portal and its rights.
HEARS0(is_logged_in)
HEARS2(on_right_changed, uint32_t, ServiceRight)
namespace http {
// The namespace is opened around these instead of standing in the name, so they are heard and
// answered as use_ciphers and add_ciphers, without http:: in front.
HEARS2(use_ciphers, const uint32_t*, uint32_t)
HEARS2(add_ciphers, const uint32_t*, uint32_t)
}  // namespace http

}  // namespace zan
