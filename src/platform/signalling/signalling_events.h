// What the signalling stacks tell call control, and ask it. `account` is the line, `call` the id that call control gave
// the call. A notice is answered 0 when it was handled.
#pragma once

#include <cstddef>
#include <span>
#include <string_view>

#include "platform/media/channel_record.h"
#include "platform/sip/sip_records.h"

namespace zan {

// While nobody listens, a notice is lost and a question has this answer.
template <uint32_t answer>
struct Unheard {
    template <typename... Arguments>
    using Listener = uint32_t (*)(Arguments...);

    template <typename... Arguments>
    constexpr operator Listener<Arguments...>() const {
        return [](Arguments...) { return answer; };
    }
};
constexpr Unheard<1> lost;
constexpr Unheard<0> no;

struct SignallingEvents {
    // ---- Lines
    uint32_t (*registered)(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t non_standard_reason,
                           const char* detail) = lost;
    uint32_t (*deregistered)(uint32_t account, uint32_t protocol, uint32_t result, uint32_t non_standard_reason) = lost;
    uint32_t (*server_changed)(uint32_t account) = lost;
    uint32_t (*server_answers)(uint32_t server_index) = lost;
    uint32_t (*must_register_again)(uint32_t account) = lost;
    uint32_t (*may_return_to_first_server)(uint32_t account, uint32_t address_changed, uint32_t reconfigure) = lost;
    uint32_t (*logged_out)(uint32_t account) = lost;
    uint32_t (*logged_in_elsewhere)(uint32_t account, const ForcedOutInfo* info) = lost;
    uint32_t (*authentication_type)(uint32_t account, uint32_t type) = lost;
    uint32_t (*convening_unsupported)(uint32_t account, const uint32_t* flag) = lost;
    uint32_t (*port_changed)(uint32_t account, uint32_t port) = lost;
    uint32_t (*sockets_failed)() = lost;
    uint32_t (*other_gatekeepers)(uint32_t count, const IpAddress* gatekeepers) = lost;
    uint32_t (*gatekeeper_found)(const IpAddress* gatekeeper) = lost;

    // ---- Calls
    uint32_t (*incoming_call)(ConnectionInfo* info) = lost;
    uint32_t (*ringing)(uint32_t call, const RingbackInfo* info, const char* message) = lost;
    uint32_t (*redirected)(uint32_t call, const char* target) = lost;
    uint32_t (*connected)(uint32_t call, const ConnectionInfo* info) = lost;
    uint32_t (*ended)(uint32_t call, uint32_t site_type, const CallEndInfo* info) = lost;
    uint32_t (*answered_elsewhere)(uint32_t call) = lost;
    uint32_t (*other_party)(uint32_t call, const RemoteInfo* info) = lost;
    uint32_t (*forwarded_before)(uint32_t account, uint32_t call, const ForwardHistory* history) = lost;
    uint32_t (*replaced)(uint32_t call) = lost;
    uint32_t (*has_replaced)(uint32_t call) = lost;
    uint32_t (*network_result)(uint32_t call, uint32_t result, uint32_t cause) = lost;
    uint32_t (*service_succeeded)(uint32_t call) = lost;
    uint32_t (*busy_announced)(uint32_t call, uint32_t value) = lost;
    uint32_t (*picked_up_from)(uint32_t call, const char* number, const char* name) = lost;
    uint32_t (*remote_control)(uint32_t call, uint32_t remote_control) = lost;
    uint32_t (*pin_wanted)(uint32_t call, uint32_t valid) = lost;
    uint32_t (*pin_result)(uint32_t call, uint32_t result) = lost;
    uint32_t (*call_type_result)(uint32_t call, uint32_t result) = lost;
    uint32_t (*record_result)(uint32_t call, uint32_t result) = lost;
    uint32_t (*record_info)(uint32_t account, uint32_t id, const RecordInfo* info) = lost;
    uint32_t (*parking_failed)(uint32_t call) = lost;
    uint32_t (*call_back_request)(uint32_t account, const char* number) = lost;
    uint32_t (*call_back_timeout)(uint32_t account, const char* number) = lost;
    uint32_t (*call_back_number)(uint32_t call, const char* number) = no;
    uint32_t (*data_conference)(uint32_t call, const DataConferenceNotice* notice) = lost;
    uint32_t (*conference_information)(uint32_t call, const ConferenceInformation* information) = lost;
    uint32_t (*dialog_info)(uint32_t call, const ContentType* type, const char* body) = lost;
    uint32_t (*portrait_changed)(uint32_t call, const char* text) = no;
    uint32_t (*key_pressed)(uint32_t call, uint8_t character) = lost;

    // ---- Changes of a call
    uint32_t (*change_request)(uint32_t call, uint32_t aim, uint32_t hold_type, const ConferenceFocus* from) = lost;
    uint32_t (*change_withdrawn)(uint32_t call) = lost;
    uint32_t (*change_result)(uint32_t call, uint32_t result, uint32_t own_request,
                              const uint32_t* joined_ims_conference) = lost;
    uint32_t (*moved_to_conference)(uint32_t call, const ConferenceFocus* conference) = lost;
    uint32_t (*transfer_request)(uint32_t call, const TransferInfo* request) = lost;
    uint32_t (*transfer_accepted)(uint32_t call) = lost;
    uint32_t (*transfer_result)(uint32_t call, uint32_t unused, uint32_t result) = lost;

    // ---- What servers tell an account
    uint32_t (*presence)(uint32_t account, const PresenceList* list) = lost;
    uint32_t (*messages_waiting)(uint32_t account, uint32_t count, const MessageSummary* entries) = lost;
    uint32_t (*service_rights)(uint32_t account, const char* body) = lost;
    uint32_t (*service_rights_message)(uint32_t account, const char* body) = lost;
    uint32_t (*user_agent_profile)(uint32_t account, const char* body) = lost;
    uint32_t (*settings_changed)(uint32_t account, uint32_t need_reboot) = lost;
    uint32_t (*callee_is_free)(uint32_t account, const char* number, uint32_t timed_out, uint32_t word,
                               uint32_t retention) = lost;
    uint32_t (*directory_addresses)(uint32_t account, uint32_t count, const NetAddress* addresses,
                                    uint32_t from_h323) = lost;
    uint32_t (*access_numbers)(uint32_t account, const AccessNumbers* numbers, uint32_t from_h323) = lost;
    uint32_t (*meeting_room)(uint32_t account, const MeetingRoom* room, uint32_t from_h323) = lost;
    uint32_t (*conference_list)(uint32_t account, const ConferenceList* list, uint32_t from_h323) = lost;
    uint32_t (*directory_gone)(uint32_t account) = lost;
    uint32_t (*directory_there)(uint32_t account) = lost;
    uint32_t (*group_rings)(uint32_t account, const char* caller, const char* ringing, uint32_t type) = lost;
    uint32_t (*calls_turned_here)(uint32_t account, const char* number, uint32_t indicate) = lost;
    uint32_t (*text_message)(uint32_t account, const char* sender, const char* body) = lost;
    uint32_t (*conference_text)(uint32_t account, const char* server, std::string_view text) = lost;
    uint32_t (*shared_lines)(uint32_t account, const SharedLineState* lines, uint32_t count) = lost;
    uint32_t (*line_seized)(uint32_t account, uint32_t line, uint32_t result) = lost;

    // ---- How a subscription went
    uint32_t (*shared_lines_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*shared_lines_unsubscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*line_seize_subscribed)(uint32_t account, uint32_t line, uint32_t result) = lost;
    uint32_t (*line_seize_unsubscribed)(uint32_t account, uint32_t line, uint32_t result) = lost;
    uint32_t (*messages_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*service_rights_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*user_agent_profile_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*busy_lamp_subscribed)(uint32_t account, const char* number, uint32_t result) = lost;
    uint32_t (*busy_lamps_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*presence_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*directory_subscribed)(uint32_t account, uint32_t result) = lost;
    uint32_t (*call_completion_subscribed)(uint32_t account, const char* number, uint32_t result) = lost;

    // ---- Media of a call
    uint32_t (*may_open_channels)(uint32_t call) = lost;
    uint32_t (*must_close_channels)(uint32_t call) = lost;
    uint32_t (*channel_opened)(uint32_t call, const media::ChannelRecord* channel) = lost;
    uint32_t (*channel_closed)(uint32_t call, uint32_t media_type, uint32_t direction, uint32_t stop_only) = lost;
    uint32_t (*channel_changed)(uint32_t call, const media::ChannelRecord* channel) = lost;
    uint32_t (*keys_changed)(uint32_t call, uint32_t media_type, uint32_t direction, uint32_t payload_type,
                             const media::CryptoRecord* crypto) = lost;
    uint32_t (*channel_would_change)(uint32_t call, const media::ChannelRecord* channel) = no;
    uint32_t (*capabilities_agreed)(uint32_t call, MediaComparison* result) = lost;
    uint32_t (*loss_protection_agreed)(uint32_t call, uint32_t stream_type, uint32_t direction, uint32_t method) = lost;
    uint32_t (*whole_picture_request)(uint32_t call, uint32_t channel_type) = lost;
    uint32_t (*receiving_parameters)(uint32_t call, uint32_t word, const void* data) = lost;
    uint32_t (*channel_active)(uint32_t call, uint8_t media_type, uint32_t active) = lost;
    uint32_t (*bandwidth_request)(uint32_t call, uint32_t channel_type, uint32_t rate) = lost;
    uint32_t (*bandwidth_told)(uint32_t call, uint32_t channel_type, uint32_t rate) = lost;
    uint32_t (*freeze_picture_request)(uint32_t call) = lost;
    uint32_t (*several_pictures)(uint32_t call, uint32_t mode, uint32_t picture_mode, uint32_t pictures) = lost;
    uint32_t (*capabilities_withdrawn)(uint32_t call) = lost;
    uint32_t (*multiplexing_agreed)(uint32_t call) = lost;
    uint32_t (*keep_alive_agreed)(uint32_t call, uint32_t media_type, uint32_t direction, uint32_t time,
                                  uint32_t payload_type, const void* address) = lost;
    uint32_t (*receive_multiplexing_agreed)(uint32_t call, uint32_t media_type, uint32_t mode, uint32_t id) = lost;
    uint32_t (*firewall_traversal_agreed)(uint32_t type) = lost;

    // ---- The right to present
    uint32_t (*presentation_answered)(uint32_t call, uint32_t refusal, uint8_t m, uint8_t t) = lost;  // 0: it is ours
    uint32_t (*presentation_requested)(uint32_t call,
                                       const PresentationRequest* request) = lost;  // waits for an answer
    uint32_t (*presentation_released)(uint32_t call, const PresentationRequest* request) = lost;
    uint32_t (*presentation_owner)(uint32_t call, uint8_t m, uint8_t t) = lost;  // in an H.323 conference
    uint32_t (*conference_control_data)(uint32_t call, std::span<const std::byte> message) = lost;
    uint32_t (*conference_control_possible)(uint32_t call, uint32_t possible) = lost;  // beside the right to present
    uint32_t (*floor_control_restarted)(uint32_t call, uint32_t restarted) = lost;

    // ---- More of H.323
    uint32_t (*conference_password_wanted)(uint32_t call) = lost;
    uint32_t (*own_label)(uint32_t call, uint8_t m, uint8_t t) = lost;
    uint32_t (*remote_address)(uint32_t call, const void* address, uint32_t port, uint32_t bandwidth) = lost;
    uint32_t (*credit_left)(uint32_t call, uint16_t time_left, uint16_t money_left) = lost;
    uint32_t (*site_calls)(uint32_t call) = lost;
    uint32_t (*follows_refreshes)(uint32_t call, uint32_t on) = lost;
    uint32_t (*refresh_request)(uint32_t call, uint32_t channel_type) = lost;
    uint32_t (*backup_server)(uint32_t call, uint16_t backup_time) = lost;
    uint32_t (*remote_product)(uint32_t call, uint32_t bandwidth, const char* display_name, const char* product,
                               const char* version) = lost;
    uint32_t (*remote_master_value)(uint32_t call, uint32_t value) = lost;
    uint32_t (*joined_multipoint)(uint32_t call) = lost;
    // For a conference control beside this client.
    uint32_t (*conference_file_wanted)(std::span<const std::byte> information) = lost;
    uint32_t (*conference_command)(std::span<const std::byte> command) = lost;
    uint32_t (*conference_indication)(uint32_t first, uint32_t second, uint32_t third) = lost;
    uint32_t (*conference_request)(uint32_t first, uint32_t second, uint32_t third) = lost;
    uint32_t (*conference_response)(uint32_t first, uint32_t second, uint32_t third) = lost;

    // ---- Questions
    uint32_t (*password)(uint32_t account, uint32_t protocol, uint8_t* buffer, uint32_t* length) = lost;
    uint32_t (*password_type)(uint32_t account, uint32_t protocol, uint32_t* type) = lost;
    uint32_t (*media_line_settings)(uint32_t account, MediaLineSettings* settings) = no;
    uint32_t (*receive_ports)(uint32_t call, uint32_t media_type, uint32_t direction, uint32_t converged,
                              IpAddress* address, uint16_t* rtp_port, uint16_t* rtcp_port) = lost;
    uint32_t (*send_port)(uint32_t call, uint32_t media_type, uint32_t direction, uint32_t converged,
                          uint32_t address_type, uint16_t* rtcp_port) = lost;
    uint32_t (*is_account_idle)(uint32_t account) = no;
    uint32_t (*is_phone_paired)() = no;
    uint32_t (*wants_call_completion)(uint32_t account) = no;
    uint32_t (*log_mode)(uint32_t* mode) = no;
    uint32_t (*disconnects_after_deregistration)(uint32_t account) = lost;
    uint32_t (*brackets_contact)(uint32_t account) = no;
    uint32_t (*has_several_users)() = no;
    uint32_t (*set_user_agent)(uint32_t account) = lost;
};

// Filled before the stacks start.
inline SignallingEvents call_control;

}  // namespace zan
