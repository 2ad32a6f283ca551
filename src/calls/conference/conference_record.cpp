/*
 * Keeps the one local conference of the run and moves it from state to state as events arrive at
 * set_local_conference_state, which ignores them until the conference is created. Membership
 * stands in two places, the member list here and a flag in each call, and a successful join brings
 * the flags into line with the list. Each notice to the client carries a copy of the conference
 * made at that moment, so state and members must be changed before it is sent.
 */
#include "calls/conference/conference_record.h"

#include <algorithm>

#include "calls/call_record.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

DuringRun<LocalConference> conference;

void join_all_members() {
    // The loop walks a copy of the ids, which lets it remove members from the real list on the
    // way.
    for (const uint32_t call_id : conference->call_ids()) {
        Call* call = find_call(call_id);
        if (!call) {
            conference->remove(call_id);
            if (conference->creator_call == call_id) conference->creator_call = no_id;
            continue;
        }
        call->line.id = conference->creator_line;
        if (!call->in_local_conference) logged(for_call<add_to_local_conference>(call_id));
    }
    // If the creator's call is gone, the first member left takes its place: with 3, 4 and 5 listed
    // and creator 3 gone, the creator becomes 4.
    if (conference->creator_call == no_id && !conference->members.empty())
        conference->creator_call = conference->members.front().callid;
}

void release_members() {
    for (Call& call : all_calls()) {
        if (!call.in_local_conference) continue;
        call.in_local_conference = call.media.is_mixed = false;
    }
}

void end_conference() {
    if (conference->state == CALL_E_LOCAL_CONF_STATE_CREATED) release_members();
    conference->state = CALL_E_LOCAL_CONF_STATE_END;
    // Must come before the record is reset below, or the notice would carry no account, creator or
    // members.
    tell_conference(events::local_conference_ended);
    constexpr uint32_t released = 5;
    *conference = {};
    // The reset has just put the state back to 0 and created to false, so this value has to be set
    // after it. Later events then find no conference and do nothing.
    conference->state = released;
}

bool talks_in_conference(const Call& call) {
    return call.in_local_conference && call.state == CallState::live && !waits(call);
}

void change_state(uint32_t state, events::LocalConference event) {
    // A repeated event changes nothing and isn't told twice.
    if (conference->state == state) return;
    conference->state = state;
    tell_conference(event);
}

}  // namespace

LocalConference& local_conference() { return *conference; }

// The pointer leads into the member list, so it mustn't be kept across add or remove.
call_a_conferee_info* LocalConference::find(uint32_t call_id) {
    const auto member = std::ranges::find(members, call_id, &call_a_conferee_info::callid);
    return member == members.end() ? nullptr : &*member;
}

// Adding a member who is already listed succeeds and changes nothing, even when the list is full.
// With ten members an eleventh is refused.
Result LocalConference::add(uint32_t call_id) {
    if (find(call_id)) return 0;
    if (members.size() == most_members) {
        LOG_ERROR("Conferee count beyond conferee list size, callID:0x%x", call_id);
        return CALL_E_ERR_ERROR;
    }
    members.push_back({call_id, 0, 0});
    return 0;
}

bool LocalConference::remove(uint32_t call_id) {
    return std::erase_if(members, [&](const auto& member) { return member.callid == call_id; }) != 0;
}

std::vector<uint32_t> LocalConference::call_ids() const {
    std::vector<uint32_t> ids;
    std::ranges::transform(members, std::back_inserter(ids), &call_a_conferee_info::callid);
    return ids;
}

// A member whose call is gone is shown as not muted.
call_a_conferee_info as_client_sees(const call_a_conferee_info& member) {
    const Call* call = find_call(member.callid);
    return {member.callid, call && call->conference.muted, member.talk_state};
}

Result refuse_without_conference() {
    if (conference->created) return 0;
    LOG_ERROR("The Confrence doesnt exist!");
    return CALL_E_ERR_LOCALCONF_NOEXIST;
}

Result refuse_sound_elsewhere(const Call& call) {
    // Only a busy call without a connection of its own is refused; one that isn't busy passes.
    if (!call.busy() || call.connection != no_id) return 0;
    LOG_ERROR("the sound of call 0x%x isn't here", call.id);
    return CALL_E_ERR_OPERATION_ERROR;
}

void tell_conference(events::LocalConference event, uint32_t parameter) {
    call_s_confer_local_info info{};
    logged(get_local_conference_info(&info));
    tell(event, parameter, info);
}

Result get_local_conference_info(call_s_confer_local_info* info) {
    if (!info) return CALL_E_ERR_PARAM_ERROR;
    *info = {};
    info->accountid = conference->account;
    info->creator_callid = conference->creator_call;
    info->creator_lineid = conference->creator_line;
    info->state = static_cast<int32_t>(conference->state);
    info->type = static_cast<int32_t>(conference->type);
    // Places without a member are to show no_id and not 0, so all are filled first and the members
    // then written over the front. With two members the rest stay no_id and conferee_num is 2. The
    // client's array must have room for most_members.
    std::ranges::fill(info->conferees, call_a_conferee_info{no_id, 0, 0});
    std::ranges::transform(conference->members, info->conferees, as_client_sees);
    info->conferee_num = static_cast<uint32_t>(conference->members.size());
    return 0;
}

void set_local_conference_state(uint32_t event, uint32_t call_id) {
    if (!conference->created) return;
    switch (event) {
        case CALL_E_EVT_LCONF_JOIN_SUCCESS: {
            // The client has heard of it when it asked, but not that the others are back for it.
            const bool was_held = conference->state == CALL_E_LOCAL_CONF_STATE_HOLD;
            conference->state = CALL_E_LOCAL_CONF_STATE_CONFING;
            // Drops members whose calls are gone and joins the rest, before the client is told, so
            // that the notice lists who is really there.
            join_all_members();
            if (was_held) tell_conference(events::local_conference_resume_success);
            break;
        }
        case CALL_E_EVT_LCONF_CONFEREE_DROPED:
            tell_conference(events::local_conference_member_dropped, call_id);
            break;
        case CALL_E_EVT_LCONF_CONFER_ENDED:
            end_conference();
            break;
        case CALL_E_EVT_LCONF_HOLD_SUCESS:
            // Nobody has joined yet: only a call waits, and goes on when the user thinks better of the conference.
            if (conference->state == CALL_E_LOCAL_CONF_STATE_CREATED) return;
            // The last of those who were put aside may be no member, or answer when the user is back already.
            if (first_call(talks_in_conference) || (call_id != no_id && !conference->find(call_id))) return;
            // Reached only when no member talks any more. With three members the first two holds
            // return above, and the third changes the state and is told.
            change_state(CALL_E_LOCAL_CONF_STATE_HOLD, events::local_conference_hold_success);
            break;
        case CALL_E_EVT_LCONF_UNHOLD_SUCESS:
            change_state(CALL_E_LOCAL_CONF_STATE_CONFING, events::local_conference_resume_success);
            break;
        case CALL_E_EVT_LCONF_HOLD_FAILED:
            // A failed hold or resume is only told; the state stays as it was.
            tell_conference(events::local_conference_hold_failed);
            break;
        case CALL_E_EVT_LCONF_UNHOLD_FAILED:
            tell_conference(events::local_conference_resume_failed);
            break;
        default:
            break;
    }
}

bool is_in_local_conference(const Call& call) { return conference->created && call.in_local_conference; }

// False only for a member of a conference of type 1 that has got past its created state. Ending
// the conference puts the type back to 2, so holds are signalled again from then on.
bool hold_needs_signalling(const Call& call) {
    constexpr uint32_t held_in_engine = 1;
    return !(conference->type == held_in_engine && call.in_local_conference &&
             conference->state != CALL_E_LOCAL_CONF_STATE_CREATED);
}

}  // namespace zan
