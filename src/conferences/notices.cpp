/*
 * Sorts what conference servers write and passes on to the client what it has to know.
 * on_server_text() is the way in: it splits the text into keys and values, offers a server's
 * notice to the other telephone, and hands the rest on by whether it names an event. The remaining
 * functions turn attendees into members and report members and subject.
 */
#include "conferences/notices.h"

#include "common/log.h"
#include "common/text.h"
#include "conferences/other_telephone.h"
#include "config/config_readers.h"
#include "events/conferences.h"
#include "messages/call_message.h"

namespace zan::conferences {

namespace {

// Values without a case of their own, such as 2 or 5, count as present.
MemberState state_of(uint32_t server_state) {
    switch (server_state) {
        case 1:
            return invited;
        case 3:
            return not_reached;
        case 4:
        case 6:
            return gone;
        default:
            return present;
    }
}

// Role 1 becomes chairman and any other role attendee, so a merged conference is never recognised
// from this list.
Member member_of(const ControlAttendee& attendee) {
    constexpr uint32_t is_muted = 1;
    Member member =
        new_member(attendee.number, attendee.role == 1 ? chairman : conferences::attendee, state_of(attendee.state));
    copy_text(member.acFullNum, attendee.full_number);
    copy_text(member.acLinkedDesktop, attendee.desktop);
    copy_text(member.acLinkedPhone, attendee.phone);
    // An audio right of 1 gives 0 here, and any other value gives 1.
    member.ulRight = attendee.audio_right != is_muted;
    return member;
}

}  // namespace

void on_server_text(uint32_t account, const char* server, Sender sender, std::string_view text) {
    if (config::uses_kobb_conference_control()) {
        LOG_INFO("another program steers the conferences");
        return;
    }
    // Text that can't be split is logged and dropped before anything else sees it.
    const auto lines = ControlLines::read(text);
    if (!lines) {
        LOG_WARNING("what a conference server writes has no lines of keys and values");
        return;
    }
    if (sender == Sender::server && other_telephone.takes_notice(*lines)) return;
    if ((*lines)["event"].empty())
        on_text_notice(account, server, *lines);
    else
        on_sip_notice(account, *lines);
}

std::vector<Member> members_in(const std::vector<ControlAttendee>& attendees) {
    std::vector<Member> members;
    for (const ControlAttendee& attendee : attendees) members.push_back(member_of(attendee));
    return members;
}

// The list isn't spread over several events; what doesn't fit is left out. If a body had 1000
// bytes and a member took 300, the first 3 would be told. An empty list causes no event.
void tell_members(const Conference& conference, std::span<const Member> members) {
    // Clients take each event for the whole list.
    constexpr size_t most = longest_body / sizeof(Member);
    if (members.size() > most)
        LOG_WARNING("the client hears only of %zu of the %zu members of conference 0x%x", most, members.size(),
                    conference.id);
    const auto told = members.first(std::min(members.size(), most));
    if (!told.empty())
        tell(events::server_conference_members, conference.id, static_cast<uint32_t>(told.size()),
             uint32_t{conference.is_ours}, told);
}

// The conference keeps the subject in full, while the event carries it in a field of fixed size.
void tell_subject(Conference& conference, std::string_view subject) {
    conference.subject = subject;
    CALL_S_SERVERCONF_SUBJECT told{conference.id, {}};
    copy_text(told.acSubject, subject);
    tell(events::conference_subject, conference.id, told);
}

}  // namespace zan::conferences
