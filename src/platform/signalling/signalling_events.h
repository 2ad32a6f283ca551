// What the signalling stacks tell call control, and ask it. `account` is the line, `call` the id that call control gave
// the call.
#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "common/result.h"
#include "platform/media/channel_record.h"
#include "platform/signalling/partner.h"
#include "platform/sip/sip_records.h"

namespace zan {

// While nobody listens, a notice is lost, a request is refused, and a question has the answer no.
struct Unheard {
    template <typename Answer, typename... Arguments>
    using Listener = Answer (*)(Arguments...);

    template <typename Answer, typename... Arguments>
    constexpr operator Listener<Answer, Arguments...>() const {
        return [](Arguments...) -> Answer {
            if constexpr (std::is_same_v<Answer, Result>)
                return 1;
            else
                return Answer();
        };
    }
};
constexpr Unheard unheard;

struct SignallingEvents {
    // ---- Lines
    void (*registered)(uint32_t account, Protocol protocol, uint32_t reason, uint32_t non_standard_reason) = unheard;
    void (*deregistered)(uint32_t account, Protocol protocol, uint32_t result, uint32_t non_standard_reason) = unheard;
    void (*server_changed)(uint32_t account) = unheard;
    void (*server_answers)(uint32_t server_index) = unheard;
    void (*must_register_again)(uint32_t account) = unheard;
    void (*may_return_to_first_server)(uint32_t account) = unheard;
    void (*logged_out)(uint32_t account) = unheard;
    void (*authentication_type)(uint32_t account, uint32_t type) = unheard;
    void (*convening_unsupported)(uint32_t account, const uint32_t* flag) = unheard;
    void (*port_changed)(uint32_t account, uint32_t port) = unheard;
    void (*sockets_failed)() =
        unheard;  // at one of the addresses at least: it is tried again when call control says so
    void (*other_gatekeepers)(uint32_t count, const IpAddress* gatekeepers) = unheard;
    void (*gatekeeper_found)(const IpAddress* gatekeeper) = unheard;

    // ---- Calls
    Result (*incoming_call)(ConnectionInfo& info) = unheard;
    void (*ringing)(uint32_t call, const RingbackInfo& info, const char* message) = unheard;
    void (*connected)(uint32_t call, const ConnectionInfo& info) = unheard;
    void (*ended)(uint32_t call, const CallEndInfo& info) = unheard;
    void (*answered_elsewhere)(uint32_t call) = unheard;
    void (*other_party)(uint32_t call, const RemoteInfo& info) = unheard;
    void (*forwarded_before)(uint32_t account, uint32_t call, const ForwardHistory& history) = unheard;
    void (*replaced)(uint32_t call) = unheard;
    void (*picked_up_from)(uint32_t call, const char* number, const char* name) = unheard;
    void (*record_result)(uint32_t call, uint32_t result) = unheard;
    void (*busy_there)(uint32_t call) = unheard;  // it hasn't been refused yet
    void (*recorded)(uint32_t call, CallRecording state) = unheard;
    void (*portrait)(uint32_t call, const char* address) = unheard;  // of the far end, in the web
    void (*data_conference)(uint32_t call, const DataConferenceNotice& notice) = unheard;
    void (*conference_information)(uint32_t call, const ConferenceInformation& information) = unheard;
    Result (*dialog_info)(uint32_t call, const ContentType& type, const char* body) = unheard;

    // ---- Changes of a call
    Result (*change_request)(uint32_t call, CallChange change, const ConferenceFocus* from) = unheard;
    void (*change_withdrawn)(uint32_t call) = unheard;
    void (*change_result)(uint32_t call, uint32_t result, bool own_request) = unheard;
    // Both sides had asked at once, and have refused each other.
    void (*may_ask_again)(uint32_t call) = unheard;
    void (*moved_to_conference)(uint32_t call, const ConferenceFocus& conference) = unheard;
    Result (*transfer_request)(uint32_t call, const TransferInfo& request) = unheard;
    void (*transfer_accepted)(uint32_t call) = unheard;
    void (*transfer_result)(uint32_t call, uint32_t result) = unheard;

    // ---- What servers tell an account
    void (*presence)(uint32_t account, const PresenceList* list) = unheard;
    void (*messages_waiting)(uint32_t account, uint32_t count, const MessageSummary* entries) = unheard;
    void (*service_rights)(uint32_t account, const char* body) = unheard;
    void (*service_rights_message)(uint32_t account, const char* body) = unheard;
    void (*user_agent_profile)(uint32_t account, const char* body) = unheard;
    void (*settings_changed)(uint32_t account, bool need_reboot) = unheard;
    void (*callee_is_free)(uint32_t account, const char* number, bool waited_too_long) = unheard;
    void (*directory_addresses)(uint32_t account, uint32_t count, const NetAddress* addresses, bool is_last) = unheard;
    void (*access_numbers)(uint32_t account, const AccessNumbers* numbers) = unheard;
    void (*meeting_room)(uint32_t account, const MeetingRoom* room) = unheard;
    void (*directory_there)(uint32_t account) = unheard;
    void (*group_rings)(uint32_t account, const char* caller, const char* ringing, uint32_t type) = unheard;
    bool (*text_message)(uint32_t account, const char* sender, const char* body) = unheard;  // yes: the user sees it
    void (*conference_text)(uint32_t account, const char* server, Sender sender, std::string_view text) = unheard;
    void (*shared_lines)(uint32_t account, const SharedLineState* lines, uint32_t count) = unheard;
    void (*line_seized)(uint32_t account, uint32_t line, uint32_t result) = unheard;
    // The user's other telephone on the account.
    PartnerAnswer (*partner_says)(uint32_t account, const PartnerMessage& message) =
        [](uint32_t, const PartnerMessage&) { return PartnerAnswer::not_for_this_telephone; };
    void (*pairing_ended)(uint32_t account) = unheard;  // by the server

    // ---- How a subscription went
    void (*shared_lines_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*shared_lines_unsubscribed)(uint32_t account, uint32_t result) = unheard;
    void (*line_seize_subscribed)(uint32_t account, uint32_t line, uint32_t result) = unheard;
    void (*line_seize_unsubscribed)(uint32_t account, uint32_t line, uint32_t result) = unheard;
    void (*messages_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*service_rights_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*user_agent_profile_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*contact_subscribed)(uint32_t account, const char* number, uint32_t result) = unheard;
    void (*contacts_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*presence_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*directory_subscribed)(uint32_t account, uint32_t result) = unheard;
    void (*call_completion_subscribed)(uint32_t account, const char* number, uint32_t result) = unheard;

    // ---- Media of a call
    void (*may_open_channels)(uint32_t call) = unheard;
    void (*must_close_channels)(uint32_t call) = unheard;
    void (*channel_opened)(uint32_t call, const media::ChannelRecord* channel) = unheard;
    void (*channel_closed)(uint32_t call, media::MediaType media_type, media::Direction direction,
                           bool stop_only) = unheard;
    void (*channel_changed)(uint32_t call, const media::ChannelRecord* channel) = unheard;
    void (*keys_changed)(uint32_t call, media::MediaType media_type, media::Direction direction, uint32_t payload_type,
                         const media::CryptoRecord* crypto) = unheard;
    void (*capabilities_agreed)(uint32_t call, MediaComparison* result) = unheard;
    void (*loss_protection_agreed)(uint32_t call, media::MediaType stream_type, media::Direction direction,
                                   uint32_t method) = unheard;
    void (*whole_picture_request)(uint32_t call, uint32_t channel_type) = unheard;
    void (*channel_active)(uint32_t call, uint8_t media_type, bool active) = unheard;
    void (*bandwidth_request)(uint32_t call, uint32_t channel_type, uint32_t rate) = unheard;
    void (*bandwidth_told)(uint32_t call, uint32_t channel_type, uint32_t rate) = unheard;
    void (*freeze_picture_request)(uint32_t call) = unheard;
    void (*capabilities_withdrawn)(uint32_t call) = unheard;

    // ---- The right to present
    void (*presentation_answered)(uint32_t call, uint32_t refusal, uint8_t m, uint8_t t) = unheard;  // 0: it is ours
    void (*presentation_requested)(uint32_t call,
                                   const PresentationRequest* request) = unheard;  // waits for an answer
    void (*presentation_released)(uint32_t call, const PresentationRequest* request) = unheard;
    void (*may_present_again)(uint32_t call) = unheard;                         // H.323: after a hold, for instance
    void (*presentation_owner)(uint32_t call, uint8_t m, uint8_t t) = unheard;  // in an H.323 conference
    void (*conference_control_data)(uint32_t call, std::span<const std::byte> message) = unheard;
    void (*conference_control_possible)(uint32_t call, bool possible) = unheard;  // beside the right to present
    void (*floor_control_restarted)(uint32_t call, bool restarted) = unheard;

    // ---- More of H.323
    void (*own_label)(uint32_t call, uint8_t m, uint8_t t) = unheard;
    void (*site_calls)(uint32_t call) = unheard;
    void (*remote_product)(uint32_t call, uint32_t bandwidth, const char* display_name, const char* product,
                           const char* version) = unheard;
    void (*joined_multipoint)(uint32_t call) = unheard;
    // For a conference control beside this client.
    void (*conference_file_wanted)(std::span<const std::byte> information) = unheard;
    void (*conference_command)(std::span<const std::byte> command) = unheard;
    void (*conference_indication)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    void (*conference_request)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    void (*conference_response)(uint32_t first, uint32_t second, uint32_t third) = unheard;
    // A stream is led back to whoever sends it. The direction is that of this side.
    void (*loop_request)(uint32_t call, media::MediaType media_type, media::Direction direction) = unheard;
    void (*loop_answered)(uint32_t call, media::MediaType media_type, media::Direction direction,
                          uint32_t refused) = unheard;
    void (*loop_ended)(uint32_t call, media::MediaType media_type, media::Direction direction) = unheard;

    // ---- Questions
    bool (*may_be_sent_to)(uint32_t call, std::string_view number) = unheard;  // by the far end of this call
    bool (*hears_far_end)(uint32_t call) = unheard;                            // whatever its servers say
    // Of who has the account now, to be read and wiped when a server asks: he may have left by then.
    std::function<std::string()> (*password)(uint32_t account, Protocol protocol) = unheard;
    void (*media_line_settings)(uint32_t account, MediaLineSettings* settings) = unheard;
    Result (*receive_ports)(uint32_t call, media::MediaType media_type, IpAddress* address, uint16_t* rtp_port,
                            uint16_t* rtcp_port) = unheard;
    Result (*send_port)(uint32_t call, media::MediaType media_type, uint32_t address_type,
                        uint16_t* rtcp_port) = unheard;
    bool (*disconnects_after_deregistration)(uint32_t account) = unheard;
    bool (*has_several_users)() = unheard;
    std::string (*conference_number)(uint32_t account) = unheard;  // where the server takes requests for conferences
    void (*set_user_agent)(uint32_t account) = unheard;
};

// Filled before the stacks start.
inline SignallingEvents call_control;

}  // namespace zan
