// The far end has hung up, refused, or can't be reached.
#include <algorithm>

#include "calls/call_timers.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/ending/ending.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/media/session.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/stages.h"
#include "config/config_readers.h"

namespace zan {
namespace {

// Ends that may only mean "not over this protocol".
constexpr uint32_t worth_another_protocol[] = {404, 405, 500, 502, 503, 801, 809, 810, 818, 834, 835};

// Requiring the preferred protocol keeps a call from bouncing between the two: if SIP is
// preferred, a 404 there moves it to H.323, and a 404 on H.323 then ends it. Detail 12 qualifies
// with any reason.
bool may_start_again(const Call& call, const CallEndInfo& end) {
    return call.auto_re_call && call.state == CallState::outgoing &&
           call.protocol == config::preferred_protocol(call.account) &&
           (std::ranges::count(worth_another_protocol, end.reason) || end.detail == 12);
}

// Leaves the call idle, as if not yet placed, with the capabilities kept for the other protocol if
// there are any.
void switch_protocol(Call& call) {
    clear_deadline(call);
    if (call.media.other_protocol) call.media.capabilities = *call.media.other_protocol;
    delete_media_session(call);
    call.state = CallState::idle;
    call.protocol = call.protocol == Protocol::sip ? Protocol::h323 : Protocol::sip;
}

// Places the call again on the other protocol. False: it ends.
bool start_again(Call& call) {
    switch_protocol(call);
    // Asked after the switch, because the user's own number is looked up for the new protocol.
    if (config::refuses_own_number(call.account) && is_own_number(call.remote.number.c_str(), call.protocol)) {
        LOG_ERROR("call number equal to local account");
        return false;
    }
    return call_out(call) == 0;
}

}  // namespace

void on_ended_by_stack(uint32_t call_id, const CallEndInfo& info) {
    // The stack is still in the middle of its own work on this call.
    call_thread::post([=, end = info] {
        // The call may be gone by the time this runs, so it is looked up by id; the end info is
        // copied because the caller's may be gone too.
        if (Call* call = find_call(call_id)) on_ended(*call, end);
    });
}

void on_ended(Call& call, const CallEndInfo& info) {
    const uint32_t call_id = call.id;
    // end_call sets the same flag, so an end reported during an end is ignored.
    if (call.end.running) return;
    LOG_INFO("callid on endcall callid=%u, reason[%u]", call_id, info.reason);
    if (may_start_again(call, info)) {
        LOG_INFO("Auto re-call now! reason[%u]", info.reason);
        if (start_again(call)) return;
        // The failed attempt may already have destroyed the call.
        if (!find_call(call_id)) return;
    }

    call.end.running = true;
    // Read before the stages run and the state changes.
    const bool has_talked = call.connected();
    const uint32_t refused = run_stage(call, CallStage::ended_by_peer, &info);
    if (!find_call(call_id)) return;
    // A stage may keep the call; the flag is cleared so that a later end can get through.
    if (refused) {
        LOG_WARNING("cannt destroy call now!");
        call.end.running = false;
        return;
    }
    clear_deadline(call);
    stop_limiting_remote_control(call);
    stop_conversation(call);
    // Must precede the change to ended: it looks at whether the call was held or live to decide
    // who keeps the line.
    release_shared_line(call);
    call.state = CallState::ended;
    leave_local_conference(call);
    report_end(call, info);
    // Whoever heard of the end may have destroyed the call.
    if (!find_call(call_id)) return;
    if (!has_talked) tell_one_key_result(call, 1);
    destroy_call(call);
}

}  // namespace zan
