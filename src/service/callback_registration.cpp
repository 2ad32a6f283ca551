#include "service/callback_registration.h"

#include "accounts/account_events.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/figures.h"
#include "calls/media/flow_control.h"
#include "calls/media/media_loop.h"
#include "calls/media/negotiation.h"
#include "calls/media/picture_requests.h"
#include "calls/media/session.h"
#include "calls/notices/system_notices.h"
#include "calls/outgoing/sent_by_others.h"
#include "calls/pickup_and_park/ring_tips.h"
#include "calls/presentation/conference_control_relay.h"
#include "calls/presentation/presentation.h"
#include "common/during_login.h"
#include "conferences/conferences.h"
#include "conferences/notices.h"
#include "config/config_readers.h"
#include "events/conference_control.h"
#include "linkage/conversation.h"
#include "linkage/pairing.h"
#include "linkage/phone_reports.h"
#include "network/network_changes.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/sip_api.h"
#include "portal/conference_lists.h"
#include "portal/portal.h"
#include "service_rights/server_notices.h"
#include "settings/account_reload.h"
#include "settings/stack_settings.h"
#include "voicemail/waiting_messages.h"

namespace zan {

namespace {

void apply_user_agent(uint32_t account) {
    char text[sizeof(PhoneEnvironment::user_agent)] = {};
    config::get_user_agent(account, text, sizeof(text));
    sip::set_user_agent(text);
}

// A notice about a call: nobody needs it when the call has ended meanwhile.
template <auto hear>
struct OfCall {
    template <typename... Facts>
    using Listener = void (*)(Facts...);

    template <typename... Facts>
    constexpr operator Listener<Facts...>() const {
        return [](Facts... facts) { std::ignore = for_call<hear>(facts...); };
    }
};
template <auto hear>
constexpr OfCall<hear> of_call;

// To the conference control beside this client, as it comes.
using conference_control::Relayed;
template <Relayed kind>
void relay(std::span<const std::byte> message) {
    conference_control::hand_on(kind, {}, message);
}
template <Relayed kind>
void relay(uint32_t first, uint32_t second, uint32_t third) {
    conference_control::hand_on(kind, {first, second, third});
}

constexpr SignallingEvents listeners = {
    .registered = on_registered,
    .deregistered = on_deregistered,
    .server_changed = on_server_changed,
    .server_answers = on_server_link,
    .must_register_again = on_relogin_request,
    .may_return_to_first_server = register_between_calls,
    .logged_out = on_log_out,
    .authentication_type = on_authentication_type,
    .convening_unsupported = on_convene_refused,
    .port_changed = on_sip_port_changed,
    .sockets_failed = on_socket_failed,
    .other_gatekeepers = on_alternate_gatekeepers,
    .gatekeeper_found = on_gatekeeper_found,
    .incoming_call = on_incoming_call,
    .ringing = of_call<on_ringback>,
    .connected = of_call<on_connected>,
    .ended = on_ended_by_stack,
    .answered_elsewhere = of_call<on_answered_elsewhere>,
    .other_party = of_call<on_remote_info>,
    .forwarded_before = on_forwarded,
    .replaced = of_call<on_replaced_by_other>,
    .picked_up_from = of_call<on_picked_up_party>,
    .record_result = of_call<on_record_result>,
    .busy_there = of_call<on_busy_there>,
    .recorded = of_call<on_recorded>,
    .portrait = of_call<on_portrait>,
    .data_conference = of_call<linkage::on_data_conference>,
    .conference_information = on_conference_information,
    .dialog_info = for_call<on_dialog_info>,
    .change_request = for_call<on_modify_request>,
    .change_withdrawn = of_call<on_modify_cancelled>,
    .change_result = of_call<on_modify_result>,
    .may_ask_again = of_call<on_may_ask_again>,
    .moved_to_conference = of_call<conferences::on_moved>,
    .transfer_request = for_call<on_transfer_request>,
    .transfer_accepted = of_call<on_transfer_accepted>,
    .transfer_result = of_call<on_transfer_result>,
    .presence = on_presence,
    .messages_waiting = on_messages_waiting,
    .service_rights = on_feature_event,
    .service_rights_message = on_rights_message,
    .user_agent_profile = on_user_profile,
    .settings_changed = on_check_sync,
    .callee_is_free = on_call_completion,
    .directory_addresses = on_net_addresses,
    .access_numbers = on_access_numbers,
    .meeting_room = on_meeting_room,
    .directory_there = subscribe_to_directory,
    .group_rings = on_group_ring,
    .text_message = on_unified_message,
    .conference_text = conferences::on_server_text,
    .shared_lines = on_shared_line_states,
    .line_seized = on_line_seized,
    .partner_says = linkage::on_partner_says,
    .pairing_ended = linkage::end_pairing,
    .shared_lines_subscribed = on_shared_lines_subscribed,
    .shared_lines_unsubscribed = on_shared_lines_unsubscribed,
    .line_seize_subscribed = on_line_seize_subscribed,
    .line_seize_unsubscribed = on_line_seize_unsubscribed,
    .messages_subscribed = on_voicemail_subscribed,
    .service_rights_subscribed = on_feature_events_subscribed,
    .user_agent_profile_subscribed = on_user_profile_subscribed,
    .contact_subscribed = on_contact_subscribed,
    .contacts_subscribed = on_contacts_subscribed,
    .presence_subscribed = on_presence_subscribed,
    .directory_subscribed = on_directory_subscribed,
    .call_completion_subscribed = on_call_completion_subscribed,
    .may_open_channels = of_call<on_open_channels>,
    .must_close_channels = of_call<on_close_channels>,
    .channel_opened = of_call<on_channel_opened>,
    .channel_closed = of_call<on_channel_closed>,
    .channel_changed = of_call<on_channel_updated>,
    .keys_changed = of_call<on_key_updated>,
    .capabilities_agreed = of_call<on_capabilities_agreed>,
    .loss_protection_agreed = of_call<on_anti_loss_capability>,
    .whole_picture_request = of_call<on_key_frame_request>,
    .channel_active = of_call<on_channel_active>,
    .bandwidth_request = on_flow_control_request,
    .bandwidth_told = on_flow_control,
    .freeze_picture_request = of_call<on_freeze_request>,
    .capabilities_withdrawn = on_empty_capabilities,
    .presentation_answered = of_call<on_presentation_answered>,
    .presentation_requested = of_call<on_presentation_requested>,
    .presentation_released = of_call<on_presentation_released>,
    .may_present_again = of_call<present_again>,
    .presentation_owner = of_call<on_presentation_owner>,
    .conference_control_data = on_conference_control_data,
    .conference_control_possible = of_call<on_conference_control_possible>,
    .floor_control_restarted = on_floor_control_restarted,
    .own_label = of_call<on_conference_label>,
    .site_calls = on_site_call,
    .remote_product = of_call<on_remote_product>,
    .joined_multipoint = of_call<on_multipoint_reported>,
    .conference_file_wanted = relay<Relayed::file_wanted>,
    .conference_command = relay<Relayed::command>,
    .conference_indication = relay<Relayed::indication>,
    .conference_request = relay<Relayed::request>,
    .conference_response = relay<Relayed::response>,
    .loop_request = of_call<on_loop_request>,
    .loop_answered = of_call<on_loop_answered>,
    .loop_ended = of_call<on_loop_ended>,
    .may_be_sent_to = may_be_sent_to,
    .hears_far_end = hears_far_end,
    .password = password_of,
    .media_line_settings = get_media_line_settings,
    .receive_ports = for_call<get_rtp_receive_port>,
    .send_port = for_call<get_rtcp_send_port>,
    .disconnects_after_deregistration = config::deregistering_closes_tls,
    .has_several_users = config::has_several_users,
    .conference_number = conferences::server_number,
    .set_user_agent = apply_user_agent,
};

constexpr AccountEvents hearers = {
    .login_result = portal::on_login_result,
    .logged_on =
        [](uint32_t account) {
            if (config::is_desk_phone(account)) linkage::tell_of_log_on(account);
        },
    .login_given_up = portal::give_up,
    .user_has_gone =
        [](uint32_t account) {
            end_questions_of(account);
            portal::forget_conferences(account);
        },
    .logs_out = linkage::end_pairing,
    .takes_stacks = reload_environment,
    .takes_engine = reload_account,
    .ends_calls =
        [](uint32_t account) {
            forget_group_rings(account);
            if (account == main_account) conferences::end_all();
        },
};

}  // namespace

void listen_to_signalling() { call_control = listeners; }
void listen_to_accounts() { account_events = hearers; }

}  // namespace zan
