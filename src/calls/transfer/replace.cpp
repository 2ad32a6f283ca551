/*
 * Lets a new call step in for an old one. answer_replacing_call prepares an incoming call and
 * answers it. When a call with is_replacing set reaches the connected stage, take_place decides
 * afresh whether it talks or waits, takes it into the old one's local conference and has the old
 * one hung up. Both decisions rest on is_talked_in.
 */
#include "calls/transfer/replace.h"

#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/steps/refusals.h"

namespace zan {

namespace {

// Announcements and intercom calls go on beside others, and so does the dialling of codes.
bool takes_user(const Call& call) {
    const bool talks = call.state == CallState::outgoing || call.state == CallState::live || call.was_just_answered();
    const bool is_his = (talks && !waits(call)) || is_taken_back(call);
    return is_his && call.is_conversation() && call.uri_type == UriType::person;
}

// In the conference of the one that it replaces.
void join(Call& call, bool talks) {
    const uint32_t call_id = call.id;
    const uint32_t refused = logged(talks ? join_local_conference(call) : add_to_local_conference(call));
    // A call that was to talk but couldn't join is held instead; one that waits anyway needs
    // nothing more.
    if (refused && talks) logged(for_call<hold_silently>(call_id));
    for_call<stop_awaiting_conferee>(call_id);
}

// Only now is it certain where the user is: he may have put the old call on hold while the new one rang.
void take_place(Call& call) {
    Call* replaced = find_call(call.replaced_call);
    // With the old call gone, only a pending hold keeps the new one from talking. The new call's
    // own id is passed along so that it doesn't count as another call that the user is in.
    const bool talks = call.pending != Pending::hold && (!replaced || is_talked_in(*replaced, call.id));
    if (replaced) {
        // Read before leave_local_conference takes the old call out. The flag is only added to, so
        // one that was set earlier survives even when the old call is gone.
        call.joins_local_conference |= is_in_local_conference(*replaced);
        leave_local_conference(*replaced);
        hang_up_later(replaced->id);
    }
    if (!talks) wait_from_the_start(call);
    if (call.joins_local_conference) join(call, talks);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::connected, [](const Call& call) { return call.is_replacing; }, in_stage<take_place>, next},
};

}  // namespace

constinit const StageTable replacing_stages = rows;

bool is_talked_in(const Call& call, uint32_t successor) {
    const bool talks = (call.state == CallState::outgoing || call.state == CallState::live) && !waits(call);
    if (!talks && !is_taken_back(call)) return false;
    return !first_call([&](const Call& other) {
        return other.id != call.id && other.id != successor && takes_user(other) && !talk_together(call, other);
    });
}

Result answer_replacing_call(const Call& replaced, Call& incoming) {
    if (replaced.emergency) {
        LOG_WARNING("nobody takes the place of call 0x%x, which is for help", replaced.id);
        return CALL_E_ERR_OPERATION_ERROR;
    }
    const bool talks = is_talked_in(replaced, incoming.id);
    // Only a call that is going to talk needs the running operation finished; one that will wait
    // leaves it alone.
    if (talks)
        if (const uint32_t refused = finish_running_operation()) return refused;
    if (const uint32_t refused = remember_answer(incoming, replaced.line.id, replaced.belongs_with_pictures()))
        return refused;
    if (!talks) hold_when_answered(incoming);
    return answer_call(incoming);
}

}  // namespace zan
