// A call waits, and goes on.
#pragma once

#include "calls/call_record.h"
#include "calls/steps/call_id_list.h"
#include "common/result.h"

namespace zan {

// From the moment in which he asks for a hold the user counts on it, however long the far end takes to answer.
inline bool waits(const Call& call) {
    return call.state == CallState::held || call.pending == Pending::hold || call.hold.next == Pending::hold;
}

// The user talks there, or will when the far end has answered that it is taken back.
inline bool talks_soon(const Call& call) { return call.state == CallState::live || call.pending == Pending::resume; }
inline bool is_taken_back(const Call& call) {
    return call.hold.next == Pending::resume || (call.pending == Pending::resume && call.hold.next == Pending::none);
}

// Or will, as soon as its far end has agreed. Who calls by intercom is only heard until the user picks up.
inline bool hears_user(const Call& call) {
    const bool is_picked_up_soon = call.modification_wanted && !call.keep_directions;
    return !call.is_intercom() || call.hold.directions.audio == send_and_receive || is_picked_up_soon;
}

// The far end hasn't answered it yet.
inline bool is_changing_hold(const Call& call) {
    return call.pending == Pending::hold || call.pending == Pending::resume;
}

// A refusal that changes nothing: both sides asked at once, or this side had no time for it. It can be tried again.
constexpr uint32_t still_held = 491;

// Either may be asked while the far end still thinks about the other: the latest wish counts.
Result hold_call(Call& call, HoldType type);
Result hold_silently(Call& call);  // without a word to the far end, which may have refused
Result resume_call(Call& call, HoldType type);
void follow_next_wish(Call& call, uint32_t result);  // of the hold or resume that has just been answered
// The user has taken the hold back before the far end has agreed to it: he goes on being heard.
bool goes_on_at_once(Call& call);

// Who was put aside while he thought about something else is told so afterwards. The client knows it already.
void tell_put_aside(Call& call);
void on_put_aside_told(Call& call, uint32_t result);

// An incoming call is going to be answered, and waits from its first moment on.
void hold_when_answered(Call& call);
void wait_from_the_start(Call& call);  // it is connected

bool has_to_wait(const Call& call, uint32_t call_id);  // while the one with this id goes on
Result hold_active_calls_except(uint32_t call_id, CallIdList& held);
Result hold_live_call(Call& call, CallIdList& held, HoldType type);

void remember_picture(Call& call);     // to bring it back with the sound
void talk_with_returning(Call& call);  // the far end takes a user back who could only listen

}  // namespace zan
