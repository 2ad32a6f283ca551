#include "calls/hold/hold_call.h"

#include <utility>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/ask_for_change.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "calls/steps/call_id_list.h"
#include "calls/steps/tell_operations.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "zan_call/config_ids.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

bool receives_only_while_held() { return config::setting_number(CALL_D_CFG_RESUME_RECVONLY_IF_BEHELD); }

MediaDirections directions_on_hold(const Call& call) {
    const bool both_hold = call.hold.by_peer && receives_only_while_held();
    const bool silent = both_hold || config::telephone_system(call.account).holds_silently;
    return MediaDirections::all(silent ? inactive : send_only);
}

MediaDirections directions_in_talk(const Call& call) {
    return MediaDirections::all(hears_user(call) ? send_and_receive : receive_only);
}

MediaDirections directions_after_hold(const Call& call) {
    const bool still_held = call.hold.by_peer && receives_only_while_held();
    return still_held ? MediaDirections::all(receive_only) : directions_in_talk(call);
}

CallChange change_for(HoldType type) {
    switch (type) {
        case HoldType::hold:
            return CallChange::hold;
        case HoldType::resume:
            return CallChange::resume;
        case HoldType::hold_privately:
            return CallChange::hold_privately;
        case HoldType::hold_privately_notified:
            return CallChange::hold_notified;
        case HoldType::resume_notified:
            return CallChange::resume_notified;
    }
    return CallChange::of_media;
}

// Without a word to the far end it is done at once.
void tell_done(Call& call, Pending change) {
    call.pending = change;
    call_thread::post([call_id = call.id] { for_call<tell_modify_result>(call_id, 0); });
}

// Held or taken back without a word, while the far end thinks about something else. The user may have changed his mind
// meanwhile.
Result tell_silent_change(Call& call, CallStage result) {
    const CallState wanted = result == CallStage::hold_result ? CallState::held : CallState::live;
    return run_stage(call, result, call.state == wanted ? 0 : still_held);
}

Result change_silently(Call& call, CallState state) {
    const bool is_held = state == CallState::held;
    const CallStage result = is_held ? CallStage::hold_result : CallStage::resume_result;
    call.state = state;
    call.hold.next = is_held ? Pending::hold : Pending::none;  // the far end hears of it when it has answered
    call_thread::post([call_id = call.id, result] { logged(for_call<tell_silent_change>(call_id, result)); });
    return 0;
}

Result ask_to_wait(Call& call, HoldType type) {
    if (type == HoldType::hold_privately_notified) limit_remote_control(call);
    const MediaDirections before = call.hold.directions;
    call.hold.directions = directions_on_hold(call);
    const Result error = ask_for_change(call, change_for(type), Pending::hold, {});
    if (!error) return 0;
    // The call goes on: its next offer must not silence the far end.
    call.hold.directions = before;
    stop_limiting_remote_control(call);
    return error;
}

Result wish_next(Call& call, Pending wish) {
    if (call.connection == no_id) return call.pending == wish ? Result() : refuse_while_waiting(call);
    const Pending next = call.pending == wish ? Pending::none : wish;
    if (std::exchange(call.hold.next, next) == next) return 0;
    // Who has counted on the opposite doesn't get it.
    tell_operations(wish == Pending::hold ? CALL_E_EVT_CALL_UNHOLD_FAILED : CALL_E_EVT_CALL_HOLD_FAILED, call.id);
    return 0;
}

// The caller hasn't confirmed our answer, and may not be asked for anything before.
Result wish_when_connected(Call& call, Pending wish) {
    call.hold.next = call.pending == wish ? Pending::none : wish;
    return 0;
}

}  // namespace

Result hold_call(Call& call, HoldType type) {
    if (call.state == CallState::held && call.pending != Pending::resume && call.hold.next != Pending::resume) return 0;
    call.hold.next_type = type;
    if (call.was_just_answered()) return wish_when_connected(call, Pending::hold);
    if (!call.connected()) return refuse_in_state(call);
    if (is_changing_hold(call)) return wish_next(call, Pending::hold);
    // The far end may think about pictures for half a minute: the user needn't wait for that.
    if (call.pending != Pending::none) return hold_silently(call);
    return run_stage(call, CallStage::hold, type);
}

Result hold_silently(Call& call) {
    // Its sound is at another telephone. Who tries this because a hold has failed must not hear of one more failure.
    if (call.media_session == no_id) return CALL_E_ERR_OPERATION_ERROR;
    if (call.state != CallState::live) return refuse_in_state(call);
    if (call.pending == Pending::hold) return refuse_while_waiting(call);
    call.hold.only_local = true;
    if (call.pending == Pending::none) {
        tell_done(call, Pending::hold);
        return 0;
    }
    stop_watching_for_silence(call);
    return change_silently(call, CallState::held);
}

Result resume_call(Call& call, HoldType type) {
    if (call.state == CallState::live && !waits(call)) return 0;
    call.hold.next_type = HoldType::hold;  // whoever puts it aside later may not mean a private one
    if (call.was_just_answered()) return wish_when_connected(call, Pending::resume);
    if (!call.connected()) return refuse_in_state(call);
    if (is_changing_hold(call)) return wish_next(call, Pending::resume);
    if (call.pending != Pending::none && call.hold.only_local) {
        watch_for_silence(call);
        return change_silently(call, CallState::live);
    }
    if (call.pending != Pending::none) return refuse_while_waiting(call);
    return run_stage(call, CallStage::resume, type);
}

void follow_next_wish(Call& call, uint32_t result) {
    constexpr uint32_t no_answer = 408, forgotten = 481;
    const Pending wish = std::exchange(call.hold.next, Pending::none);
    if (wish == Pending::none || result == no_answer || result == forgotten) return;  // or the call ends
    const uint32_t call_id = call.id;
    const bool resumes = wish == Pending::resume;
    // After a refusal it is as wished already.
    const bool is_so = call.state == (resumes ? CallState::live : CallState::held);
    uint32_t refused = 0;
    if (!is_so) refused = resumes ? resume_call(call, HoldType::resume) : hold_call(call, call.hold.next_type);
    if ((is_so || refused) && find_call(call_id))
        logged(run_stage(call, resumes ? CallStage::resume_result : CallStage::hold_result,
                         refused ? still_held : uint32_t{0}));
}

bool goes_on_at_once(Call& call) {
    if (call.hold.next != Pending::resume) return false;
    call.hold.next = Pending::none;
    if (logged(run_stage(call, CallStage::resume, HoldType::resume)) == 0) return true;
    call.hold.next = Pending::resume;
    return false;
}

void tell_put_aside(Call& call) {
    const bool is_untold = call.state == CallState::held && call.hold.next == Pending::hold;
    if (!is_untold || call.pending != Pending::none) return;
    call.hold.next = Pending::none;
    if (!hold_needs_signalling(call)) return;
    call.hold.back_to_video = call.is_video();
    logged(ask_to_wait(call, call.hold.next_type));
}

void on_put_aside_told(Call& call, uint32_t result) {
    call.hold.only_local = result != 0;
    if (result) call.hold.directions = directions_in_talk(call);
    follow_next_wish(call, result);
}

void hold_when_answered(Call& call) {
    call.hold.back_to_video = std::exchange(call.accepts_video, false);
    call.hold.directions = directions_on_hold(call);
    call.pending = Pending::hold;
}

void wait_from_the_start(Call& call) {
    if (call.pending != Pending::hold) return void(logged(hold_silently(call)));
    tell_done(call, Pending::hold);  // the far end has heard it with the answer
}

static Result hold_ordinary_call(Call& call, HoldType type) {
    call.hold.only_local = !hold_needs_signalling(call);
    if (call.hold.only_local) {
        tell_done(call, Pending::hold);
        return 0;
    }
    // In a conversation that's what there is a deadline for.
    if (call.timers.call_io) withdraw_video_question(call);
    // A hold of the far end's that isn't confirmed yet has taken the picture already.
    if (call.pending_of_peer != PeerRequest::hold) remember_picture(call);
    const uint32_t result = ask_to_wait(call, type);
    if (result) LOG_ERROR("Hold Call Failed Error=0x%x!", result);
    return result;
}

static Result resume_ordinary_call(Call& call, HoldType type) {
    if (call.hold.only_local) {
        tell_done(call, Pending::resume);
        return 0;
    }
    // Whoever waits may ask for pictures, and over SIP can't be taken back before he has an answer.
    if (call.protocol == Protocol::sip && call.timers.call_io) withdraw_video_question(call);
    const MediaDirections before = call.hold.directions;
    call.hold.directions = directions_after_hold(call);
    const uint32_t result =
        ask_for_change(call, change_for(type), Pending::resume, {.sets_video = call.hold.back_to_video});
    if (result) {
        LOG_ERROR("Unhold Call Failed Error=0x%x!", result);
        call.hold.directions = before;
    }
    return result;
}

static void on_hold_result(Call& call, uint32_t result) {
    if (result) {
        stop_limiting_remote_control(call);
        call.hold.directions = directions_in_talk(call);
        return;
    }
    call.state = CallState::held;
    if (call.hold.only_local) return;
    rest_channels(call);
    if (config::setting_number(CALL_D_CFG_MEDIA_SENDONLYFREE))
        signalling::close_channels(call.connection, call.protocol);
}

static void on_resume_result(Call& call, uint32_t result) {
    if (result) {
        call.state = CallState::held;
        // It still waits: whatever the far end offers now, it hears nothing.
        if (!call.hold.only_local) call.hold.directions = directions_on_hold(call);
        return;
    }
    call.state = CallState::live;
    call.hold.only_local = false;
    stop_limiting_remote_control(call);
}

// While the far end holds the call its picture is gone; what was there before still counts.
void remember_picture(Call& call) {
    if (call.state == CallState::live && !call.hold.by_peer) call.hold.back_to_video = call.is_video();
}

void talk_with_returning(Call& call) {
    const bool only_listened = call.hold.directions.audio == receive_only && !call.is_intercom();
    if (call.state == CallState::live && only_listened && receives_only_while_held()) call.hold.directions = {};
}

bool has_to_wait(const Call& call, uint32_t call_id) {
    const Call* other = find_call(call_id);
    // Announcements and intercom calls go on beside the new call, as long as nobody hears it there.
    const bool talks = hears_user(call) && (talks_soon(call) || call.was_just_answered());
    return call.id != call_id && talks && !(other && talk_together(call, *other));
}

Result hold_active_calls_except(uint32_t call_id, CallIdList& held) {
    for (Call& call : all_calls())
        if (has_to_wait(call, call_id))
            if (const uint32_t result = hold_live_call(call, held, HoldType::hold)) return result;
    return 0;
}

Result hold_live_call(Call& call, CallIdList& held, HoldType type) {
    const uint32_t call_id = call.id;
    if (!talks_soon(call) && !call.was_just_answered()) return 0;
    if (const uint32_t result = hold_call(call, type)) {
        LOG_ERROR("CallBasicHoldCall fail, callID:0x%x, ret:0x%x", call_id, result);
        return result;
    }
    add_call(held, call_id);
    return 0;
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::hold, always, in_stage<hold_ordinary_call>, stop},
    {CallStage::hold_result, always, in_stage<on_hold_result>, next},
    {CallStage::resume, always, in_stage<resume_ordinary_call>, stop},
    {CallStage::resume_result, always, in_stage<on_resume_result>, next},
};

constinit const StageTable hold_stages = rows;

}  // namespace zan
