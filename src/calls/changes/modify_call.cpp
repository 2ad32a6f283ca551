/*
 * Starts changes of what a call carries and answers those the far end asks for. One change of this
 * side runs at a time, kept in call.pending; ask_for_change sets it, and modify_result.cpp clears
 * it when the answer comes. What can't be asked yet is refused or remembered: modification_wanted
 * for a general change, pictures_wanted for video. Adding and removing video pass through the
 * change_video stage, whose row stands at the end.
 */
#include "calls/changes/modify_call.h"

#include <utility>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/changes/ask_for_change.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold_call.h"
#include "calls/media/mutes.h"
#include "calls/media/negotiation.h"
#include "calls/room_for_calls.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "config/config_readers.h"
#include "events/call_media.h"

namespace zan {
namespace {

constexpr uint32_t not_now = 3, no_video_wanted = 5;

Result offer(Call& call, bool with_video, bool video_added = false) {
    const CapabilityControl control{.sets_video = with_video, .video_added = video_added};
    return offer_capabilities(call, &control);
}

// The far end waits until it is answered: whatever fails here refuses its offer.
Result accept_offer(Call& call, bool with_video, bool video_added = false) {
    if (const uint32_t error = offer(call, with_video, video_added)) return refuse_offer(call, error);
    return signalling::accept_modification(call.connection, call.protocol);
}

}  // namespace

bool media_are_changing(const Call& call) {
    // Over H.323 a far end says again what it can before it has answered that.
    const bool loses_pictures = call.pending == Pending::remove_video && call.protocol == Protocol::sip;
    // A pending add_video isn't among these, so an offer of the far end can still be answered
    // while this side waits for pictures of its own.
    return loses_pictures || call.pending == Pending::hold || call.pending == Pending::resume ||
           call.pending == Pending::modify;
}

Result refuse_offer(const Call& call, uint32_t why) {
    // A rejection that can't be sent is just logged: the caller gets the reason for refusing, not
    // the result of sending.
    logged(signalling::reject_modification(call.connection, call.protocol, not_now));
    return why;
}

Result modify_call(Call& call) {
    // Wanted while another modification runs or the call isn't live: it is noted, and 0 means that
    // it will wait, not that it was sent.
    if (call.pending == Pending::modify || call.state != CallState::live) {
        call.modification_wanted = true;
        return 0;
    }
    if (call.pending != Pending::none) return refuse_while_waiting(call);
    const MediaDirections before = call.hold.directions;
    // The directions go back to their defaults unless renegotiate asked to keep them. The flag
    // holds for one request, and a request that fails gets the old directions back.
    if (!call.keep_directions) call.hold.directions = {};
    call.keep_directions = false;
    const bool with_video = call.is_video() && !call.media.mutes.unseen;
    const Result error = ask_for_change(call, CallChange::of_media, Pending::modify, {.sets_video = with_video});
    if (error) call.hold.directions = before;
    return error;
}

Result renegotiate(Call& call) {
    const bool were_kept = std::exchange(call.keep_directions, true);
    const Result result = modify_call(call);
    // modify_call clears the flag when it uses it. If the change had to wait, modification_wanted
    // is set and the flag stays true, so that the later attempt keeps the directions too.
    call.keep_directions = were_kept || call.modification_wanted;  // it may have to wait
    return result;
}

Result add_video(Call& call) {
    // The far end has just asked for the same. Over H.323 it seems to, when it only says again what it can.
    if (call.protocol == Protocol::sip && call.connected() && call.timers.call_io)
        return answer_video_request(call, true);
    // The pictures of a call that is still going out were taken back before any answer: giving
    // them again is enough, without a new request.
    const bool was_taken_back = call.is_video() && call.media.mutes.unseen;
    if (call.pending == Pending::add_video || (call.state == CallState::outgoing && was_taken_back)) {
        give_pictures_again(call);  // the far end hasn't answered the first wish yet
        return 0;
    }
    const bool talks = call.state == CallState::live && !waits(call);
    if (!talks && !is_taken_back(call)) return refuse_in_state(call);
    if (call.pending == Pending::none) return run_stage(call, CallStage::change_video, Pending::add_video);
    // With a connection, another change is under way that will end; the wish is kept until
    // add_wanted_pictures finds nothing pending.
    if (call.connection == no_id) return refuse_while_waiting(call);
    call.pictures_wanted = true;
    return 0;
}

void add_wanted_pictures(Call& call) {
    if (!call.pictures_wanted || call.state != CallState::live || call.pending != Pending::none) return;
    // Cleared before the attempt, so a refused wish is told to the client once and not tried
    // again.
    call.pictures_wanted = false;
    if (const uint32_t refused = add_video(call)) tell_changed_call_type(call, refused);
}

Result remove_video(Call& call) {
    // A wish for pictures that still waits is dropped too, or they would come back after the
    // removal.
    call.pictures_wanted = false;
    if (call.pending == Pending::remove_video) return 0;
    return run_stage(call, CallStage::change_video, Pending::remove_video);
}

static Result offer_video(Call& call) {
    if (!can_have_video(call)) {
        LOG_ERROR("nothing here can show pictures, or none are switched on, callID:0x%x", call.id);
        return CALL_E_ERR_OPERATION_ERROR;
    }
    // Both checks come before anything is changed, so a refusal here leaves the call as it was.
    if (const uint32_t full = refuse_without_room_for_picture(call.account)) return full;
    give_pictures_again(call);
    if (const Result error = ask_for_change(call, CallChange::add_video, Pending::add_video, {.sets_video = true}))
        return error;
    call.video_requested = true;
    call.media.turned_to_audio = false;
    return 0;
}

static Result withdraw_video(Call& call) {
    const bool is_being_connected = call.state == CallState::outgoing || call.was_just_answered();
    if (!call.connected() && !is_being_connected) return refuse_in_state(call);
    // The pictures go at once on this side, even if the far end can't be told yet.
    take_back_pictures(call);
    call.video_requested = call.hold.back_to_video = false;
    if (call.connected() && call.pending == Pending::none)
        return ask_for_change(call, CallChange::remove_video, Pending::remove_video, {});
    // The far end hears of it when it has answered what it was asked before.
    call.modification_wanted = true;
    return 0;
}

Result answer_video_request(Call& call, bool accept) {
    if (!call.connected()) return refuse_in_state(call);  // it may ring: its time goes on
    // The question is settled from here on. Left running, the clock would withdraw the picture
    // later, and add_video would take it for an open question.
    clear_deadline(call);
    if (media_are_changing(call)) return refuse_offer(call, refuse_while_waiting(call));
    if (accept)
        if (const uint32_t full = refuse_without_room_for_picture(call.account)) return refuse_offer(call, full);
    LOG_INFO("CallBasicAddVideoRsp Accept Add Video %u", accept);
    // Two ways to say no. A setting other than 0 offers sound alone and rejects the change; 0
    // accepts it further down with sound alone.
    if (!accept && config::sip_reject_video_type(call.account) != 0) {
        logged(offer(call, false));
        return signalling::reject_modification(call.connection, call.protocol, no_video_wanted);
    }
    if (accept) give_pictures_again(call);
    // Some servers would end the call on a refusal: it goes on as it is, with sound alone.
    if (const uint32_t error = accept_offer(call, accept, accept)) return error;
    if (accept) call.video_requested = true;
    return 0;
}

void change_soon(const Call& call, Result (*change)(Call& call)) {
    constexpr std::chrono::milliseconds until_confirmed{500};
    // The timer's id isn't kept, so stop_clocks can't reach it. Looking the call up by id is what
    // makes this do nothing for a call that ended within the 500 ms.
    call_thread::after(until_confirmed, [id = call.id, change] {
        if (Call* call = find_call(id)) logged(change(*call));
    });
}

void withdraw_video_question(Call& call) {
    // Copied because the event is sent after the answer, whether or not that went through.
    const uint32_t call_id = call.id;
    logged("the offered picture", answer_video_request(call, false));
    tell(events::video_removed, call_id);
}

void tell_modify_result(Call& call, uint32_t result) { on_modify_result(call, result, true); }

static Result change_video(Call& call, Pending change) {
    // Whatever isn't add_video counts as removal; the callers pass just these two.
    return change == Pending::add_video ? offer_video(call) : withdraw_video(call);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::change_video, always, in_stage<change_video>, stop},
};

constinit const StageTable change_stages = rows;

}  // namespace zan
