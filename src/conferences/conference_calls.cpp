// A conference calls: the user is invited, answers, and is in it as long as its call lasts.

#include "calls/call_info.h"
#include "calls/call_life.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/find_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/stage_rows.h"
#include "common/quotes.h"
#include "common/text.h"
#include "conferences/other_telephone.h"
#include "conferences/server.h"
#include "conferences/stage_tables.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/conference_control.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

constexpr uint32_t without_pictures = 0;  // a mode of all conferences

// Takes name, media and topology from the conference as it stands, so ring() has to set them
// before it calls this.
CALL_S_SERVERCONF_INCOMING_CALL invitation_of(const Conference& conference, const Call& call) {
    const CALL_S_CALL_INFO info = info_of(call);
    CALL_S_SERVERCONF_INCOMING_CALL invitation{};
    invitation.ulConfID = conference.id;
    invitation.ulConfType = conference.media;
    invitation.ulCallID = call.id;
    invitation.ulSipAccountID = call.account;
    copy_text(invitation.acRemoteNum, call.remote.number);
    copy_text(invitation.acRemoteName, without_quotes(call.remote.name));
    copy_text(invitation.acRemoteNumTel, call.remote.tel_number);
    copy_text(invitation.acRemoteNameTel, without_quotes(call.remote.tel_name));
    copy_text(invitation.acGroupUri, call.conference.group_uri);
    copy_text(invitation.acConfIndex, conference.name);
    invitation.bIsAutoAnswer = call.auto_answer;
    invitation.ulAutoAnswerTime = call.auto_answer_time;
    invitation.bIsShareLine = info.bIsShareLine;
    invitation.ulSCALineID = info.ulSCALineID;
    invitation.ulBossLineID = info.ulBossLineID;
    copy_text(invitation.acBossNum, text_of(info.acBossNum));
    invitation.enTopology = conference.topology;
    invitation.enCallType = as_number(call.type);
    return invitation;
}

// The caller is alerted before a conference is opened, so a failure there leaves none behind.
// Either error goes back to the incoming stage, whose row stops on it.
Result ring(Call& call, const ConnectionInfo& server) {
    constexpr std::chrono::seconds longest_ringing{60};
    if (const uint32_t failed = alert_caller(call)) return failed;
    const Opened opened = open(call.account, call.id);
    if (!opened.conference) return opened.error;
    Conference& conference = *opened.conference;
    attach(conference, call);
    give_name(conference, usual_name(text_of(server.focus.conference_id)));
    // Media 0 in the call leaves the conference with the media that it has.
    if (call.conference.media) conference.media = call.conference.media;
    conference.topology = call.conference.topology;
    conference.state = State::ringing;
    wait(conference, longest_ringing);
    const CALL_S_SERVERCONF_INCOMING_CALL invitation = invitation_of(conference, call);
    if (is_steered_elsewhere(call))
        conference_control::tell_incoming(invitation);
    else
        tell(events::server_conference_invites, conference.id, call.id, invitation);
    return 0;
}

// A call that already carries a conference id is an invitation even while another conference is
// active. One without an id must come from a focus, have a topology that passes below, and find no
// active conference.
bool is_invitation(const Call& call, const ConnectionInfo& caller) {
    if (config::uses_kobb_conference_control()) return false;
    if (call.conference.id != 0) return true;
    if (!caller.focus.is_focus) return false;
    const uint32_t topology = call.conference.topology;
    const bool is_known = topology == simple_topology ||
                          (topology == topology_of_one_picture && config::conferences()->uc_mode == without_pictures);
    // With uc_mode 1, topology_of_one_picture isn't among the known ones and passes only while
    // conference control is on. An unknown_topology doesn't pass even then.
    if (!is_known && (!conference_control_is_on() || topology == unknown_topology)) return false;
    return !any_is_active();
}

// Keeps the verdict in the call, because is_invited() reads it at the later incoming stage, where
// it gets no ConnectionInfo. That is why the row for this one takes every call, and at an earlier
// stage.
void look_for_invitation(Call& call, const ConnectionInfo& caller) {
    call.conference.is_invitation = is_invitation(call, caller);
    if (call.conference.is_invitation && (conference_control_is_on() || call.conference.id != 0))
        call.is_expected = true;
}

bool is_invited(const Call& call) { return call.conference.is_invitation; }

// An id that is found in the table means that the server is calling for a conference that exists
// here, so no second one is opened. If the id finds nothing, ring() opens a new one.
Result on_invitation(Call& call, const ConnectionInfo& caller) {
    if (Conference* conference = find(call.conference.id)) return let_server_in(*conference, call, caller);
    return ring(call, caller);
}

// The chairman's own conference runs beside the other calls.
bool chairs(const Conference& conference) {
    if (!config::telephone_system(conference.account).names_conference_after_chairman) return false;
    const std::string_view own_number = text_or_empty(config::compatible_own_number(conference.account));
    // Just the first 32 characters of the own number count: one of 40 characters matches a
    // chairman that equals its first 32. The test for empty comes first, or an account without a
    // number would match a conference whose chairman isn't known yet.
    return !own_number.empty() && own_number.substr(0, 32) == conference.chairman;
}

void on_connected(Call& call) {
    // Telling of the connection may end the call. The id is copied beforehand, and the call is
    // used again only if it can still be found by it.
    const uint32_t call_id = call.id;
    if (is_steered_elsewhere(call)) return tell_conference_control_connected(call);
    tell_connected(call);
    if (!find_call(call_id)) return;
    // For a one-key conference the call is told of, but its conference isn't reported as connected
    // from here.
    if (call.aim == CallAim::one_key_conference) return;
    if (Conference* conference = find(call.conference.id)) tell_connected(*conference);
}

using namespace stage_rows;

// Of the three handlers only on_invitation() returns a result, so only its row can stop on an
// error.
constexpr StageRow rows[] = {
    {CallStage::before_incoming, always, in_stage<look_for_invitation>, next},
    {CallStage::incoming, is_invited, in_stage<on_invitation>, stop_on_error},
    {CallStage::connected, is_server_conference_call, in_stage<on_connected>, next},
};

constexpr StageRow rows_of_end[] = {
    {CallStage::ended, is_server_conference_call, in_stage<on_ended>, next},
};

}  // namespace

// constinit makes the compiler refuse a table that would need code at start-up, so initialisers in
// other files can rely on it.
constinit const StageTable conference_stages = rows;
constinit const StageTable conference_end_stages = rows_of_end;

// The state is running before the clients hear of it. From then on on_ended() reports an end, and
// no longer a conference that never came about.
void tell_connected(Conference& conference) {
    constexpr std::chrono::seconds until_server_listens{3};
    conference.state = State::running;
    // Stopped before wait(), so that this ends the old wait and not the new one of 3 seconds.
    conference.timer.stop();
    if (conference.type == on_sip_server) wait(conference, until_server_listens);
    tell(events::server_conference_connected, conference.id, 0,
         {conference.id, conference.call, 0, conference.media, conference.topology});
    other_telephone.hears_of(conference);
}

Result answer(uint32_t id, uint32_t line, bool with_video) {
    return with(id, [=](Conference& conference) -> Result {
        // The wish for video counts only if the media include a picture, uc_mode isn't 0 and the
        // topology is one of these two. Otherwise the call is answered without video rather than
        // refused.
        const bool has_picture =
            (conference.media & picture) != 0 && config::conferences()->uc_mode != without_pictures &&
            (conference.topology == topology_of_one_picture || conference.topology == topology_in_words);
        // Cleared before the call is answered, so that the answer already finds it so.
        if (Call* call = find_call(conference.call); call && chairs(conference)) call->needs_hold = false;
        const uint32_t refused = for_call<services::answer>(conference.call, line, with_video && has_picture);
        // Answering may take the conference out of the table, which would leave the reference
        // dangling; hence the search by id. After a refusal the timer runs on.
        if (refused == 0 && find(id)) conference.timer.stop();
        return refused;
    });
}

// The end is told in one of three ways: to conference control if that steers the call, through
// tell_not_connected() if an own conference was still ringing, or else by the ended event. An
// invitation from others that ends while it rings takes the last way.
void on_ended(Call& call) {
    const Conference* conference = find_by_call(call.id);
    if (!conference) return;  // it has ended its call, not the other way round
    const uint32_t id = conference->id;
    // Worked out, like the id, before forget(): the event at the end must not touch the conference
    // any more.
    const bool never_came = conference->is_ours && conference->state == State::ringing;
    if (is_steered_elsewhere(call))
        conference_control::tell(conference_control::Notice::ended, call.id);
    else if (never_came)
        tell_not_connected(*conference);
    end_creation(*conference);
    forget(*conference);
    if (!never_came && !is_steered_elsewhere(call)) tell(events::server_conference_ended, id);
}

uint32_t call_of(uint32_t id) {
    const Conference* conference = find(id);
    return conference ? conference->call : no_id;
}

}  // namespace zan::conferences
