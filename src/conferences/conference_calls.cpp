// The call that brings this client into a conference: the server's, or one that the server has moved there.

#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_info.h"
#include "calls/call_life.h"
#include "calls/call_table.h"
#include "calls/changes/change_notices.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/stage_rows.h"
#include "calls/steps/operation_kinds.h"
#include "common/quotes.h"
#include "common/text.h"
#include "conferences/join_information.h"
#include "conferences/other_telephone.h"
#include "conferences/server.h"
#include "conferences/stage_tables.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/conference_control.h"
#include "events/conferences.h"

namespace zan::conferences {

namespace {

using std::chrono::seconds;

// Another program steers the conferences, and hears of them in this client's place.
bool is_steered_elsewhere(const Call& call) {
    return conference_control_is_on() && !config::phone_joint_is_on(call.account);
}

// ---- The conferences that this client creates

// Its call is answered without the user: nobody else may place it.
bool may_be_the_server(const ConnectionInfo& caller) {
    if (!caller.may_be_conference) return false;
    const config::TelephoneSystem& system = config::telephone_system(caller.account);
    if (system.anyone_may_be_conference) return true;
    const std::string_view number = text_of(caller.number),
                           own = text_of(config::sip_account(caller.account)->account.auth.number);
    if (config::is_desk_phone(caller.account)) return number == own;
    return own.find(number) != own.npos || (system.names_conference_after_chairman &&
                                            number == text_or_empty(config::compatible_own_number(caller.account)));
}

void stay_out(const OperationTarget& target, uint32_t) {
    const Conference* conference = find_by_call(target.main_call);
    if (!conference) return;
    tell_not_connected(*conference);
    close(*conference);
}

// As any call is answered. But when the others can't be held, no user is there who could try again.
const OperationKind coming_in = [] {
    OperationKind kind = answering;
    kind.give_up = stay_out;
    return kind;
}();

Result let_server_in(Conference& conference, Call& call, const ConnectionInfo& server) {
    const uint32_t id = conference.id, call_id = call.id;
    if (conference.state != State::creating) return CALL_E_ERR_CONF_STATE_ERROR;
    conference.timer.stop();
    end_creation(conference);
    conference.state = State::ringing;
    if (conference.name.empty()) give_name(conference, usual_name(text_of(server.focus.conference_id)));
    // A conference that is named after its chairman runs beside the other calls: they may be mixed into it.
    const uint32_t result =
        emergency_call()
            ? Result{CALL_E_ERR_SERVICE_RUNNING}
            : run_operation(coming_in, {.main_call = call_id, .holds_nobody = conference.named_after_chairman});
    if (result == 0 || !find(id)) return result;
    LOG_ERROR("the server's call 0x%x can't be answered: 0x%x", call_id, result);
    tell_not_connected(conference);
    forget(conference);
    return result;
}

// ---- The conferences of others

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

Result ring(Call& call, const ConnectionInfo& server) {
    constexpr seconds longest_ringing{60};
    if (const uint32_t failed = alert_caller(call)) return failed;
    const Opened opened = open(call.account, call.id);
    if (!opened.conference) return opened.error;
    Conference& conference = *opened.conference;
    attach(conference, call);
    give_name(conference, usual_name(text_of(server.focus.conference_id)));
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

void tell_other_program(const Call& call, const CALL_S_BETRANSFER_TO_CONF& moved) {
    ConferenceOfCall conference{};
    conference.type = moved.ulMediaType;
    copy_text(conference.group_uri, text_of(moved.acGroupUri));
    copy_text(conference.index, text_of(moved.acConfIndex));
    conference_control::tell(conference_control::Notice::transferred, call.id, 0, bytes_of(conference));
}

}  // namespace

void tell_connected(Conference& conference) {
    constexpr seconds until_server_listens{3};
    conference.state = State::running;
    conference.timer.stop();
    if (conference.type == on_sip_server) wait(conference, until_server_listens);
    tell(events::server_conference_connected, conference.id, 0,
         {conference.id, conference.call, 0, conference.media, conference.topology});
    other_telephone.hears_of(conference);
}

namespace {

bool is_awaited(const Conference* conference) { return conference->state == State::creating; }

// The conference that this client has asked for, and whose server calls now. The user may have given it up meanwhile.
const Conference* calling_conference(const ConnectionInfo& caller) {
    if (!config::sip_account(caller.account) || !may_be_the_server(caller)) return nullptr;
    std::vector<Conference*> expected = all_asked();
    std::erase_if(expected, [&](const Conference* asked) {
        if (asked->made_of_call || asked->is_for_data_of_call) return true;  // neither needs a call from its server
        const bool is_given_up = asked->state == State::unwanted || (asked->state == State::ending && asked->is_ours);
        return asked->account != caller.account || !(is_awaited(asked) || is_given_up);
    });
    std::ranges::stable_partition(expected, is_awaited);

    const std::string name = usual_name(text_of(caller.focus.conference_id));
    const auto named = std::ranges::find(expected, name, &Conference::name);
    if (!name.empty() && named != expected.end()) return *named;
    const auto meant = std::ranges::find_if(expected, [&](const Conference* asked) {
        const bool may_have_any_name = is_awaited(asked) || asked->name.empty();
        return may_have_any_name && (asked->named_after_chairman || caller.focus.is_focus);
    });
    return meant != expected.end() ? *meant : nullptr;
}

bool is_invitation(const Call& call, const ConnectionInfo& caller) {
    constexpr uint32_t without_pictures = 0;
    if (config::uses_kobb_conference_control()) return false;
    if (call.conference.id != 0) return true;
    if (!caller.focus.is_focus) return false;
    const uint32_t topology = call.conference.topology;
    const bool is_known = topology == simple_topology ||
                          (topology == topology_of_one_picture && config::conferences()->uc_mode == without_pictures);
    if (!is_known && (!conference_control_is_on() || topology == unknown_topology)) return false;
    return !any_is_active();
}

void look_for_invitation(Call& call, const ConnectionInfo& caller) {
    call.conference.is_invitation = is_invitation(call, caller);
    if (call.conference.is_invitation && (conference_control_is_on() || call.conference.id != 0))
        call.is_expected = true;
}

bool is_invited(const Call& call) { return call.conference.is_invitation; }

Result on_invitation(Call& call, const ConnectionInfo& caller) {
    if (Conference* conference = find(call.conference.id)) return let_server_in(*conference, call, caller);
    return ring(call, caller);
}

}  // namespace

std::optional<Result> meet_own_conference(ConnectionInfo& caller) {
    const Conference* conference = calling_conference(caller);
    caller.call_id = conference ? conference->call : 0;
    if (!conference || is_awaited(conference)) return {};
    constexpr uint32_t declined = 603;
    LOG_INFO("conference 0x%x calls, but was given up", conference->id);
    return logged(signalling::end_connection(caller.connection, caller.protocol, declined));
}

// The chairman's own conference runs beside the other calls.
static bool chairs(const Conference& conference) {
    if (!config::telephone_system(conference.account).names_conference_after_chairman) return false;
    const std::string_view own_number = text_or_empty(config::compatible_own_number(conference.account));
    return !own_number.empty() && own_number.substr(0, 32) == conference.chairman;
}

Result answer(uint32_t id, uint32_t line, bool with_video) {
    return with(id, [=](Conference& conference) -> Result {
        constexpr uint32_t without_pictures = 0;
        const bool has_picture =
            (conference.media & picture) != 0 && config::conferences()->uc_mode != without_pictures &&
            (conference.topology == topology_of_one_picture || conference.topology == topology_in_words);
        if (Call* call = find_call(conference.call); call && chairs(conference)) call->needs_hold = false;
        const uint32_t refused = for_call<services::answer>(conference.call, line, with_video && has_picture);
        if (refused == 0 && find(id)) conference.timer.stop();
        return refused;
    });
}

namespace {

void on_connected(Call& call) {
    const uint32_t call_id = call.id;
    if (is_steered_elsewhere(call)) return tell_conference_control_connected(call);
    tell_connected(call);
    if (!find_call(call_id)) return;
    if (call.aim == CallAim::one_key_conference) return;
    if (Conference* conference = find(call.conference.id)) tell_connected(*conference);
}

}  // namespace

void on_ended(Call& call) {
    const Conference* conference = find_by_call(call.id);
    if (!conference) return;  // it has ended its call, not the other way round
    const uint32_t id = conference->id;
    const bool never_came = conference->is_ours && conference->state == State::ringing;
    if (is_steered_elsewhere(call))
        conference_control::tell(conference_control::Notice::ended, call.id);
    else if (never_came)
        tell_not_connected(*conference);
    end_creation(*conference);
    forget(*conference);
    if (!never_came && !is_steered_elsewhere(call)) tell(events::server_conference_ended, id);
}

namespace {

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::before_incoming, always, in_stage<look_for_invitation>, next},
    {CallStage::incoming, is_invited, in_stage<on_invitation>, stop_on_error},
    {CallStage::connected, is_server_conference_call, in_stage<on_connected>, next},
};

constexpr StageRow rows_of_end[] = {
    {CallStage::ended, is_server_conference_call, in_stage<on_ended>, next},
};

}  // namespace

constinit const StageTable conference_stages = rows;
constinit const StageTable conference_end_stages = rows_of_end;

void on_moved(Call& call, const ConferenceFocus& conference) {
    // Where others steer the conferences, this side has only got another session.
    if (config::uses_kobb_conference_control()) return on_session_modified(call, 0);
    on_transferred(call, conference);
}

void on_transferred(Call& call, const ConferenceFocus& focus) {
    const std::string name = usual_name(text_of(focus.conference_id));
    if (name.empty() || call.in_local_conference) return;
    // A server that describes its conference in words steers it by itself: the call stays a call.
    if (focus.information[0] && !conference_control_is_on())
        return tell(events::transferred_to_preset_conference, call.id, info_of(call));
    if (Conference* expected = find_by_name(call.account, name); expected && expected->made_of_call) {
        end_creation(*expected);
        return tell_connected(*expected);
    }
    if (call.conference.id != 0 || any_is_active()) {
        LOG_ERROR("call 0x%x can't belong to one more conference", call.id);
        return;
    }
    const Opened opened = open(call.account, call.id);
    if (!opened.conference) return;
    Conference& conference = *opened.conference;
    attach(conference, call);
    give_name(conference, name);
    conference.topology = call.conference.topology;
    conference.state = State::running;
    CALL_S_BETRANSFER_TO_CONF moved{conference.id, call.id, {}, {}, conference.media, 0, {}};
    moved.enTopology = static_cast<int32_t>(conference.topology);
    copy_text(moved.acGroupUri, call.conference.group_uri);
    copy_text(moved.acConfIndex, name);
    if (is_steered_elsewhere(call))
        tell_other_program(call, moved);
    else
        tell(events::moved_into_server_conference, conference.id, call.id, moved);
    if (config::is_desk_phone(call.account)) tell_own_address(conference);
    other_telephone.hears_of(conference);
}

uint32_t call_of(uint32_t id) {
    const Conference* conference = find(id);
    return conference ? conference->call : no_id;
}

}  // namespace zan::conferences
