// What conference servers tell without being asked.
#pragma once

#include <span>

#include "conferences/conference.h"
#include "conferences/control_text.h"

namespace zan::conferences {

// Of either kind of server; the account is the one whose server speaks.
void on_server_text(uint32_t account, const char* server, Sender sender, std::string_view text);

void on_text_notice(uint32_t account, const char* server, const ControlLines& lines);
// What a conference is like; its data, too.
void on_description(uint32_t account, const char* server, const ControlNotice& notice);
// The far end of a call has begun to show something: the call gets a conference for it.
void on_data_of_call(uint32_t account, const ControlNotice& notice);
// Of a call that gets one for its data, and whose server has given no name yet.
Conference* unnamed_conference(uint32_t account);
void on_sip_notice(uint32_t account, const ControlLines& lines);

std::vector<Member> members_in(const std::vector<ControlAttendee>& attendees);

// For the client.
void tell_members(const Conference& conference, std::span<const Member> members);
void tell_subject(Conference& conference, std::string_view subject);

}  // namespace zan::conferences
