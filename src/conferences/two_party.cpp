#include "conferences/two_party.h"

#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "calls/stage_rows.h"
#include "common/text.h"
#include "conferences/linked.h"
#include "conferences/notices.h"
#include "conferences/server.h"
#include "conferences/stage_tables.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan::conferences {

namespace {

// Some exchanges put digits of their own in front of the number.
std::string number_of_far_end(const Call& call) {
    const size_t mark = call.remote.number.find("***");
    return mark == std::string::npos ? call.remote.number : call.remote.number.substr(mark + 3);
}

std::string own_number(const Conference& conference) {
    return std::string(text_or_empty(config::compatible_own_number(conference.account)));
}

void tell_member(const Conference& conference, std::string_view number) {
    if (const Member* member = conference.members.find(number)) tell_members(conference, {member, 1});
}

void add_member(Conference& conference, const std::string& number, MemberRole role, MemberState state) {
    if (number.empty()) return;
    conference.members.invite(new_member(number, role, state));
    conference.members.find(number)->enState = state;
}

void run_beside(Conference& conference, const Call& call, bool has_only_data) {
    conference.two = {call.id, number_of_far_end(call), has_only_data, false};
    add_member(conference, conference.two.number, attendee, call.state == CallState::live ? present : invited);
}

}  // namespace

Result join_here(Conference& conference, Call& call) {
    run_beside(conference, call, false);
    const Call* main = find_call(conference.call);
    if (main && main->media_session != no_id && call.media_session != no_id)
        for (const uint32_t session : {main->media_session, call.media_session})
            if (const uint32_t failed = media::set_audio_mixing(session, true)) return failed;
    tell_member(conference, conference.two.number);
    return 0;
}

Result add_data(uint32_t id) {
    return with(id, [](Conference& conference) -> Result {
        return add_data_on_phone(conference) ? Result{0} : server_of(conference).add_data(conference);
    });
}

Result add_data_to_call(uint32_t call_id, const char* group_uri, uint32_t* id, uint32_t* conference_call) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    if (const Result refused = reserve(main_account, id, conference_call)) return refused;
    Conference& conference = *find(*id);
    run_beside(conference, *call, true);
    conference.group_uri = group_uri;
    add_member(conference, own_number(conference), chairman, call->state == CallState::live ? present : invited);
    const Result refused = server_of(conference).add_data(conference);
    if (refused) give_up(conference);
    return refused;
}

// ---- Who is heard

bool is_far_end_heard_here(const Conference& conference, std::string_view number) {
    return conference.named_after_chairman && !number.empty() && number == conference.two.number;
}

bool is_heard_here(const Conference& conference, std::string_view number) {
    return is_far_end_heard_here(conference, number) ||
           (conference.named_after_chairman && number == own_number(conference));
}

Result let_speak_here(Conference& conference, Member& member, bool may_speak) {
    if (member.enState != present) return CALL_E_ERR_PARAM_ERROR;
    const std::string number(text_of(member.acNum));
    if (number == conference.two.number) {
        const FoundCall call = look_up(conference.two.call);
        if (!call) return call.error;
        if (const uint32_t failed = media::set_conference_mute(call->media_session, !may_speak)) return failed;
    } else {
        if (const uint32_t failed = for_call<mute_microphone>(!may_speak, conference.call)) return failed;
        conference.microphone_is_muted = !may_speak;
    }
    member.ulRight = may_speak;
    tell_member(conference, number);
    return 0;
}

void hang_up_here(Conference& conference) {
    conference.two.number.clear();
    end_call_if_any(std::exchange(conference.two.call, no_id));
}

void stop_hearing_here(const Conference& conference) {
    const Call* call = find_call(conference.two.call);
    if (!call || !conference.named_after_chairman || call->in_local_conference) return;
    logged(media::set_conference_mute(call->media_session, false));
    if (!conference.two.has_only_data) logged(media::set_audio_mixing(call->media_session, false));
}

// ---- Its call

static Conference* beside(const Call& call) {
    return first([&](const Conference& other) { return other.two.call == call.id; });
}

static void on_call_connected(Call& call) {
    Conference* conference = beside(call);
    if (!conference) return;
    for (const std::string& number : {conference->two.number, own_number(*conference)})
        if (Member* member = conference->members.find(number)) member->enState = present;
    tell_member(*conference, conference->two.number);
}

static void on_call_ended(Call& call) {
    Conference* conference = beside(call);
    if (!conference) return;
    // Without its call nobody needs one for its data any more.
    if (conference->two.has_only_data && conference->state == State::creating && !conference->was_created)
        return on_not_created(*conference, 1);
    const std::string number = std::exchange(conference->two.number, "");
    conference->two.call = no_id;
    if (Member* member = conference->members.find(number)) member->enState = gone;
    tell_member(*conference, number);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::connected, always, in_stage<on_call_connected>, next},
    {CallStage::ended, always, in_stage<on_call_ended>, next},
};

constinit const StageTable two_party_stages = rows;

}  // namespace zan::conferences
