// The SIP stack: registers lines, places and takes calls, subscribes and sends messages, over UDP, TCP and TLS.
//
// For the call thread; only sip::random_number and the text helpers may be called from anywhere. A result is 0 or one
// of sip::Error. What a peer or server answers arrives later as one of the SignallingEvents, on the call thread too and
// never from inside the operation that caused it; only questions, and events of channels, come at once. Whoever hears
// one may call any operation.
#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "common/result.h"
#include "platform/media/channel_record.h"
#include "platform/signalling/partner.h"
#include "platform/signalling/subscribed_event.h"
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
Result start(const SipStartSettings* config);
Result stop();
Result restart(const SipStartSettings* config);
bool waits_for_others();     // to answer our requests, or to confirm a call that is to end
bool waits_for_farewells();  // above all that who has logged out isn't called here any more
void say_farewells_again();  // which a server hasn't heard yet: it may hear us by now
// Binds the ports of the stack again; a record without an address gives them up. `rebind`: also when nothing changed.
// Refused when none of its addresses can be used; then everything stays as it was.
Result set_local_address(const LocalAddress* address, bool rebind);
bool is_port_taken(uint16_t port);             // by another program, where the stack listens
bool is_reached_at(const IpAddress& address);  // true for the one that is no address

// Lines, calls and subscriptions, for whoever looks for a fault.
Result print_state(TextPage& page);

// ---- Lines
Result set_account(uint32_t account, const SipAccount* record, bool rebuild);
Result set_signalling_abilities(uint32_t account, const SipSignallingAbilities* record);
Result set_signalling_manner(uint32_t account, const SipSignallingManner* record);
Result set_server_choice(uint32_t account, const SipServerChoice* record);
Result update_registration_settings(uint32_t account);
Result register_line(uint32_t account);
Result unregister_line(uint32_t account, bool force);
Result shut_line_down(uint32_t account);
// Either may be null.
Result get_registration_state(uint32_t account, RegistrationState* state, uint32_t* server_index);
Result take_next_registration_as_refresh(uint32_t account);  // of a line that is registered: nobody hears of it
bool only_refreshes_registration(uint32_t account);
bool may_have_line(uint32_t account);      // a server: it was told, and has neither refused nor forgotten it
bool is_refused(uint32_t account);         // with the password that it has: once more, and the server may lock it
bool tries_to_register(uint32_t account);  // again: a server has failed, and may still send it calls
void network_has_gone();                   // and stays away: nobody is reached at his line
void hurry_waiting_lines();                // those that failed may find their servers now
void expect_missed_news();                 // the others ask for it as soon as they have registered again
Result start_refreshing_registration(uint32_t account);
Result stop_refreshing_registration(uint32_t account);
Result register_to_test_server_link(uint32_t server_index);
Result get_current_server(uint32_t account, SipCurrentServer* server);
Result get_server_addresses(uint32_t account, IpAddress* addresses, uint32_t* count);  // room for 10
void clear_dns_cache();

// ---- Subscriptions. Some events are about a number, or about several ("2001,2002"), others about a shared line.
Result subscribe(uint32_t account, SubscribedEvent event, const char* number = nullptr, uint32_t shared_line = 0);
Result ask_event_by_info(uint32_t account, SubscribedEvent event);
Result unsubscribe(uint32_t account, SubscribedEvent event, bool force, const char* number = nullptr,
                   uint32_t shared_line = 0);
Result pause_line_seize(uint32_t account, uint32_t shared_line);
Result forget_line_seize(uint32_t account, uint32_t shared_line);  // without a word: the server ends it by itself
Result subscribe_again(uint32_t account);
// Until the line has registered anew, elsewhere or from elsewhere. Then call control subscribes to what it needs, and
// all the rest is renewed a moment later.
Result suspend_subscriptions(uint32_t account);
Result end_subscriptions(uint32_t account);
Result get_subscription_state(uint32_t account, SubscribedEvent event, RegistrationState* state);
Result get_line_seize_state(uint32_t account, SubscribedEvent event, uint32_t line, RegistrationState* state);

// What the line's owner does, for those who watch him: 0 offline, 1 online, 2 busy, 3 away, 4 wants no calls, 5 to 15
// what his telephone does.
Result publish_activity(uint32_t account, uint32_t activity);

// ---- Calls out
Result create_connection(uint32_t call, uint32_t account, uint32_t* connection);
Result set_call_of_connection(uint32_t connection, uint32_t call);
Result set_offered_capabilities(uint32_t connection, const MediaOffer& offer, bool new_srtp_key);
Result set_extra_body(uint32_t connection, const SipExtraBody* body);
Result start_connection(uint32_t connection, const CallDestination* start);
bool may_reach_help(uint32_t account);  // false: help was called by each of its servers lately, and nothing rang

// ---- Calls in
Result alert_connection(uint32_t connection, uint32_t call, bool queued, const char* text);
Result answer_connection(uint32_t connection, uint32_t call);
Result divert_connection(uint32_t connection, const char* number, DivertReason why);

// This side has had enough, whatever state the call is in: call control hears no more of it. A caller who still waits
// for an answer gets `refusal`.
Result hang_up(uint32_t connection, const Refusal& refusal = {});

// ---- In a call
Result modify_connection(uint32_t connection, CallChange change);
Result accept_modification(uint32_t connection);
Result reject_modification(uint32_t connection, uint32_t reason);
Result transfer_connection(uint32_t connection, const TransferInfo* transfer);
Result forget_transfer(uint32_t connection);  // whatever becomes of it: the far end is wanted back
Result accept_transfer(uint32_t connection);
Result reject_transfer(uint32_t connection);
Result open_channels(uint32_t connection);
void close_channels(uint32_t connection);
Result record_connection(uint32_t connection, bool stop);
Result request_key_frame(uint32_t connection, media::MediaType media_type);
Result send_qos_info(uint32_t connection, const char* xml);
Result send_text(uint32_t connection, const ContentType* type, const char* text);
Result send_microphone_mute_state(uint32_t connection, bool is_on);
Result report_conference_ability(uint32_t connection, uint32_t value);
Result request_conference_information(uint32_t connection);  // answered by SignallingEvents

// ---- What is known of a call
bool connection_exists(uint32_t connection);
Result get_local_address_of_connection(uint32_t connection, char* text, uint32_t size);
Result get_video_orientation(uint32_t connection, uint32_t* orientation);
// What was agreed on against lost packets; the other words stay as they are.
Result get_repairs(uint32_t connection, NonStandardCapabilities* capabilities);

// ---- Conference servers: lines of text
// Outside of calls, to a number on the line's server. `refusal` is 0, or the status with which it ended.
using OnConferenceAnswer = std::function<void(uint32_t refusal, const std::string& text)>;
Result ask_conference_server(uint32_t account, const std::string& server, const std::string& text,
                             OnConferenceAnswer on_answer);
Result tell_conference_server(uint32_t connection, const std::string& text);  // in a call with it
Result get_local_address_of_account(uint32_t account, char* text, uint32_t size);

// ---- The user's other telephone on the account. With its answer comes its name.
using OnPartnerAnswer = std::function<void(PartnerAnswer answer, const std::string& telephone)>;
Result tell_partner(uint32_t account, PartnerMessage message, OnPartnerAnswer on_answer);

// ---- The right to present: one side of a call has it at a time
Result request_presentation_token(uint32_t connection);  // answered by SignallingEvents::presentation_answered
Result release_presentation_token(uint32_t connection);
Result answer_presentation_request(uint32_t connection, bool granted);  // of the far end
// Slides go out from here; `bandwidth` in kbit/s. What the far end shows opens by itself while it has the right.
Result open_presentation_channel(uint32_t connection, uint32_t bandwidth);
Result close_presentation_channel(uint32_t connection);
// The conference control's own messages, beside those on the right.
Result send_conference_control(uint32_t connection, std::span<const std::byte> message);

// ---- Settings of the stack
void set_session_timer(const SessionTimerSettings& timer);
void set_repetition(const RepetitionTimes& times);
void set_user_agent(const char* text);
Result set_dscp(uint32_t dscp);
Result set_trusted_addresses(const IpAddress* addresses, uint32_t count);
void set_early_channels(bool on);
void set_codec_choice(uint32_t mode);  // 0: the far end's order of codecs wins
void drop_unused_media_lines(bool on);
void set_lenient_session_timer(bool on);
void set_strict_cseq(bool on);
void set_notify_180_instead(bool on);

// TLS. Certificates are files; a password is copied.
Result set_tls_root_certificate(const char* path);
Result set_tls_server_certificate(const char* path);
Result set_tls_server_key(const char* path);
Result set_tls_server_key_password(const char* password);
Result set_tls_version(uint32_t client_mask, uint32_t server_mask);  // 1 TLS 1.0, 2 TLS 1.1, 4 TLS 1.2 and later
Result set_tls_anonymous(bool on);                                   // 1: any certificate will do
Result set_cipher_list(const uint32_t* ciphers, uint32_t count);
Result add_cipher_list(const uint32_t* ciphers, uint32_t count);

// Encrypted media.
void set_srtp_type(uint32_t type);  // 0 none, 1 required, 2 optional
void set_srtp_suite(uint32_t suite, bool on);
void forget_srtp_suites();
void set_srtp_mki(bool on);
void set_srtp_keys_only_over_tls(bool on);

// The channel of the right to present.
void set_floor_certificates(const FloorCertificates* files);  // a password is copied
void set_floor_dscp(uint32_t dscp);

// ---- Numbers and addresses
uint32_t random_number();
Result parse_host_port(const char* text, HostPort* parts);
std::string uri_of_number(uint32_t account, std::string_view number);  // empty: it can't be called
// A link to a number of the line's server, "tel:112" or "sip:112@example.org", as it would be typed; all else as it is.
std::string as_typed(uint32_t account, std::string_view dialled);
Result account_of_uri(const char* uri, char* user, uint32_t size);
const char* masked_number(const char* number, char* buffer, uint32_t size);  // the middle masked

}  // namespace sip

}  // namespace zan
