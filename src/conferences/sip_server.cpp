// Requests to a conference server that wants the conference password: each asks for a random text first, and comes with
// the proof that is made of it.

#include "common/text.h"
#include "conferences/control_text.h"
#include "conferences/notices.h"
#include "conferences/password.h"
#include "conferences/server.h"
#include "config/config_readers.h"
#include "events/conferences.h"
#include "platform/sip/sip_api.h"

namespace zan::conferences {

namespace {

constexpr uint32_t failed = 1;  // as clients hear of whatever this server refuses

using OnOutcome = std::function<void(Conference& conference, bool succeeded, const ControlLines& answer)>;

std::string request_for_random() { return *ControlRequest().add("request", "random").text(); }

// Empty when the answer can't be read, the account has no settings or the random text can't be
// used. with_proof takes that as a failure, so no request goes out without a proof.
std::string proof_for(uint32_t account, const std::string& answer) {
    const auto lines = ControlLines::read(answer);
    const SipAccountSettings* settings = config::sip_account(account);
    if (!lines || !settings) return {};
    return proof_of_password(text_of(settings->account.uc_account),
                             text_of(settings->account.conference_password_digest), (*lines)["random"]);
}

// None when the server hasn't given a random text.
std::optional<std::string> with_proof(uint32_t account, const std::string& conference, std::string_view what,
                                      const ControlRequest& facts, const std::string& answer) {
    const std::string proof = proof_for(account, answer);
    if (proof.empty()) return {};
    ControlRequest request;
    request.add("request", what);
    // Before the server has named the conference, as at its creation, this line is left out.
    if (!conference.empty()) request.add("conference", conference);
    return request.add("digest", proof).add(facts).text();
}

// Takes two rounds: the first fetches a random text, the second sends the request itself with the
// proof. The result returned here tells only how the first sending went. Whatever happens later
// reaches on_outcome, unless the conference is gone by then.
Result request(Conference& conference, std::string_view what, const ControlRequest& facts, OnOutcome on_outcome) {
    // Checked before anything is sent, so that facts without a usable text are refused at once and
    // not after a round to the server.
    if (!facts.text()) return CALL_E_ERR_PARAM_ERROR;
    return ask(
        conference, request_for_random(), [=](Conference& conference, uint32_t refusal, const std::string& answer) {
            // The conference was given up before the server had made it. The request itself is
            // then held back, and on_outcome hears of a failure, which lets create finish the
            // unwanted record.
            const bool is_left = conference.state == State::unwanted && conference.name.empty();
            const auto text = refusal || is_left ? std::nullopt
                                                 : with_proof(conference.account, conference.name, what, facts, answer);
            // An answer that can't be read counts as a failure, even when the server hasn't
            // refused; on_outcome then gets empty lines.
            const auto hear = [=](Conference& conference, uint32_t refusal, const std::string& answer) {
                const auto lines = ControlLines::read(answer);
                on_outcome(conference, refusal == 0 && lines, lines.value_or(ControlLines()));
            };
            // ask returns 0 when the text is on its way, and then hear brings the outcome. In the
            // other cases hear isn't waited for, and the failure is told right here.
            if (!text || ask(conference, *text, hear)) on_outcome(conference, false, {});
        });
}

Result create(Conference& conference, const char*) {
    const SipAccountSettings* settings = config::sip_account(conference.account);
    if (!settings) return CALL_E_ERR_ACCOUNT_INFO_ERROR;
    ControlRequest facts = ControlRequest().add("number", text_of(settings->account.auth.number));
    if (!conference.subject.empty()) facts.add("subject", conference.subject);
    return request(conference, "create", facts, [](Conference& conference, bool succeeded, const ControlLines& answer) {
        // Stays empty after a failure. The last step goes by the name alone, so a success without
        // a name counts as not created too.
        const std::string name = succeeded ? usual_name(answer["conference"]) : "";
        // Comes before the check for a waiting creation: the user has given this conference up,
        // but its record still has to be finished, with the name if the server has given one.
        if (conference.state == State::unwanted) return end_unwanted(conference, name);
        if (!awaits_creation(conference)) return;
        give_name(conference, name);
        conference.pass_code = answer["passcode"];
        !name.empty() ? on_created(conference) : on_not_created(conference, failed);
    });
}

Result invite(Conference& conference, const Numbers& numbers) {
    // Those who are present or already invited drop out; whoever wasn't reached or has gone can be
    // invited again. If nobody is left, nothing is sent.
    const KeptNumbers invited = numbers_to_invite(conference, numbers, {not_reached, gone});
    if (invited.empty()) return CALL_E_ERR_PARAM_ERROR;
    ControlRequest facts;
    for (const std::string& number : invited.all()) facts.add("number", number);
    const uint32_t refused =
        request(conference, "add", facts, [invited](Conference& conference, bool succeeded, const ControlLines&) {
            on_invitation_result(conference, succeeded ? 0 : failed, invited);
        });
    // They are listed as soon as the request is on its way, so that a notice about them finds a
    // member even before the answer. The state is written with its namespace because the
    // parameterless name of this function's list is so close to it.
    if (refused == 0)
        for (const std::string& number : invited.all())
            conference.members.invite(new_member(number, attendee, conferences::invited));
    return refused;
}

Result remove(Conference& conference, const Member& member) {
    const ControlRequest facts = ControlRequest().add("number", text_of(member.acNum));
    // The lambda holds a copy of the member, because the listed one may be changed or removed
    // before the answer comes.
    return request(conference, "drop", facts, [member](Conference& conference, bool succeeded, const ControlLines&) {
        on_removal_result(conference, succeeded ? 0 : failed, member);
    });
}

Result let_speak(Conference& conference, const Member& member, bool may_speak) {
    if (member.enState != present) return CALL_E_ERR_PARAM_ERROR;
    const ControlRequest facts = ControlRequest().add("number", text_of(member.acNum)).add("right", may_speak);
    return request(conference, "modify", facts, [=](Conference& conference, bool succeeded, const ControlLines&) {
        // Looked up again by number, as he may have left meanwhile. The client hears the outcome
        // even then.
        Member* listed = conference.members.find(text_of(member.acNum));
        if (succeeded && listed) listed->ulRight = may_speak;
        tell(events::conference_right_changed, conference.id, succeeded ? 0 : failed, may_speak, member.acNum);
    });
}

// A chairman who logs out has left before the server gives its random text; the others would go on without him.
Result end(Conference& conference) {
    // Only the id is kept: when the record is already gone, the server's answer has nobody left to
    // concern.
    const auto on_end = [id = conference.id](uint32_t refusal, const std::string&) {
        if (Conference* still_there = find_asked(id)) on_end_result(*still_there, refusal ? failed : 0);
    };
    // Holds copies of all that the second text needs and sends it without ask. The reply in ask
    // does nothing once the record is gone, and the server would then never get the request to
    // end.
    const auto on_random = [on_end, account = conference.account, name = conference.name, address = conference.address](
                               uint32_t refusal, const std::string& answer) {
        const auto text = refusal ? std::nullopt : with_proof(account, name, "end", {}, answer);
        // No proof or a failed sending is reported as a failed end, so that on_end_result hears of
        // this too.
        if (!text || logged(sip::ask_conference_server(account, address, *text, on_end))) on_end(failed, "");
    };
    return sip::ask_conference_server(conference.account, conference.address, request_for_random(), on_random);
}

Result add_data(Conference&) { return CALL_E_ERR_OPERATION_ERROR; }

// ---- What the server tells

enum MemberEvent : uint32_t { left, joined, join_failed, speaks, split_off = 5, merged = 7, list = 8 };

void on_left(Conference& conference, const char* number) {
    const Member* member = conference.members.find(number);
    // After join_failed he stays listed as not reached. A later notice that he left tells the
    // client nothing new, and invite can still try him again.
    if (member && member->enState == not_reached) return;
    conference.members.remove(number);
    tell(take_leaving(conference, number) ? events::conference_member_removed : events::conference_member_left,
         conference.id, number);
}

// Somebody already listed, as invite does with those it calls, only changes his state. Anybody
// else has come by himself: he is added and announced as a guest.
void on_joined(Conference& conference, const char* number, bool is_chairman) {
    if (Member* member = conference.members.find(number)) {
        member->enState = present;
        return tell(events::conference_member_joined, conference.id, number);
    }
    conference.members.add(new_member(number, is_chairman ? chairman : attendee, present));
    tell(events::conference_guest_joined, conference.id, number);
}

void on_speaks(Conference& conference, const char* number) {
    CALL_S_CONF_SPEAKER speaker{};
    copy_text(speaker.acSpeakerNum, number);
    tell(events::conference_speakers, conference.id, speaker);
}

void on_list(Conference& conference, const ControlLines& lines) {
    bool changed = false;
    // An unreadable list of attendees counts as an empty one. The |= matters: each member is
    // updated, also after the first change was found.
    for (const Member& member : members_in(attendees_in(lines).value_or(std::vector<ControlAttendee>())))
        changed |= conference.members.update(member);
    if (!changed) return;
    if (const std::string_view subject = lines["subject"]; !subject.empty() && subject != conference.subject)
        tell_subject(conference, subject);
    // The client gets all members, not just those that this notice has named.
    tell_members(conference, conference.members.all());
}

}  // namespace

// The functions must stand in the order of the fields of Server; remove and end, for example, are
// told apart only by their places.
const Server sip_server{create, invite, remove, let_speak, end, add_data};

// Finds the conference by the server's name for it and passes the event on. Notices about unknown
// conferences or without a numeric event are dropped.
void on_sip_notice(uint32_t account, const ControlLines& lines) {
    std::string number(lines["number"]);
    const auto event = number_in(lines["event"]);
    Conference* conference = find_by_name(account, lines["conference"]);
    if (!conference || !event) return;
    // A list concerns the whole conference and needs no number, so it goes before the check for an
    // empty one.
    if (*event == list) return on_list(*conference, lines);
    // Whom this client has invited is listed by the number of his desk phone.
    if (!conference->members.find(number) && conference->members.find(without_pc(number)))
        number.resize(without_pc(number).size());
    if (number.empty()) return;

    // May be null. Leaving, joining and merging cope with numbers that aren't listed, so they come
    // first; the events after the check below need a member.
    Member* member = conference->members.find(number);
    if (*event == left) return on_left(*conference, number.c_str());
    if (*event == joined) return on_joined(*conference, number.c_str(), lines.number("chairman") == 1);
    if (*event == merged) {
        // The other conference is listed like a member, under the number in the notice.
        conference->members.invite(new_member(number, merged_conference, present));
        return tell(events::conference_merged, conference->id, 0, number.c_str());
    }
    if (!member) {
        LOG_ERROR("somebody who isn't listed in conference 0x%x: event %u", conference->id, *event);
        return;
    }
    switch (*event) {
        case join_failed:
            member->enState = not_reached;
            return tell(events::conference_member_failed, conference->id, number.c_str());
        case speaks:
            return on_speaks(*conference, number.c_str());
        case split_off:
            // As in on_left, somebody who was never reached can't go, and he stays listed.
            if (member->enState == not_reached) return;
            conference->members.remove(number);
            return tell(events::conference_split, conference->id, 0, number.c_str());
        default:
            LOG_WARNING("conference 0x%x: unknown event %u", conference->id, *event);
            return;
    }
}

}  // namespace zan::conferences
