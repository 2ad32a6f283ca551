// What a conference server that writes lines of text tells of its conferences: that they are there, who is in them, and
// that they are over.

#include "calls/conference/conference_control_mode.h"
#include "common/text.h"
#include "conferences/control_text.h"
#include "conferences/notices.h"
#include "conferences/server.h"
#include "config/telephone_system.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

// ---- Creation

// "3-ABC": the place in our table, then the server's name; or the name alone.
struct CreatedName {
    Conference* conference = nullptr;
    // Points into the id it was cut from and is valid only as long as that text.
    std::string_view name;
};

CreatedName created_conference(uint32_t account, std::string_view id) {
    const size_t dash = id.find('-');
    const std::string_view name = dash == id.npos ? id : id.substr(dash + 1);
    // The name is tried first, because notices about data can concern a conference that has long
    // been named. For "3-ABC" this looks for ABC, and only then for place 3.
    if (Conference* known = find_by_name(account, name)) return {known, name};
    // Without a dash there is no place to go by, so the conference still lacking a name is taken.
    if (dash == id.npos) return {unnamed_conference(account), name};
    const auto place = number_in(id.substr(0, dash));
    // If the part before the dash is no number, place is empty and equals no place, so nothing is
    // found.
    return {first([&](const Conference& other) { return other.account == account && place == (other.id & 0xFF); }),
            name};
}

// Settles the creation of a conference that was given up meanwhile. True means that the notice is
// used up and on_creation must not go on with it.
bool is_unwanted(uint32_t account, const ControlNotice& notice) {
    const std::string_view id = notice.conference();
    const size_t dash = id.find('-');
    // Without a dash the whole id is read, so a bare "3" finds place 3 as well.
    const auto place = number_in(id.substr(0, dash));
    Conference* unwanted = place ? find_unwanted(account, *place) : nullptr;
    if (!unwanted) return false;
    // Only "3-ABC" carries a name that the server has given; a bare number or a failed creation
    // passes on an empty one.
    const bool succeeded = notice.command == Command::created && dash != id.npos;
    end_unwanted(*unwanted, succeeded ? usual_name(id.substr(dash + 1)) : "");
    return true;
}

void on_creation(uint32_t account, const ControlNotice& notice) {
    // Must come first, or a conference that the user has given up could be taken for one he still
    // waits for.
    if (is_unwanted(account, notice)) return;
    const auto [conference, name] = created_conference(account, notice.conference());
    if (!conference) return;
    // Data added to a running conference is announced as a creation too, though nobody waits for a
    // conference then.
    const bool is_data = notice.service == Service::data && conference->state == State::running;
    if (!is_data && !awaits_creation(*conference)) {
        LOG_WARNING("nobody waits for conference 0x%x to be created", conference->id);
        return;
    }
    const bool succeeded = notice.command == Command::created;
    // The conference itself goes on without the data, so on_not_created must not be called for it.
    if (!succeeded && is_data) {
        constexpr uint32_t refused = 1;
        return tell(events::server_conference_not_created, conference->id, refused);
    }
    if (!succeeded) return on_not_created(*conference, 1);
    // Later notices find their conference by name, and find_by_name never matches an empty one.
    if (name.empty()) return;
    conference->name = usual_name(name);
    if (const std::string_view code = notice["conf-code"]; !code.empty()) conference->access_code = code;
    if (notice.service == Service::data) conference->media |= picture | data;
    on_created(*conference);
}

// ---- Members

template <auto act>
void on_member(uint32_t account, const ControlNotice& notice) {
    // The handlers differ only in what they do with one number. Because act is a template
    // argument, each instance is a plain function that fits into NoticeRow.
    if (Conference* conference = find_by_name(account, notice.conference()))
        act(*conference, std::string(notice["attendee-eid"]));
}

void joined(Conference& conference, const std::string& number) {
    conference.members.update(new_member(number, attendee, present));
    tell(events::conference_member_joined, conference.id, number.c_str());
}

void failed(Conference& conference, const std::string& number) {
    // Only somebody already listed is marked as not reached; the client is told in either case.
    if (conference.members.find(number)) conference.members.update(new_member(number, attendee, not_reached));
    tell(events::conference_member_failed, conference.id, number.c_str());
}

void left(Conference& conference, const std::string& number) {
    conference.members.remove(number);
    // Whether this client has removed him makes no difference to the event here, unlike in
    // sip_server.cpp.
    take_leaving(conference, number);
    tell(events::conference_member_left, conference.id, number.c_str());
}

// 1 in the row for let_speak and 0 in the row for mute; the same number becomes the member's right
// and goes to the client.
template <uint32_t may_speak>
void changed_right(Conference& conference, const std::string& number) {
    Member* member = conference.members.find(number);
    if (!member) return;
    member->ulRight = may_speak;
    tell(events::conference_right_changed, conference.id, 0, may_speak, number.c_str());
}

void on_list(uint32_t account, const ControlNotice& notice) {
    if (notice.attendees.empty()) return;
    Conference* conference = find_by_name(account, notice.conference());
    if (!conference) return;
    // Tells the client only when a switch has really changed, and then remembers it, so a repeated
    // list causes no further events. Any number but 0 counts as on.
    const auto follow = [&](bool& state, std::string_view key, const auto& event) {
        const uint32_t now = notice.number(key);
        if (state != (now != 0)) tell(event, conference->id, now);
        state = now != 0;
    };
    follow(conference->is_muted, "isMute", events::server_conference_mute_changed);
    follow(conference->is_locked, "isLock", events::server_conference_lock_changed);
    if (const std::string_view chairman = notice["chairman"]; !chairman.empty()) conference->chairman = chairman;
    // The client gets the members named in this notice, not all that are known.
    const std::vector<Member> listed = members_in(notice.attendees);
    for (const Member& member : listed) conference->members.update(member);
    tell_members(*conference, listed);
}

// ---- Who speaks

// "1002/3/0/12": a number and what the server has measured.
CALL_S_SPEAKER speaker_in(std::string_view text) {
    // Cuts off the part before the next slash and moves on: from "1002/3/0/12" come 1002, 3, 0 and
    // 12. The last part has no slash after it, so min keeps the step within the text; after that,
    // each part is empty.
    const auto next = [&text] {
        const std::string_view part = text.substr(0, text.find('/'));
        text.remove_prefix(std::min(text.size(), part.size() + 1));
        return part;
    };
    CALL_S_SPEAKER speaker{};
    copy_text(speaker.acName, next().substr(0, 64));
    // Parts that are missing or aren't numbers become 0.
    for (int32_t& value : speaker.alValue) value = static_cast<int32_t>(number_in(next()).value_or(0));
    return speaker;
}

void on_speakers(uint32_t account, const ControlNotice& notice) {
    const Conference* conference = find_by_name(account, notice.conference());
    if (!conference) return;
    CALL_S_CONF_SPEAKER speakers{};
    const auto names = first_names(notice["attendee-eid"]);
    if (!names.empty()) copy_text(speakers.acSpeakerNum, names[0]);
    if (names.size() > 1) copy_text(speakers.acSecondText, names[1]);
    const std::string measured = std::string(notice["network-quality"]) + '#';
    const auto qualities = first_names(measured);
    for (size_t i = 0; i < qualities.size(); ++i) speakers.astSpeaker[i] = speaker_in(qualities[i]);
    tell(events::conference_speakers, conference->id, speakers);
}

// ---- End

void on_end(uint32_t account, const ControlNotice& notice) {
    const Conference* conference = find_by_name(account, notice.conference());
    if (!conference || notice.service != Service::data) return;
    // The end of any other conference is the end of its call.
    if (!conference->is_for_data_of_call && !config::telephone_system(account).names_conference_after_chairman) return;
    // Kept because give_up may destroy the record before the client is told.
    const uint32_t id = conference->id;
    give_up(*conference);
    tell(events::server_conference_ended, id);
}

struct NoticeRow {
    Command command;
    void (*act)(uint32_t account, const ControlNotice& notice);
};

// Each command that ControlNotice::read can give needs a row here, as on_text_notice goes straight
// to the row it finds. Only information is dealt with earlier.
constexpr NoticeRow rows[] = {
    {Command::remove, on_end},
    {Command::end, on_end},
    {Command::created, on_creation},
    {Command::creation_failed, on_creation},
    {Command::member_joined, on_member<joined>},
    {Command::member_not_reached, on_member<failed>},
    {Command::member_left, on_member<left>},
    {Command::let_speak, on_member<changed_right<1>>},
    {Command::mute, on_member<changed_right<0>>},
    {Command::speakers, on_speakers},
    {Command::data_of_call, on_data_of_call},
    {Command::member_list, on_list},
};

}  // namespace

void on_text_notice(uint32_t account, const char* server, const ControlLines& lines) {
    const auto notice = ControlNotice::read(lines);
    if (!notice) {
        LOG_WARNING("a notice of a conference server can't be understood");
        return;
    }
    // Has no row and must be handled before the search; on_description also needs the server,
    // which the handlers in the table don't get.
    if (notice->command == Command::information) {
        if (!conference_control_is_on()) on_description(account, server, *notice);
        return;
    }
    const auto row = std::ranges::find(rows, notice->command, &NoticeRow::command);
    row->act(account, *notice);
}

}  // namespace zan::conferences
