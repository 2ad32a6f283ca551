// What a line wants to be told of by its servers: waiting messages, other people's state, shared lines.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "common/text_page.h"
#include "platform/sip/line.h"

namespace zan::sip {

// The numbers of the adapter.
enum SubscribedEvent : uint32_t {
    event_presence = 2,
    event_message_summary = 4,
    event_registration = 5,
    event_service_rights = 7,
    event_shared_lines = 8,
    event_line_seize = 9,
    event_dialog = 10,
    event_online = 11,
    event_directory = 12,
    event_authentication_type = 13,
    event_user_agent_profile = 14,
    event_check_sync = 15,
    event_call_completion = 16,
    event_meeting_room = 17,
    event_colleagues = 100,  // many of them at once
};

struct Subscription {
    Line* line = nullptr;
    uint32_t event = 0;
    uint32_t shared_line = 0;  // for event_line_seize
    std::string number;        // whose state it is about
    std::string colleagues;    // for event_colleagues: "2001,2002"
    RegistrationState state = unregistered;
    bool told = false;  // call control knows the outcome
    bool paused = false;
    bool callee_is_free = false;  // for event_call_completion: told already
    bool is_suspended = false;    // until its line has registered anew
    ShortestTime shortest;
    milliseconds since{};  // the server accepted it
    // Of those whose state it is about, by their numbers: the calls that go on.
    std::map<std::string, std::set<size_t>> calls;
    DialogPtr dialog;
    SentPtr sent;
    Timer refresh;
};

void forget_subscriptions();
void renew_suspended(const Line& line);

void print_subscriptions(TextPage& page);

// True when the NOTIFY belongs to one of them.
bool on_notify(uint64_t id, const Message& message);

}  // namespace zan::sip
