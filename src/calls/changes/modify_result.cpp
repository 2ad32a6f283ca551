// A change of a running call has come through, or not.
#include <utility>

#include "calls/call_progress.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/change_notices.h"
#include "calls/changes/modify_call.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/hold/hold_result.h"
#include "calls/incoming/intercom.h"
#include "calls/media/client_capabilities.h"
#include "calls/media/figures.h"
#include "calls/media/negotiation.h"
#include "calls/presentation/presentation.h"
#include "calls/stages.h"
#include "config/telephone_system.h"
#include "events/call_media.h"

namespace zan {
namespace {

// Else the camera would start without a question when the far end wants pictures later.
void take_back_offered_picture(Call& call) {
    const CapabilityControl with_sound_alone{};
    logged(offer_capabilities(call, &with_sound_alone));
}

void finish_hold(Call& call, uint32_t result) {
    // The stage below may end the call, so its id is kept and the call looked up before it is used
    // again. The other functions here do the same.
    const uint32_t call_id = call.id;
    if (call.state == CallState::held) return on_put_aside_told(call, result);
    if (!result) stop_watching_for_silence(call);  // nothing flows any more that could be missed
    if (!result && goes_on_at_once(call)) return;
    logged(run_stage(call, CallStage::hold_result, result));
    if (find_call(call_id)) follow_next_wish(call, result);
}

void finish_resume(Call& call, uint32_t result) {
    const uint32_t call_id = call.id;
    // finish_hold stopped this watch; with the call resumed, missing media matters again.
    if (!result) watch_for_silence(call);
    // He refuses what the user doesn't want any more: the call needn't end for it.
    const bool waits_on = result && call.hold.next == Pending::hold;
    // The user took the hold back before the far end agreed to it, and nobody has told him that it did.
    if (result && !waits_on && call.state == CallState::live)
        logged(run_stage(call, CallStage::hold_result, uint32_t{0}));
    // While another hold is wanted, the stage gets still_held in place of the far end's error;
    // follow_next_wish gets the real result.
    logged(run_stage(call, CallStage::resume_result, waits_on ? still_held : result));
    if (find_call(call_id)) follow_next_wish(call, result);
}

void finish_own_modification(Call& call, uint32_t result) {
    const uint32_t call_id = call.id;
    Pending& asked = call.asked_change();
    // `asked` refers to the call's own field, so the value is copied before the cases clear it.
    // They clear it before going on, because what follows may start a new change.
    const Pending request = asked;
    LOG_DEBUG("enPendingReqType is %u", as_number(request));
    switch (request) {
        case Pending::hold:
            asked = Pending::none;
            return finish_hold(call, result);
        case Pending::resume:
            call.pending = Pending::none;
            return finish_resume(call, result);
        case Pending::modify:
            asked = Pending::none;
            tell_modified(call, result);
            if (find_call(call_id)) tell_changed_call_type(call, result);
            return;
        case Pending::add_video:
            asked = Pending::none;
            if (!call.is_video()) take_back_offered_picture(call);
            // A call without video by now gives 1 even if the far end agreed: the pictures didn't
            // come about.
            return tell_changed_call_type(call, call.is_video() ? result : 1);
        case Pending::remove_video:
            asked = Pending::none;
            return tell_changed_call_type(call, result);
        default:
            return;
    }
}

Result ask_anew(Call& call) {
    // Taken out first, since modify_call refuses or puts off a change while something is pending.
    // A request that is sent sets it again.
    switch (const Pending wish = std::exchange(call.pending, Pending::none)) {
        case Pending::hold:
            return run_stage(call, CallStage::hold, call.hold.next_type);
        case Pending::resume:
            return run_stage(call, CallStage::resume, HoldType::resume);
        case Pending::modify:
            return renegotiate(call);
        case Pending::add_video:
        case Pending::remove_video:
            return run_stage(call, CallStage::change_video, wish);
        default:
            return still_held;
    }
}

bool hears_us(const Call& call) {
    const uint32_t mode = call.media.negotiated.ulAudioSendMode;
    return mode == client_send_mode(send_and_receive) || mode == client_send_mode(send_only);
}

// Reads a hold or its end from the negotiated audio. If the far end hears us although it held the
// call, it has resumed. If it doesn't, that is a hold just when the call is live, both directions
// were offered and it wasn't holding already; had this side offered less, the silence could be its
// own doing.
PeerRequest request_in_answer(const Call& call) {
    if (hears_us(call)) return call.hold.by_peer ? PeerRequest::resume : PeerRequest::none;
    const bool is_offered = call.state == CallState::live && call.hold.directions.audio == send_and_receive;
    return is_offered && !call.hold.by_peer ? PeerRequest::hold : PeerRequest::none;
}

void finish_peer_modification(Call& call) {
    PeerRequest request = std::exchange(call.pending_of_peer, PeerRequest::none);
    LOG_DEBUG("enPendingBeReqType is %u", as_number(request));
    // The answer didn't name a request, so it is worked out here. The client is told first, then
    // the switch treats it like one that was asked for outright.
    if (request == PeerRequest::told_by_answer) {
        request = request_in_answer(call);
        if (request == PeerRequest::hold) tell_changed_by_peer(call, CallChange::held_by_peer);
        if (request == PeerRequest::resume) tell_changed_by_peer(call, CallChange::resumed_by_peer);
    }
    switch (request) {
        case PeerRequest::hold:
            // The picture is remembered before the held_by_peer stage runs, while is_video() still
            // tells how the call was.
            if (call.is_video() && config::telephone_system(call.account).video_returns_after_hold)
                remember_picture(call);
            call.hold.by_peer = true;
            // A presentation of this side ends before the stage for the hold is run.
            if (call.media.presentation.token == PresentationToken::ours) logged(stop_presenting(call));
            logged(run_stage(call, CallStage::held_by_peer));
            return;
        case PeerRequest::resume:
            call.hold.by_peer = false;
            logged(run_stage(call, CallStage::resumed_by_peer));
            return;
        case PeerRequest::add_video:
        // Adding and removing end alike: the video_result stage with 0.
        case PeerRequest::remove_video:
            logged(run_stage(call, CallStage::video_result, uint32_t{0}));
            return;
        case PeerRequest::pickup:
            return on_intercom_picked_up(call);
        default:
            return;
    }
}

// Both had held the call, and the far end has come back without a word. Over H.323 an answer doesn't say who hears
// whom.
void notice_return(Call& call) {
    const bool both_talk = call.media.negotiated.ulAudioSendMode == client_send_mode(send_and_receive);
    // Sound in both directions contradicts a hold by the far end, so the hold is over. The client
    // is told before the mark is removed and the stage runs.
    if (!call.hold.by_peer || !both_talk || call.protocol != Protocol::sip) return;
    tell_changed_by_peer(call, CallChange::resumed_by_peer);
    call.hold.by_peer = false;
    logged(run_stage(call, CallStage::resumed_by_peer));
}

}  // namespace

// Both kinds of change end here: own_request says whether this side asked or the far end did.
// After the specific part the client hears of the session, the conference ability and whether data
// can be presented. Each step may cost the call its record, hence the repeated find_call.
void on_modify_result(Call& call, uint32_t result, bool own_request) {
    const uint32_t call_id = call.id;
    if (refuse_unless(call.connected(), call)) return;
    if (own_request) {
        // Has to be read before finish_own_modification, which clears the pending resume.
        const bool is_back = call.pending == Pending::resume && result == 0;
        finish_own_modification(call, result);
        if (is_back && find_call(call_id)) notice_return(call);
        if (find_call(call_id)) call.media.key_update_running = false;
    } else {
        finish_peer_modification(call);
    }
    if (!find_call(call_id)) return;
    // 0 stands for neither hold nor resume; those are told separately with 1 and 2.
    on_session_modified(call, 0);
    if (!find_call(call_id)) return;
    tell_conference_ability(call);
    tell(events::data_ready, call_id, call.media.can_present());
    // Comes last, when the finished change no longer blocks a new one and the client has heard of
    // it.
    send_waiting_modification(call);
}

// Sends the pending wish once more, unless the user has wanted something else since or an earlier
// request is still noted. If it isn't sent, the wish ends as a failed change with still_held.
void on_may_ask_again(Call& call) {
    const uint32_t call_id = call.id;
    const Pending wish = call.pending;
    // Both have asked for pictures at once, and the far end was faster the second time.
    if (wish == Pending::add_video && call.is_video()) return on_modify_result(call, 0, true);
    const bool thinks_otherwise = call.hold.next != Pending::none || call.asked_before != Pending::none;
    if (!thinks_otherwise && logged(ask_anew(call)) == 0) return;
    Call* refused = find_call(call_id);
    if (!refused) return;
    // ask_anew has emptied this field; without the wish in it, finish_own_modification wouldn't
    // know what failed, and the client would hear nothing of it.
    refused->pending = wish;
    on_modify_result(*refused, still_held, true);
}

void on_modify_cancelled(Call& call) {
    // Without an open request for pictures there is nothing to take back. Otherwise the question's
    // clock has to stop too, or it would answer an offer that no longer exists.
    if (call.pending_of_peer != PeerRequest::add_video) return;
    call.pending_of_peer = PeerRequest::none;
    clear_deadline(call);
    tell(events::video_removed, call.id);
    call.type = CallType::audio;
}

void tell_changed_call_type(Call& call, uint32_t result) {
    CALL_S_MODIFY_VIDEO_RESULT change{call.id, result, call.is_video(), 0, call.media.turned_to_audio, call.account};
    // The orientation stays 0 for a call without video, and when it can't be read.
    if (call.is_video() && get_video_orientation(call, &change.ulOrientType) != 0) change.ulOrientType = 0;
    tell(events::video_modify_result, call.id, result, change);
    // The stage runs after the event, so the client knows the result before anything the stage
    // brings about.
    logged(run_stage(call, CallStage::video_result, result));
}

}  // namespace zan
