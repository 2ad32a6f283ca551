/*
 * Answers a ringing call once the calls that talk have been held. services::answer clears the way,
 * notes how the user wants to answer and starts the answering operation, which goes on from event
 * to event and knows the call by its id, since the call may end in between. Its step leads through
 * answer_call and the answer stage to answer_ordinary_call, which settles the media before it
 * accepts the connection. Where that fails, the call is rejected and ended instead.
 */
#include "calls/incoming/answer_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/ending/end_many.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "calls/media/negotiation.h"
#include "calls/outgoing/call_setup.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/refusals.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace operation_rows;

Result answer(const OperationTarget& target) { return for_call<answer_call>(target.main_call); }

// When a hold fails, the incoming call keeps ringing.
constexpr OperationRow answered_call_rows[] = {
    {CALL_E_EVT_CALL_CONNECTED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::main_call, end_operation},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_others_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, hold_failed},
};

Result answer_media(Call& call) {
    CapabilityControl control{};
    // With early comparison and a call that is video already this gives false, and the next line
    // leaves without a new offer. If either doesn't hold it gives true, and the capabilities are
    // offered with video set.
    if (call.accepts_video) {
        // What was offered for a video call when it came in still holds.
        call.video_requested = !config::compares_capabilities_early(call.account) || !call.is_video();
        if (!call.video_requested) return 0;
        control.sets_video = true;
    }
    return offer_capabilities(call, &control);
}

void reject_without_common_media(const Call& call, uint32_t error) {
    CallEndInfo end{488, 0, 0};
    signalling::get_failed_negotiation_reason(error, &end);
    LOG_ERROR("CallBasicSetLocalCaps callid=%u, ret=0x%x, cause=%u", call.id, error, end.detail);
    // The far end gets 488 whatever the lookup has put into end, with only the detail taken from
    // there; this side ends the call with the whole of it.
    logged(signalling::end_connection(call.connection, call.protocol, {488, end.detail}));
    on_ended_by_stack(call.id, end);
}

}  // namespace

constinit const OperationKind answering{.number = 1, .first = &all_others, .step = answer, .rows = answered_call_rows};

Result answer_call(Call& call) {
    const uint32_t call_id = call.id;
    if (call.state != CallState::incoming) return refuse_in_state(call);
    if (call.answered) return 0;
    stop_call_tone(call);
    if (const uint32_t result = run_stage(call, CallStage::answer)) {
        LOG_ERROR("accept call fail, callID:0x%x, ret:0x%x", call_id, result);
        return result;
    }
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    call.answered = true;
    clear_deadline(call);
    return 0;
}

static Result answer_ordinary_call(Call& call) {
    if (call.uri_type == UriType::intercom) call.hold.directions = MediaDirections::all(receive_only);
    if (const uint32_t error = answer_media(call)) {
        reject_without_common_media(call, error);
        // The rejection has dealt with the call already, so this isn't reported as a failed stage;
        // answer_call then checks by the id whether the call still exists.
        return 0;
    }
    const uint32_t result = signalling::answer_connection(call.connection, call.protocol, call.id);
    if (result) LOG_ERROR("PA_CallAccept Error=0x%x", result);
    return result;
}

Result services::answer(Call& ringing, uint32_t line, bool with_video) {
    const uint32_t call_id = ringing.id;
    // He may have gone back to somebody else before this caller has heard the answer.
    if (ringing.was_just_answered()) return resume(ringing, HoldType::resume);
    give_up_unplaced_calls();
    if (const uint32_t refused = finish_running_operation()) return refused;
    // This comes before other calls are ended: if it is refused, the idle and outgoing ones are
    // left alone.
    if (const uint32_t refused = remember_answer(ringing, line, with_video)) return refused;
    end_idle_calls();
    end_outgoing_calls();
    const Call* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // With needs_hold set and no intercom this gives false, so the others are held first. Without
    // needs_hold, or for an intercom call, it gives true.
    return run_operation(answering, {.main_call = call_id, .holds_nobody = !call->needs_hold || call->is_intercom()});
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::answer, always, in_stage<answer_ordinary_call>, stop},
};

constinit const StageTable answering_stages = rows;

}  // namespace zan
