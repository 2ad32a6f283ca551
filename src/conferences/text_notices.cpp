// What a conference server that writes lines of text tells of its conferences.

#include "calls/conference/conference_control_mode.h"
#include "calls/find_call.h"
#include "common/text.h"
#include "conferences/control_text.h"
#include "conferences/notices.h"
#include "conferences/server.h"
#include "conferences/text_server.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

struct Sender {
    uint32_t account;
    std::string_view address;
};

// A server speaks for its own conferences only.
Conference* conference_named(const Sender& sender, std::string_view name) { return find_by_name(sender.account, name); }

// Of a call that gets one for its data, and whose server has given no name yet.
Conference* unnamed_conference(const Sender& sender) {
    return first([&](const Conference& other) { return other.account == sender.account && other.is_for_data_of_call; });
}

// One that its server tells of first, whatever kind the client itself would ask.
Opened open_for(const Sender& sender, uint32_t call) {
    const Opened opened = open(sender.account, call);
    if (opened.conference) opened.conference->type = on_text_server;
    return opened;
}

// ---- Creation

// "3-ABC": the place in our table, then the server's name; or the name alone.
struct CreatedName {
    Conference* conference = nullptr;
    std::string_view name;
};

CreatedName created_conference(const Sender& sender, std::string_view id) {
    const size_t dash = id.find('-');
    const std::string_view name = dash == id.npos ? id : id.substr(dash + 1);
    if (Conference* known = conference_named(sender, name)) return {known, name};
    if (dash == id.npos) return {unnamed_conference(sender), name};
    const auto place = number_in(id.substr(0, dash));
    return {
        first([&](const Conference& other) { return other.account == sender.account && place == (other.id & 0xFF); }),
        name};
}

bool is_unwanted(const Sender& sender, const ControlNotice& notice) {
    const std::string_view id = notice.conference();
    const size_t dash = id.find('-');
    const auto place = number_in(id.substr(0, dash));
    Conference* unwanted = place ? find_unwanted(sender.account, *place) : nullptr;
    if (!unwanted) return false;
    const bool succeeded = notice.command == Command::created && dash != id.npos;
    end_unwanted(*unwanted, succeeded ? usual_name(id.substr(dash + 1)) : "");
    return true;
}

void on_creation(const Sender& sender, const ControlNotice& notice) {
    if (is_unwanted(sender, notice)) return;
    const auto [conference, name] = created_conference(sender, notice.conference());
    if (!conference) return;
    const bool is_data = notice.service == Service::data && conference->state == State::running;
    if (!is_data && !awaits_creation(*conference)) {
        LOG_WARNING("nobody waits for conference 0x%x to be created", conference->id);
        return;
    }
    const bool succeeded = notice.command == Command::created;
    if (!succeeded && is_data) {
        constexpr uint32_t refused = 1;
        return tell(events::server_conference_not_created, conference->id, refused);
    }
    if (!succeeded) return on_not_created(*conference, 1);
    if (name.empty()) return;
    conference->name = usual_name(name);
    if (const std::string_view code = notice["conf-code"]; !code.empty()) conference->access_code = code;
    if (notice.service == Service::data) conference->media |= picture | data;
    on_created(*conference);
}

// ---- Members

template <auto act>
void on_member(const Sender& sender, const ControlNotice& notice) {
    if (Conference* conference = conference_named(sender, notice.conference()))
        act(*conference, std::string(notice["attendee-eid"]));
}

void joined(Conference& conference, const std::string& number) {
    conference.members.update(new_member(number, attendee, present));
    tell(events::conference_member_joined, conference.id, number.c_str());
}

void failed(Conference& conference, const std::string& number) {
    if (conference.members.find(number)) conference.members.update(new_member(number, attendee, not_reached));
    tell(events::conference_member_failed, conference.id, number.c_str());
}

void left(Conference& conference, const std::string& number) {
    conference.members.remove(number);
    take_leaving(conference, number);
    tell(events::conference_member_left, conference.id, number.c_str());
}

template <uint32_t may_speak>
void changed_right(Conference& conference, const std::string& number) {
    Member* member = conference.members.find(number);
    if (!member) return;
    member->ulRight = may_speak;
    tell(events::conference_right_changed, conference.id, 0, may_speak, number.c_str());
}

void on_list(const Sender& sender, const ControlNotice& notice) {
    if (notice.attendees.empty()) return;
    Conference* conference = conference_named(sender, notice.conference());
    if (!conference) return;
    const auto follow = [&](bool& state, std::string_view key, const auto& event) {
        const uint32_t now = notice.number(key);
        if (state != (now != 0)) tell(event, conference->id, now);
        state = now != 0;
    };
    follow(conference->is_muted, "isMute", events::server_conference_mute_changed);
    follow(conference->is_locked, "isLock", events::server_conference_lock_changed);
    if (const std::string_view chairman = notice["chairman"]; !chairman.empty()) conference->chairman = chairman;
    const std::vector<Member> listed = members_in(notice.attendees);
    for (const Member& member : listed) conference->members.update(member);
    tell_members(*conference, listed);
}

// ---- Who speaks

// "1002/3/0/12": a number and what the server has measured.
CALL_S_SPEAKER speaker_in(std::string_view text) {
    const auto next = [&text] {
        const std::string_view part = text.substr(0, text.find('/'));
        text.remove_prefix(std::min(text.size(), part.size() + 1));
        return part;
    };
    CALL_S_SPEAKER speaker{};
    copy_text(speaker.acName, next().substr(0, 64));
    for (int32_t& value : speaker.alValue) value = static_cast<int32_t>(number_in(next()).value_or(0));
    return speaker;
}

void on_speakers(const Sender& sender, const ControlNotice& notice) {
    const Conference* conference = conference_named(sender, notice.conference());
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

// ---- Data

CALL_S_DATACONF_PARAM data_parameters(const ControlNotice& notice, std::string_view chairman) {
    CALL_S_DATACONF_PARAM parameters{};
    parameters.ulCallID = no_id;
    copy_text(parameters.data_conf_id, notice.conference());
    copy_text(parameters.auth_key, notice["authkey"]);
    copy_text(parameters.cm_addr, notice["cm-address"]);
    copy_text(parameters.group_uri, notice["group-uri"]);
    copy_text(parameters.conf_type, notice["ext-conf-type"]);
    copy_text(parameters.char_man, chairman);
    return parameters;
}

// The far end of our call has begun to show something: the call gets a conference for it.
void on_data_of_call(const Sender& sender, const ControlNotice& notice) {
    const std::string_view chairman = notice["attendee-eid"];
    Conference* conference = conference_named(sender, notice.conference());
    if (!conference) {
        const Call* talking = first_call([&](const Call& call) {
            return call.account == sender.account && call.state == CallState::live && !call.in_local_conference;
        });
        const bool is_free = talking && !find_by_call(talking->id);
        const Opened opened = open_for(sender, is_free ? talking->id : no_id);
        if (!opened.conference) return;
        conference = opened.conference;
        if (Call* call = find_call(conference->call)) attach(*conference, *call);
    }
    conference->name = usual_name(notice.conference());
    conference->chairman = chairman;
    conference->is_for_data_of_call = true;
    CALL_S_DATACONF_PARAM parameters = data_parameters(notice, chairman);
    parameters.ulConfID = conference->id;
    parameters.ulCallID = conference->call;
    parameters.be_p2p_data_conf = 1;
    tell(events::data_conference, conference->id, parameters);
}

// ---- What the conference is like

// The notice that makes a call one with a conference: its far end is the chairman.
Conference* conference_of_call_with(const Sender& sender, const ControlNotice& notice) {
    const std::string_view chairman = notice["chairman"];
    Call* call = chairman.empty() ? nullptr : first_call([=](const Call& other) {
        return other.account == sender.account &&
               (other.remote.number == chairman || other.remote.tel_number == chairman);
    });
    if (!call || find_by_call(call->id)) return nullptr;
    Conference* conference = open_for(sender, call->id).conference;
    if (!conference) return nullptr;
    attach(*conference, *call);
    conference->name = usual_name(notice.conference());
    conference->named_after_chairman = config::telephone_system(call->account).names_conference_after_chairman;
    conference->media = notice.service == Service::data ? sound | picture | data : sound;
    conference->state = State::running;
    CALL_S_BETRANSFER_TO_CONF moved{conference->id, call->id, {}, {}, conference->media, 0, {}};
    copy_text(moved.acGroupUri, notice["group-uri"]);
    copy_text(moved.acConfIndex, conference->name);
    tell(events::moved_into_server_conference, conference->id, call->id, moved);
    return conference;
}

Conference* conference_of(const Sender& sender, const ControlNotice& notice) {
    if (Conference* known = conference_named(sender, notice.conference())) return known;
    if (Conference* unnamed = unnamed_conference(sender)) {
        unnamed->name = usual_name(notice.conference());
        return unnamed;
    }
    return conference_of_call_with(sender, notice);
}

void tell_data_without_call(const Sender& sender, const ControlNotice& notice) {
    const Opened opened = open_for(sender, no_id);
    if (!opened.conference) return;
    opened.conference->name = usual_name(notice.conference());
    CALL_S_DATACONF_PARAM parameters = data_parameters(notice, notice["chairman"]);
    parameters.ulConfID = opened.conference->id;
    tell(events::data_conference, opened.conference->id, parameters);
}

// The own number may have its domain behind it; but 1001 isn't 100.
bool is_own_number(uint32_t account, std::string_view number) {
    const SipAccountSettings* settings = config::sip_account(account);
    const std::string_view own = settings ? text_of(settings->account.auth.number) : std::string_view();
    if (number.empty() || !own.starts_with(number)) return false;
    return own.size() == number.size() || own[number.size()] == '@' || own[number.size()] == ';';
}

void follow_chairman(Conference& conference, const ControlNotice& notice) {
    const std::string chairman(notice["chairman"]);
    if (chairman.empty()) return;
    conference.chairman = chairman;
    if (is_own_number(conference.account, chairman) && !conference_control_is_on()) conference.is_ours = true;
    if (notice.service == Service::sound) tell(events::conference_chairman, conference.id, chairman.c_str());
}

void follow_data(Conference& conference, const ControlNotice& notice) {
    CALL_S_DATACONF_PARAM parameters = data_parameters(notice, notice["chairman"]);
    parameters.ulConfID = conference.id;
    parameters.ulCallID = conference.call;
    parameters.role = conference.is_ours;
    tell(events::data_conference, conference.id, parameters);
    conference.key = notice["authkey"];
    conference.manager = notice["cm-address"];
    for (const FarEnd& far_end : conference.beside) logged(add_peer_to_data(conference.id, far_end.number.c_str()));
}

// The server speaks of it before it calls, or while its call still rings.
bool awaits_its_call(const Conference& conference) {
    const Call* call = find_call(conference.call);
    return call && !call->connected() && !conference.is_for_data_of_call;
}

void learn(const Sender& sender, const ControlNotice& notice) {
    const bool is_steered_elsewhere = conference_control_is_on();
    Conference* conference = conference_of(sender, notice);
    const bool has_data = notice.service == Service::data;
    if (!conference) {
        const bool is_for_us = has_data && config::telephone_system(sender.account).names_conference_after_chairman;
        if (is_for_us) tell_data_without_call(sender, notice);
        return;
    }
    const std::string own_address = config::telephone_system(conference->account).names_conference_after_chairman
                                        ? config::conference_control_number(conference->account)
                                        : "";
    conference->address = own_address.empty() ? std::string(sender.address) : own_address;
    follow_chairman(*conference, notice);
    if (!is_steered_elsewhere) logged(tell_of_paired_phone(*conference));
    conference->media = has_data ? sound | picture | data : sound;
    if (!config::is_desk_phone(conference->account) && !awaits_its_call(*conference))
        conference->state = State::running;
    tell_subject(*conference, notice["sbj"]);
    if (!is_steered_elsewhere && logged(tell_terminal_type(*conference))) return;
    if (has_data) follow_data(*conference, notice);
}

void on_information(const Sender& sender, const ControlNotice& notice) {
    if (!conference_control_is_on()) learn(sender, notice);
}

// ---- End

void on_end(const Sender& sender, const ControlNotice& notice) {
    const Conference* conference = conference_named(sender, notice.conference());
    if (!conference || notice.service != Service::data) return;
    // The end of any other conference is the end of its call.
    if (!conference->is_for_data_of_call && !config::telephone_system(sender.account).names_conference_after_chairman)
        return;
    const uint32_t id = conference->id;
    give_up(*conference);
    tell(events::server_conference_ended, id);
}

struct NoticeRow {
    Command command;
    void (*act)(const Sender& sender, const ControlNotice& notice);
};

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
    {Command::information, on_information},
};

}  // namespace

void on_description(uint32_t account, const char* server, const ControlNotice& notice) {
    learn({account, server}, notice);
}

void on_text_notice(uint32_t account, const char* server, const ControlLines& lines) {
    const auto notice = ControlNotice::read(lines);
    if (!notice) {
        LOG_WARNING("a notice of a conference server can't be understood");
        return;
    }
    const auto row = std::ranges::find(rows, notice->command, &NoticeRow::command);
    row->act({account, server}, *notice);
}

}  // namespace zan::conferences
