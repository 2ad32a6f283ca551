// The SIP stack: registers lines, places and takes calls, subscribes and sends messages, over UDP, TCP and TLS.
//
// For the call thread; only sip::random_number and the text helpers may be called from anywhere. A result is 0 or one
// of sip::Error. What a peer or server answers arrives later as one of the SignallingEvents, on the call thread too and
// never from inside the operation that caused it; only questions, and events of channels, come at once. Whoever hears
// one may call any operation.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/media/channel_record.h"
#include "platform/sip/sip_records.h"

namespace zan {

class TextPage;

namespace sip {

enum Error : uint32_t {
    done = 0,
    no_record = 0x8002301,
    bad_text = 0x8002302,  // can't be called, or stand in a header
    no_connection = 0x8002305,
    not_built = 0x8002307,
    wrong_state = 0x8002308,  // the connection has no such thing to answer, or is busy with another
    no_line = 0x8002309,
    no_server = 0x800230A,
    no_subscription = 0x800230C,
    port_in_use = 0x8002317,
    bad_certificate = 0x8002318,
    no_address = 0x8002319,  // the stack listens nowhere
    not_running = 0x800231A,
    too_many = 0x8002322,
    no_common_media = 0x8002327,
};

// ---- Start and stop
uint32_t start(const SipStartSettings* config);
uint32_t stop();
uint32_t restart(const SipStartSettings* config);
bool waits_for_others();  // of others to our requests
// Binds the ports of the stack again; a record without an address gives them up. `rebind`: also when nothing changed.
uint32_t set_local_address(uint32_t account, const LocalAddress* address, uint32_t rebind);

// Lines, calls and subscriptions, for whoever looks for a fault.
uint32_t print_state(TextPage& page);

// ---- Lines
uint32_t set_account(uint32_t account, const SipAccount* record, uint32_t rebuild);
uint32_t set_signalling_abilities(uint32_t account, const SipSignallingAbilities* record);
uint32_t set_signalling_manner(uint32_t account, const SipSignallingManner* record);
uint32_t set_server_choice(uint32_t account, const SipServerChoice* record);
uint32_t update_registration_settings(uint32_t account);
uint32_t register_line(uint32_t account);
uint32_t unregister_line(uint32_t account, uint32_t force);
uint32_t shut_line_down(uint32_t account);
// State: 0 and 4 not registered, 1 registering, 2 registered, 3 deregistering. Either may be null.
uint32_t get_registration_state(uint32_t account, uint32_t* state, uint32_t* server_index);
uint32_t refresh_registration_soon(uint32_t account);
uint32_t get_refresh_flag(uint32_t account, uint8_t* flag);
uint32_t start_refreshing_registration(uint32_t account);
uint32_t stop_refreshing_registration(uint32_t account);
uint32_t register_to_test_server_link(uint32_t server_index);
uint32_t get_current_server(uint32_t account, SipCurrentServer* server);
uint32_t get_server_addresses(uint32_t account, IpAddress* addresses, uint32_t* count);  // room for 10
uint32_t close_unfinished_connections();
uint32_t clear_dns_cache();

// ---- Subscriptions: `parameter` is the line for event 9, a text for events 1, 10 and 16, else unused
uint32_t subscribe(uint32_t account, uint32_t event, const void* parameter);
uint32_t ask_event_by_info(uint32_t account, uint32_t event, const void* parameter);
uint32_t unsubscribe(uint32_t account, uint32_t event, uint32_t force, const void* parameter);
uint32_t pause_subscription(uint32_t account, uint32_t event, const void* parameter);
uint32_t subscribe_again(uint32_t account);
uint32_t forget_all_subscriptions(uint32_t account);
uint32_t forget_subscription_list(uint32_t account);
uint32_t get_subscription_state(uint32_t account, uint32_t event, uint32_t* state);
uint32_t get_line_seize_state(uint32_t account, uint32_t event, uint32_t line, uint32_t* state);

// ---- Calls out
uint32_t create_connection(uint32_t call, uint32_t account, uint32_t* connection);
uint32_t set_call_of_connection(uint32_t connection, uint32_t call);
uint32_t set_offered_capabilities(uint32_t connection, const MediaOffer& offer, uint32_t new_srtp_key);
uint32_t set_extra_body(uint32_t connection, const SipExtraBody* body);
uint32_t start_connection(uint32_t connection, const CallDestination* start);

// ---- Calls in
uint32_t alert_connection(uint32_t connection, uint32_t call, uint32_t queued, const char* text);
uint32_t accept_connection(uint32_t call, uint32_t connection);
uint32_t divert_connection(uint32_t connection, const char* number, uint32_t type);

// This side has had enough, whatever state the call is in: call control hears no more of it. A caller who still waits
// for an answer gets `refusal`.
uint32_t hang_up(uint32_t connection, uint32_t refusal);

// ---- In a call
uint32_t modify_connection(uint32_t connection, uint32_t aim);
uint32_t accept_modification(uint32_t connection);
uint32_t reject_modification(uint32_t connection, uint32_t reason);
uint32_t transfer_connection(uint32_t connection, uint32_t account, const TransferInfo* transfer);
uint32_t accept_transfer(uint32_t connection);
uint32_t reject_transfer(uint32_t connection);
uint32_t open_channels(uint32_t connection);
uint32_t close_channels(uint32_t connection);
uint32_t record_connection(uint32_t connection, uint32_t stop);
uint32_t request_key_frame(uint32_t connection, uint32_t media_type);
uint32_t send_qos_info(uint32_t connection, const char* xml);
uint32_t send_text(uint32_t connection, const ContentType* type, const char* text);
uint32_t send_microphone_mute_state(uint32_t connection, uint32_t state);
uint32_t report_conference_ability(uint32_t connection, uint32_t value);
uint32_t request_conference_information(uint32_t connection);  // answered by SignallingEvents

// ---- What is known of a call
uint32_t connection_exists(uint32_t connection);
uint32_t get_local_address_of_connection(uint32_t connection, char* text, uint32_t size);
uint32_t get_video_orientation(uint32_t connection, uint32_t* orientation);

// ---- Conference servers: lines of text
// Outside of calls, to a number on the line's server. `refusal` is 0, or the status with which it ended.
using OnConferenceAnswer = std::function<void(uint32_t refusal, const std::string& text)>;
uint32_t ask_conference_server(uint32_t account, const std::string& server, const std::string& text,
                               OnConferenceAnswer on_answer);
uint32_t tell_conference_server(uint32_t connection, const std::string& text);  // in a call with it
uint32_t get_local_address_of_account(uint32_t account, char* text, uint32_t size);

// ---- The right to present
uint32_t close_presentation_channel(uint32_t connection);
uint32_t request_presentation_token(uint32_t connection);
uint32_t release_presentation_token(uint32_t connection);

// ---- Settings of the stack
uint32_t set_stack_settings(const SipStackSettings* settings);
uint32_t set_user_agent(const char* text);
uint32_t set_dscp(uint32_t dscp);
uint32_t set_attack_prevention(uint32_t on);
uint32_t set_trusted_addresses(const IpAddress* addresses, uint32_t count);
uint32_t set_early_channels(uint32_t on);
uint32_t set_codec_choice(uint32_t mode);  // 0: the far end's order of codecs wins
uint32_t drop_unused_media_lines(uint32_t on);
uint32_t set_lenient_session_timer(uint32_t on);
uint32_t set_strict_cseq(uint32_t on);
uint32_t set_networking_environment(uint32_t environment);
uint32_t set_tunnel(uint32_t on);
uint32_t set_stg_mode(uint32_t mode);
uint32_t set_notify_180_instead(uint32_t on);
uint32_t set_vcom_tick_time(uint32_t time);

// TLS. Certificates are files; a password is copied.
uint32_t set_tls_root_certificate(const char* path);
uint32_t set_tls_server_certificate(const char* path);
uint32_t set_tls_server_key(const char* path);
uint32_t set_tls_server_key_password(const char* password);
uint32_t set_tls_version(uint32_t client_mask, uint32_t server_mask);  // 1 TLS 1.0, 2 TLS 1.1, 4 TLS 1.2 and later
uint32_t set_tls_anonymous(uint32_t on);                               // 1: any certificate will do
uint32_t set_cipher_list(const uint32_t* ciphers, uint32_t count);
uint32_t add_cipher_list(const uint32_t* ciphers, uint32_t count);

// Encrypted media.
uint32_t set_srtp_type(uint32_t type);  // 0 none, 1 required, 2 optional
uint32_t set_srtp_suite(uint32_t suite, uint32_t on);
uint32_t forget_srtp_suites();
uint32_t set_srtp_mki(uint32_t on);
uint32_t set_srtp_keys_only_over_tls(uint32_t on);  // keys only over TLS

// Media lines.
uint32_t set_audio_fec(uint32_t on);
uint32_t set_video_fec(uint32_t fec, uint32_t is_presentation);
uint32_t set_video_arq(uint32_t on, uint32_t svc);
uint32_t set_presentation_arq(uint32_t on);
uint32_t set_video_sec_versions(uint32_t v1, uint32_t v2, uint32_t v3);
uint32_t set_presentation_sec_versions(uint32_t v1, uint32_t v2, uint32_t v3);
uint32_t set_video_bandwidth_includes_audio(uint32_t on);

// The channel of the right to present.
uint32_t set_bfcp_settings(uint32_t account, const SipBfcpSettings* settings);
uint32_t set_bfcp_tls_parameters(const void* parameters);
uint32_t set_bfcp_local_address(uint32_t account, const LocalAddress* address);
uint32_t set_bfcp_dscp(uint32_t dscp);

// ---- Numbers and addresses
uint32_t random_number();
uint32_t parse_host_port(const char* text, HostPort* parts);
std::string uri_of_number(uint32_t account, std::string_view number);  // empty: it can't be called
uint32_t account_of_uri(const char* uri, char* user, uint32_t size);
const char* masked_number(const char* number, char* buffer, uint32_t size);  // the middle masked

}  // namespace sip

}  // namespace zan
