// What a conference server that writes lines of text says of a conference itself: who chairs it, its subject, and its
// data.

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

// Finds by account alone, for a description whose conference name isn't in the table.
Conference* unnamed_conference(uint32_t account) {
    return first([&](const Conference& other) { return other.account == account && other.is_for_data_of_call; });
}

namespace {

// One that its server tells of first, whatever kind the client itself would ask.
Opened open_for(uint32_t account, uint32_t call) {
    const Opened opened = open(account, call);
    if (opened.conference) opened.conference->type = on_text_server;
    return opened;
}

// The caller has to put in the conference id, and the call if there is one; until then the call is
// no_id. The chairman is handed in because the notices don't agree on the key that holds him.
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

// The notice that makes a call one with a conference: its far end is the chairman.
Conference* conference_of_call_with(uint32_t account, const ControlNotice& notice) {
    // Without a chairman no call is searched for, since an empty text would match a call that has
    // no telephone number noted.
    const std::string_view chairman = notice["chairman"];
    Call* call = chairman.empty() ? nullptr : first_call([=](const Call& other) {
        return other.account == account && (other.remote.number == chairman || other.remote.tel_number == chairman);
    });
    // A call that already belongs to a conference isn't given a second one.
    if (!call || find_by_call(call->id)) return nullptr;
    Conference* conference = open_for(account, call->id).conference;
    if (!conference) return nullptr;
    attach(*conference, *call);
    conference->name = usual_name(notice.conference());
    conference->named_after_chairman = config::telephone_system(call->account).names_conference_after_chairman;
    conference->media = notice.service == Service::data ? sound | picture | data : sound;
    conference->state = State::running;
    // The members stand by position; the two texts start empty and are copied in below.
    CALL_S_BETRANSFER_TO_CONF moved{conference->id, call->id, {}, {}, conference->media, 0, {}};
    copy_text(moved.acGroupUri, notice["group-uri"]);
    copy_text(moved.acConfIndex, conference->name);
    tell(events::moved_into_server_conference, conference->id, call->id, moved);
    return conference;
}

// Goes from the surest sign to the weakest: the name, then a conference for the data of a call,
// then a call with the chairman. The second takes on the name from the notice, so the next notice
// finds it by that.
Conference* conference_of(uint32_t account, const ControlNotice& notice) {
    if (Conference* known = find_by_name(account, notice.conference())) return known;
    if (Conference* unnamed = unnamed_conference(account)) {
        unnamed->name = usual_name(notice.conference());
        return unnamed;
    }
    return conference_of_call_with(account, notice);
}

// The conference is opened without a call, and the parameters keep no_id to say so. If none can be
// opened, the clients hear nothing.
void tell_data_without_call(uint32_t account, const ControlNotice& notice) {
    const Opened opened = open_for(account, no_id);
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
    // Equal length is tested first, so that own[number.size()] is read only where a character
    // follows. For "1001@host", "1001" is followed by "@" and matches, while "100" is followed by
    // "1" and doesn't.
    return own.size() == number.size() || own[number.size()] == '@' || own[number.size()] == ';';
}

// A notice without a chairman leaves the one known before. is_ours is only ever set here, not
// taken back when somebody else becomes chairman.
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
    // 1 for a conference of ours, else 0. follow_chairman() may have set this from the same
    // notice, so it has to run first.
    parameters.role = conference.is_ours;
    tell(events::data_conference, conference.id, parameters);
    conference.key = notice["authkey"];
    conference.manager = notice["cm-address"];
    // Comes last, when the conference holds the key and manager of its data. A far end that can't
    // be added is logged and doesn't keep the next from being tried.
    for (const FarEnd& far_end : conference.beside) logged(add_peer_to_data(conference.id, far_end.number.c_str()));
}

// The server speaks of it before it calls, or while its call still rings.
bool awaits_its_call(const Conference& conference) {
    // False as well when there is no call at all, as there is then nothing to wait for.
    const Call* call = find_call(conference.call);
    return call && !call->connected() && !conference.is_for_data_of_call;
}

}  // namespace

// Here attendee-eid names the chairman. A conference known by name is brought up to date;
// otherwise one is opened, on the live call if that is free. The clients are told either way.
void on_data_of_call(uint32_t account, const ControlNotice& notice) {
    const std::string_view chairman = notice["attendee-eid"];
    Conference* conference = find_by_name(account, notice.conference());
    if (!conference) {
        const Call* talking = first_call([&](const Call& call) {
            return call.account == account && call.state == CallState::live && !call.in_local_conference;
        });
        // Only the first live call is considered. If it already has a conference, the new one is
        // opened with no_id instead.
        const bool is_free = talking && !find_by_call(talking->id);
        const Opened opened = open_for(account, is_free ? talking->id : no_id);
        if (!opened.conference) return;
        conference = opened.conference;
        if (Call* call = find_call(conference->call)) attach(*conference, *call);
    }
    conference->name = usual_name(notice.conference());
    conference->chairman = chairman;
    // By this mark unnamed_conference() finds it when a description with another name arrives.
    conference->is_for_data_of_call = true;
    CALL_S_DATACONF_PARAM parameters = data_parameters(notice, chairman);
    parameters.ulConfID = conference->id;
    parameters.ulCallID = conference->call;
    parameters.be_p2p_data_conf = 1;
    tell(events::data_conference, conference->id, parameters);
}

// Brings a conference up to date with what its server says. The chairman is followed before the
// data, because the role told with the data depends on whether the conference is ours.
void on_description(uint32_t account, const char* server, const ControlNotice& notice) {
    const bool is_steered_here = !conference_control_is_on();
    Conference* conference = conference_of(account, notice);
    const bool has_data = notice.service == Service::data;
    // Only data on a system that names conferences after the chairman is still told to the
    // clients; any other notice without a conference is dropped.
    if (!conference) {
        const bool is_for_us = has_data && config::telephone_system(account).names_conference_after_chairman;
        if (is_for_us) tell_data_without_call(account, notice);
        return;
    }
    const std::string own_address = config::telephone_system(conference->account).names_conference_after_chairman
                                        ? config::conference_control_number(conference->account)
                                        : "";
    // The configured control number goes before the sender of the notice, which is used only when
    // there is none.
    conference->address = own_address.empty() ? std::string(server) : own_address;
    follow_chairman(*conference, notice);
    if (is_steered_here) logged(tell_of_paired_phone(*conference));
    conference->media = has_data ? sound | picture | data : sound;
    // While its call still rings, the state is left alone: on_ended() takes an own conference that
    // is still ringing for one that never came about.
    if (!config::is_desk_phone(conference->account) && !awaits_its_call(*conference))
        conference->state = State::running;
    tell_subject(*conference, notice["sbj"]);
    // If telling the terminal type fails, the data in this notice isn't followed.
    if (is_steered_here && logged(tell_terminal_type(*conference))) return;
    if (has_data) follow_data(*conference, notice);
}

}  // namespace zan::conferences
