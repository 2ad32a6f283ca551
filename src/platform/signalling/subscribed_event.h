// What an account can ask its servers to tell.
#pragma once

#include <cstdint>

namespace zan {

// The log names them by their numbers.
enum SubscribedEvent : uint32_t {
    event_presence = 2,
    event_message_summary = 4,
    event_registration = 5,
    event_service_rights = 7,
    event_shared_lines = 8,  // their states
    event_line_seize = 9,    // of one shared line
    event_contact = 10,
    event_online = 11,
    event_directory = 12,
    event_authentication_type = 13,
    event_user_agent_profile = 14,
    event_check_sync = 15,
    event_call_completion = 16,
    event_meeting_room = 17,
    event_contacts = 100,  // all of them at once: "2001,2002"
};

// By SUBSCRIBE, or once with an INFO.
enum SubscribeMethod : uint32_t { by_subscribe = 1, by_info = 2 };

}  // namespace zan
