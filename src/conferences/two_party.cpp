#include "conferences/two_party.h"

#include <algorithm>
#include <utility>

#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/mutes.h"
#include "calls/stage_rows.h"
#include "common/text.h"
#include "conferences/notices.h"
#include "conferences/other_telephone.h"
#include "conferences/server.h"
#include "conferences/stage_tables.h"
#include "config/config_readers.h"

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

Member* member_with(Conference& conference, std::string_view number) {
    return conference.members.find(without_pc(number));
}

void tell_member(Conference& conference, std::string_view number) {
    if (const Member* member = member_with(conference, number)) tell_members(conference, {member, 1});
}

void add_member(Conference& conference, const std::string& number, MemberRole role, MemberState state) {
    if (without_pc(number).empty()) return;
    conference.members.invite(new_member(number, role, state));
    // The list may be full.
    if (Member* member = member_with(conference, number)) member->enState = state;
}

std::string run_beside(Conference& conference, const Call& call) {
    const std::string number = number_of_far_end(call);
    std::erase_if(conference.beside, [&](const FarEnd& one) { return one.call == call.id; });
    conference.beside.push_back({call.id, number});
    add_member(conference, number, attendee, call.state == CallState::live ? present : invited);
    return number;
}

}  // namespace

// Nobody is held for another, as calls are that have nothing to do with each other.
static Result resume_beside_others(uint32_t call_id) {
    Call* call = find_call(call_id);
    return call && call->connected() ? resume_call(*call, HoldType::resume) : Result{0};
}

Result talk_with_all(const Conference& conference) {
    for (const FarEnd& far_end : conference.beside) logged(resume_beside_others(far_end.call));
    return resume_beside_others(conference.call);
}

Result join_here(Conference& conference, Call& call) {
    if (const Result refused = resume_beside_others(call.id)) return refused;
    if (Call* main = find_call(conference.call)) main->media.is_mixed = call.media.is_mixed = true;
    logged(talk_with_all(conference));
    tell_member(conference, run_beside(conference, call));
    return 0;
}

Result add_data(uint32_t id) {
    return with(id, [](Conference& conference) -> Result {
        return other_telephone.adds_data(conference) ? Result{0} : server_of(conference).add_data(conference);
    });
}

Result add_data_to_call(uint32_t call_id, const char* group_uri, uint32_t* id, uint32_t* conference_call) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    if (const Result refused = reserve(main_account, id, conference_call)) return refused;
    Conference& conference = *find(*id);
    run_beside(conference, *call);
    conference.is_for_data_of_call = true;
    conference.group_uri = group_uri;
    add_member(conference, own_number(conference), chairman, call->state == CallState::live ? present : invited);
    const Result refused = server_of(conference).add_data(conference);
    if (refused) give_up(conference);
    return refused;
}

// ---- Who is heard

FarEnd* find_beside(Conference& conference, std::string_view number) {
    const auto found = std::ranges::find_if(
        conference.beside, [=](const FarEnd& one) { return without_pc(one.number) == without_pc(number); });
    return found == conference.beside.end() || number.empty() ? nullptr : &*found;
}

bool hears_others_here(const Conference& conference) {
    return conference.named_after_chairman && !conference.is_for_data_of_call && !conference.beside.empty();
}

bool is_heard_here(Conference& conference, std::string_view number) {
    return conference.named_after_chairman && (find_beside(conference, number) || number == own_number(conference));
}

Result let_speak_here(Conference& conference, Member& member, bool may_speak) {
    if (member.enState != present) return CALL_E_ERR_PARAM_ERROR;
    const std::string number(text_of(member.acNum));
    if (const FarEnd* far_end = find_beside(conference, number)) {
        const FoundCall call = look_up(far_end->call);
        if (!call) return call.error;
        call->conference.muted = !may_speak;
    } else {
        if (const uint32_t failed = for_call<mute_microphone>(!may_speak, conference.call)) return failed;
        conference.microphone_is_muted = !may_speak;
    }
    member.ulRight = may_speak;
    tell_member(conference, number);
    return 0;
}

void stop_hearing_here(const Conference& conference) {
    if (!conference.named_after_chairman) return;
    for (const FarEnd& far_end : conference.beside) {
        Call* call = find_call(far_end.call);
        if (!call || call->in_local_conference) continue;
        call->conference.muted = false;
        if (!conference.is_for_data_of_call) call->media.is_mixed = false;
    }
}

// ---- Their calls

void end_calls_beside(Conference& conference) {
    for (const FarEnd& far_end : std::exchange(conference.beside, {})) end_call_if_any(far_end.call);
}

namespace {

struct Beside {
    Conference* conference = nullptr;
    FarEnd far_end;
};

Beside beside(const Call& call) {
    for (Conference* conference : all())
        for (const FarEnd& far_end : conference->beside)
            if (far_end.call == call.id) return {conference, far_end};
    return {};
}

void talks(Call& call) {
    const auto [conference, far_end] = beside(call);
    if (!conference) return;
    for (const std::string& number : {far_end.number, own_number(*conference)})
        if (Member* member = member_with(*conference, number)) member->enState = present;
    tell_member(*conference, far_end.number);
}

void talks_again(Call& call, uint32_t refusal) {
    const auto [conference, far_end] = beside(call);
    const Member* member = conference ? member_with(*conference, far_end.number) : nullptr;
    if (refusal == 0 && member && member->enState != present) talks(call);
}

void has_left(Call& call) {
    const auto [conference, far_end] = beside(call);
    if (!conference) return;
    // Without its call nobody needs one for its data any more.
    if (conference->is_for_data_of_call && conference->state == State::creating && !conference->was_created)
        return on_not_created(*conference, 1);
    std::erase_if(conference->beside, [&](const FarEnd& one) { return one.call == call.id; });
    if (Member* member = member_with(*conference, far_end.number)) member->enState = gone;
    tell_member(*conference, far_end.number);
}

using namespace stage_rows;

constexpr StageRow rows[] = {
    {CallStage::connected, always, in_stage<talks>, next},
    {CallStage::resume_result, always, in_stage<talks_again>, next},
    {CallStage::ended, always, in_stage<has_left>, next},
};

}  // namespace

constinit const StageTable two_party_stages = rows;

}  // namespace zan::conferences
