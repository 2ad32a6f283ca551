// The far end wants to change a running call: add a picture, hold it, take it back.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_info.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/change_notices.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/call_conference_data.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/figures.h"
#include "calls/media/negotiation.h"
#include "calls/room_for_calls.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "events/calls.h"
#include "zan_call/calls.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

// How long a wish for pictures from the far end may stand before the call's deadline. The clock is
// set before the client hears the question.
constexpr std::chrono::seconds time_to_decide{25};

// An empty re-INVITE says nothing of what the far end wants: what the call is tells it.
CallChange change_without_offer(Call& call) {
    logged(reset_bfcp_capability(call));
    // This test comes before the one for a hold: a conference described in words that lists
    // pictures, on a call without them, gives add_video even if the far end had put the call on
    // hold.
    if (call.conference.topology == topology_in_words && (call.conference.media & conference_picture) &&
        !call.is_video())
        return CallChange::add_video;
    if (call.hold.by_peer) return CallChange::resumed_by_peer;
    return CallChange::of_media;
}

// Changes that aren't named here, of_media among them, give none, so the call then shows no
// pending request of the far end.
PeerRequest request_of(CallChange change) {
    switch (change) {
        case CallChange::add_video:
            return PeerRequest::add_video;
        case CallChange::remove_video:
            return PeerRequest::remove_video;
        case CallChange::resume:
        case CallChange::resumed_by_peer:
            return PeerRequest::resume;
        case CallChange::held_by_peer:
            return PeerRequest::hold;
        case CallChange::picked_up_by_peer:
            return PeerRequest::pickup;
        default:
            return PeerRequest::none;
    }
}

// Settles directions and pictures first, then offers the capabilities, and accepts only when that
// gave 0. Otherwise the offer is refused with the same error, and what the refusal returns goes
// back to the caller.
Result accept_change(Call& call, CallChange change) {
    if (change == CallChange::resumed_by_peer) talk_with_returning(call);
    if ((call.conference.media & conference_data) && call.conference.topology == topology_of_one_picture &&
        config::setting_number(CALL_D_CFG_CONF_DATACONF_AUX_SWITCH))
        call.hold.directions.data = send_only;
    // A far end that resumes the call offers all that it has: only a picture that was there before comes back.
    CapabilityControl control{.sets_video = change != CallChange::resumed_by_peer || call.hold.back_to_video};
    // This replaces the value chosen above for every call without pictures, unless the far end
    // resumes it: they are offered only if video was requested for the call and the setting is 1.
    // With video requested and the setting at 0, sets_video ends up false.
    if (change != CallChange::resumed_by_peer && !call.is_video())
        control.sets_video = call.video_requested && config::setting_number(CALL_D_CFG_REINVITE_NOSDP_REPLY_MODE) == 1;
    // Over H.323 whoever goes on declaring pictures asks for them.
    if (change == CallChange::remove_video && call.protocol == Protocol::h323) control.sets_video = false;
    if (const uint32_t result = offer_capabilities(call, &control)) {
        LOG_ERROR("CallBasicSetLocalCaps Error=0x%x", result);
        return refuse_offer(call, result);
    }
    return signalling::accept_modification(call.connection, call.protocol);
}

// Leaves the decision to the user: the far end gets no answer from here unless there is no room
// for another picture.
Result ask_for_video(Call& call) {
    // The far end is refused first. Then the client gets a record of the call in which the cause
    // is replaced by the reason for the refusal.
    if (const uint32_t full = refuse_without_room_for_picture(call.account)) {
        const Result refused = refuse_offer(call, full);
        CALL_S_CALL_INFO info = info_of(call);
        info.stCallStateInfo.ulCause = full;
        tell(events::local_end_call_result, info);
        return refused;
    }
    set_deadline(call, time_to_decide);
    uint32_t orientation = 0;
    // A reading that fails counts as 0, so the question still reaches the client.
    if (get_video_orientation(call, &orientation) != 0) orientation = 0;
    return try_to_tell(events::video_added, call.id, orientation, {call.account, call.id}) ? 1 : 0;
}

Result carry_out(Call& call, CallChange change) {
    switch (change) {
        case CallChange::add_video:
            // Our own wish for video is already pending, so the far end's is met with a yes and
            // the user isn't asked again.
            if (call.pending == Pending::add_video) return answer_video_request(call, true);
            // Only the user can say yes.
            return can_have_video(call) ? ask_for_video(call) : accept_change(call, change);
        case CallChange::remove_video:
            // The client hears of this before the change is accepted, so it is told even if
            // accept_change then fails.
            tell(events::video_removed, call.id);
            return accept_change(call, change);
        case CallChange::held_by_peer: {
            // The picture has to be noted before the hold changes the media. Whether there was
            // one, and the id of the call, are read beforehand too; the client hears that the
            // picture is gone only if the hold was accepted.
            remember_picture(call);
            const bool had_picture = call.is_video();
            const uint32_t call_id = call.id;
            if (const uint32_t error = accept_change(call, change)) return error;
            if (had_picture) tell(events::video_removed, call_id);
            return 0;
        }
        default:
            return accept_change(call, change);
    }
}

}  // namespace

// Refuses what can't be done now, works out what is wanted, notes it as the far end's pending
// request and carries it out. Only a result of 0 leads to the general notice of the change at the
// end.
Result on_modify_request(Call& call, CallChange asked, const ConferenceFocus* from) {
    const uint32_t call_id = call.id;
    if (!call.connected()) return refuse_offer(call, refuse_in_state(call));
    // Over SIP a wish comes this far only while ours waits to be asked again, and may be fulfilled first. But nobody is
    // asked about pictures then.
    const bool may_go_first = call.protocol == Protocol::sip && asked != CallChange::add_video;
    // While media are changing, a hold over SIP still goes through here, but a wish for video, or
    // any change over another protocol, is refused.
    if (media_are_changing(call) && !may_go_first) return refuse_offer(call, refuse_while_waiting(call));

    // This must come before change_without_offer, which reads the topology and media that may be
    // filled in here. A call that already has a conference id keeps what it knows, unless the
    // setting for this kind of control is on.
    if (from && (config::uses_kobb_conference_control() || !is_server_conference_call(call)))
        remember_conference(call, *from);
    const CallChange change = asked == CallChange::unknown ? change_without_offer(call) : asked;
    LOG_DEBUG("remote modify aim is %u", as_number(change));
    call.pending_of_peer = request_of(change);
    // Nothing was said of the aim, so the answer has to tell it. The present picture is noted
    // before carry_out touches the media.
    if (asked == CallChange::unknown && change != CallChange::add_video) {
        call.pending_of_peer = PeerRequest::told_by_answer;
        remember_picture(call);
    }
    if (change == CallChange::add_video) call.hold.by_peer = false;
    if (const uint32_t result = carry_out(call, change)) {
        // The call is looked up by its id again, here and below, because it may be gone once the
        // change has been carried out.
        if (Call* refused = find_call(call_id)) refused->pending_of_peer = PeerRequest::none;
        return result;
    }
    if (Call* changed = find_call(call_id)) tell_changed_by_peer(*changed, asked);
    return 0;
}

}  // namespace zan
