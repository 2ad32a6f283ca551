/*
 * Keeps on the PC a picture of the calls that the paired phone has. A word of the phone arrives in
 * a handler, which finds the call by the phone's id, changes it and tells the client. A call
 * without a connection has its voice on the phone; while it has one here, holds, resumes and video
 * changes from the phone leave it alone. The link ends in on_hung_up for one call, and in
 * forget_phone_calls for a whole account.
 */
#include "linkage/phone_calls.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_info.h"
#include "calls/call_party_info.h"
#include "calls/call_table.h"
#include "calls/call_timers.h"
#include "calls/changes/modify_call.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/media/session.h"
#include "calls/stage_rows.h"
#include "calls/steps/tell_operations.h"
#include "common/account_of_call.h"
#include "common/during_run.h"
#include "common/protocol.h"
#include "common/text.h"
#include "conferences/conferences.h"
#include "config/pairings.h"
#include "events/calls.h"
#include "linkage/calls_for_help.h"
#include "linkage/client_notices.h"
#include "linkage/linked_conference.h"
#include "linkage/ringing_on_both.h"
#include "linkage/stage_tables.h"
#include "linkage/steering.h"

namespace zan::linkage {

namespace {

// A phone that has died would leave its calls here for ever.
DuringRun<call_thread::TimerId> watch;
// The question needs no answer handler: when the phone is silent, the errand itself leads to
// on_partner_gone, which drops the calls through forget_phone_calls.
void watch_phone() {
    constexpr std::chrono::seconds now_and_then{15};
    if (*watch) return;
    *watch = call_thread::every(now_and_then, [] {
        if (first_call(is_on_phone))
            tell_partner(main_account, {.word = PartnerWord::are_you_there});
        else
            call_thread::stop(*watch);
    });
}

Call* find_phone_call(const PartnerMessage& message) {
    // Calls that the phone hasn't named hold 0, so a message with call 0 would match the first of
    // them.
    return first_call([&](const Call& call) { return message.call != 0 && call.on_phone.id == message.call; });
}

PartnerAnswer tell(uint32_t event, const Call& call) {
    tell_client(
        event,
        {.account = call.account, .call = call.id, .number = call.remote.number, .conference = call.conference.id});
    return PartnerAnswer::done;
}

// The voice is on the phone now, whoever had it before.
void give_up_connection(Call& call) {
    if (call.connection == no_id) return;
    signalling::close_channels(call.connection, call.protocol);  // the client hears that nothing is presented any more
    logged(signalling::end_connection(call.connection, call.protocol, 480));
    // Cleared after both requests to signalling, which need the old value. With no_id the call can
    // count as the phone's again in is_phones.
    call.connection = no_id;
    delete_media_session(call);
}

void take_kind(Call& call, const PartnerMessage& message) { call.type = call_type(message.has_video); }

// Once its voice is on its way to this side, what the phone does to the rest of it doesn't count.
PartnerAnswer follow(uint32_t account, const PartnerMessage& message, void (*act)(Call& call)) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    // The phone hears done in either case, since the call is known; only the change is left out.
    if (call->connection == no_id) act(*call);
    return PartnerAnswer::done;
}

void has_finished(Call& call) {
    call.pending = Pending::none;
    call_thread::stop(call.timers.phone_answer);
}

void has_done(Call& call, Pending request, CallState state, uint32_t event) {
    call.state = state;
    // A hold made on the phone changes the state too, but closes a request from here only if it is
    // the same one. With a resume pending, the call becomes held and the resume goes on waiting.
    if (call.pending == request) has_finished(call);
    tell_operations(event, call.id);
}

using namespace stage_rows;

// The far end has left this side, but talks or rings on: there.
Result stay_on_phone(Call& call, const StageArgument&) {
    give_up_connection(call);
    return 1;
}

// For calls that the phone knows as well. The id in on_phone outlives the connection, so later
// words of the phone still find the call.
constexpr StageRow rows[] = {
    {CallStage::ended_by_peer, [](const Call& call) { return call.on_phone.id != 0; }, stay_on_phone, stop},
};

}  // namespace

constinit const StageTable staying_phone_call_stages = rows;

// The phone's call by its id. One that this side doesn't know yet takes a place of its own, or that of the call that
// the user has asked for.
Call* call_of(uint32_t account, const PartnerMessage& message) {
    if (Call* call = find_phone_call(message)) return call;
    if (message.call == 0) return nullptr;
    // A call asked for here is outgoing with phone id 0 up to this point. If it waits with number
    // 200 and the phone reports id 7 for 200, it becomes the phone's call 7; a report for 300
    // opens a new call.
    Call* call =
        first_call([&](const Call& one) { return waits_for_phone(one) && one.remote.number == message.number; });
    if (!call) call = open_call(account).call;
    if (!call) return nullptr;
    watch_phone();
    call->on_phone.id = message.call;
    // Number and name are filled in together, and just for a call without a number: what the user
    // has asked for stays as it was.
    if (call->remote.number.empty()) {
        call->remote.number = message.number;
        call->remote.name = message.name;
    }
    if (call->type == CallType::unknown) take_kind(*call, message);
    return call;
}

bool is_phones(const Call& call) {
    return config::is_paired_with_phone() && call.account == main_account && call.protocol == Protocol::sip &&
           call.connection == no_id && call.is_conversation();
}

bool is_on_phone(const Call& call) {
    // An idle call with an id is one for which the phone has lifted but not dialled. Idle without
    // an id, the phone has no part in it yet.
    return is_phones(call) && (call.on_phone.id != 0 || call.state != CallState::idle);
}

bool waits_for_phone(const Call& call) {
    return is_phones(call) && call.state == CallState::outgoing && call.on_phone.id == 0;
}

void remove_phone_call(Call& call) {
    // Copied because the last event goes out after destroy_call.
    const uint32_t call_id = call.id, account = call.account;
    const std::string number = call.remote.number;
    call.state = CallState::ended;
    tell_operations(CALL_E_EVT_CALL_ENDED, call_id);
    // An operation that hears of the end may already have removed the call, and the reference
    // would then lead nowhere.
    if (!find_call(call_id)) return;
    conferences::on_ended(call);
    destroy_call(call);
    call_has_ended(account, 0);
    tell_client(CALL_E_EVT_TO_UI_JOINT_ONHOOK, {.account = account, .call = call_id, .number = number});
}

void forget_phone_calls(uint32_t account) {
    for (Call& call : all_calls()) {
        if (call.account != account) continue;
        // This comes before is_on_phone, which is true for a waiting call as well: otherwise an
        // emergency call that the phone hasn't taken would be removed instead of made here. Calls
        // with their voice on this side fall through to the last branch and lose just their link
        // to the phone.
        if (call.emergency && waits_for_phone(call))
            call_for_help_here(call);
        else if (is_on_phone(call))
            remove_phone_call(call);
        else
            call.on_phone = {};
    }
    offer_rest_here();
}

PartnerAnswer on_lifted(uint32_t account, const PartnerMessage& message) {
    // Most likely it begins what was asked for here: the number will tell.
    if (const Call* call = first_call(waits_for_phone)) return tell(CALL_E_EVT_TO_UI_JOINT_OFFHOOK, *call);
    // Reached only when no call waits. For a waiting one, call_of might open a second call if the
    // message has no matching number; on_calls ties it to the phone's id later, by the number
    // dialled.
    const Call* call = call_of(account, message);
    return call ? tell(CALL_E_EVT_TO_UI_JOINT_OFFHOOK, *call) : PartnerAnswer::not_found;
}

PartnerAnswer on_calls(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    call->state = CallState::outgoing;
    call->remote.number = message.number;
    take_kind(*call, message);
    // call_of has tied the call to the phone's id by now, so one that was marked to end can be
    // hung up there.
    if (call->on_phone.ends_soon) hang_up_on_phone(*call);
    return tell(CALL_E_EVT_TO_UI_JOINT_OUTGOING, *call);
}

PartnerAnswer on_rings(uint32_t account, const PartnerMessage& message) {
    // The voice of a call here is on its way to the phone. Or the phone was slow to say that it rings, and the call
    // rings here already.
    Call* known_here = first_call([&](const Call& call) {
        // An answered call no longer matches by ringing, only by a voice that moves. Account and
        // number must agree in both cases, as the phone's id isn't known here yet.
        const bool rings = call.state == CallState::incoming && !call.answered && call.on_phone.id == 0;
        return (call.on_phone.voice_moves || rings) && call.account == account && call.connection != no_id &&
               call.remote.number == message.number;
    });
    if (known_here) {
        known_here->on_phone.id = message.call;
        leave_to_phone(*known_here);
        return tell(CALL_E_EVT_TO_UI_JOINT_RINGING, *known_here);
    }
    // Asked before call_of, which notes the id and would make a new call look known.
    const bool is_new = !find_phone_call(message);
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    if (is_new) {
        // The phone's message is put into the form of an incoming connection, but with no_id, so
        // that save_caller_and_line can take it. When the phone repeats its ringing, this block is
        // skipped and call_incoming isn't told again.
        ConnectionInfo caller;
        caller.account = account;
        caller.connection = no_id;
        caller.on_paired_phone = true;
        caller.is_video = message.has_video;
        copy_text(caller.number, message.number);
        copy_text(caller.display_name, message.name);
        save_caller_and_line(*call, caller);
        call->state = CallState::incoming;
        leave_to_phone(*call);
        zan::tell(events::call_incoming, call->id, info_of(*call));
    }
    return tell(CALL_E_EVT_TO_UI_JOINT_RINGING, *call);
}

PartnerAnswer on_talks(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    // If the voice was here until now, this side lets go of it before the call is shown as live on
    // the phone.
    give_up_connection(*call);
    clear_deadline(*call);
    call->state = CallState::live;
    // An outgoing call keeps answered at false, even though its far end has picked up.
    call->answered = call->is_incoming;
    take_kind(*call, message);
    if (call->on_phone.voice_moves) {
        // Lowered here, so that a second on_talks doesn't announce the switch again.
        call->on_phone.voice_moves = false;
        tell(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PHONE, *call);
    }
    tell(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED, *call);
    on_phone_talks(*call);
    return PartnerAnswer::done;
}

PartnerAnswer on_holds(uint32_t account, const PartnerMessage& message) {
    return follow(account, message, [](Call& call) {
        tell(CALL_E_EVT_TO_UI_JOINT_HOLD, call);
        has_done(call, Pending::hold, CallState::held, CALL_E_EVT_CALL_HOLD_SUCCESS);
    });
}

PartnerAnswer on_resumes(uint32_t account, const PartnerMessage& message) {
    return follow(account, message, [](Call& call) {
        tell(CALL_E_EVT_TO_UI_JOINT_UNHOLD, call);
        has_done(call, Pending::resume, CallState::live, CALL_E_EVT_CALL_UNHOLD_SUCCESS);
    });
}

PartnerAnswer on_is_held(uint32_t account, const PartnerMessage& message) {
    return follow(account, message, [](Call& call) {
        // A hold by the far end is kept apart from the state: a live call stays live, and a
        // request pending here isn't touched.
        call.hold.by_peer = true;
        tell(CALL_E_EVT_TO_UI_JOINT_BEHOLD, call);
    });
}

PartnerAnswer on_is_resumed(uint32_t account, const PartnerMessage& message) {
    return follow(account, message, [](Call& call) {
        call.hold.by_peer = false;
        tell(CALL_E_EVT_TO_UI_JOINT_CANCELBEHOLDED, call);
    });
}

// Its far end has been handed to somebody else: a new call goes on in its place. The phone has just lifted for it, or
// it rings with that number.
PartnerAnswer on_is_replaced(uint32_t, const PartnerMessage& message) {
    // Unlike call_of, this opens no call for an id that isn't known: there would be nothing to
    // replace.
    const Call* call = find_phone_call(message);
    if (!call) return PartnerAnswer::not_found;
    // Idle but on the phone means just lifted, and that call is the first choice. Failing that,
    // the number decides, with the old call left out because it may have the same one. Without a
    // successor the client gets no_id.
    const Call* next = first_call([](const Call& one) { return is_on_phone(one) && one.state == CallState::idle; });
    if (!next)
        next = first_call([&](const Call& one) {
            return one.id != call->id && is_phones(one) && one.remote.number == message.number;
        });
    tell_client(CALL_E_EVT_TO_UI_JOINT_REPLACECALL, {.account = call->account,
                                                     .call = next ? next->id : no_id,
                                                     .number = call->remote.number,
                                                     .transferred_from = call->id});
    return PartnerAnswer::done;
}

PartnerAnswer on_has_data(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    // conference_media is read as yes or no here: 0 says that there is no data conference.
    DataConferenceNotice notice{.has_data = message.conference_media != 0};
    copy_text(notice.conference_id, message.conference_id);
    copy_text(notice.pass_code, message.pass_code);
    on_data_conference(*call, notice);
    return PartnerAnswer::done;
}

PartnerAnswer on_video_changed(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    if (call->connection != no_id) return PartnerAnswer::done;
    const bool was_wanted = call->pending == Pending::add_video || call->pending == Pending::remove_video;
    // With add_video pending, has_video true gives true != true, so it has worked; false gives
    // false != true, a failure. With remove_video pending, has_video true gives true != false, a
    // failure. This must be settled before has_finished clears the request.
    const bool has_failed = was_wanted && message.has_video != (call->pending == Pending::add_video);
    // Without a request, an unchanged type isn't worth an event. With one, the client is told even
    // if the type stays, so that it hears of the failure.
    if (!was_wanted && message.has_video == call->is_video()) return PartnerAnswer::done;
    if (was_wanted) has_finished(*call);
    take_kind(*call, message);
    tell_changed_call_type(*call, has_failed);
    return PartnerAnswer::done;
}

PartnerAnswer on_is_somebody_else(uint32_t account, const PartnerMessage& message) {
    Call* call = call_of(account, message);
    if (!call) return PartnerAnswer::not_found;
    RemoteInfo far_end;
    copy_text(far_end.number, message.number);
    copy_text(far_end.display_name, message.name);
    on_remote_info(*call, far_end);
    return PartnerAnswer::done;
}

PartnerAnswer on_hung_up(uint32_t, const PartnerMessage& message) {
    // An unknown id isn't given a call just to end it.
    Call* call = find_phone_call(message);
    if (!call) return PartnerAnswer::not_found;
    if (call->connection == no_id) {
        // Done while the call still exists, since remove_phone_call destroys it.
        stop_offering_here(call->id);
        remove_phone_call(*call);
        return PartnerAnswer::done;
    }
    // It has been answered here, or its voice has arrived.
    const bool has_moved = call->on_phone.voice_moves;
    // The voice is here, so the call goes on without the phone. voice_moves is read before this
    // line wipes it; if it was set, the client learns that the switch to the PC is complete.
    call->on_phone = {};
    if (has_moved) tell(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PC, *call);
    return PartnerAnswer::done;
}

}  // namespace zan::linkage
