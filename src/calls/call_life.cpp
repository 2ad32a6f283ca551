/*
 * Reports the life of a call, from outgoing or incoming to destroyed, first to the client and then
 * to the operations that wait for it. The table at the end ties the stages started, connected,
 * ended and destroyed to these functions; tell_incoming and tell_ringback are not in it. A call
 * that dialled a feature code is handed to the code's own reactions when it connects or ends, and
 * conference control's access call is kept from the client's ordinary events. A wish to log in
 * again is also held here until the last call is destroyed.
 */
#include "calls/call_life.h"

#include <utility>

#include "calls/call_info.h"
#include "calls/call_table.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/feature_codes/code_reactions.h"
#include "calls/feature_codes/codes.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/session.h"
#include "calls/outgoing/special_calls.h"
#include "calls/room_for_calls.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/steps/refusals.h"
#include "calls/steps/tell_operations.h"
#include "calls/transfer/replace.h"
#include "common/account_of_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "events/conference_control.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// Set by request_relogin_after_calls; cleared by whichever comes first, the destruction of the
// last call or take_relogin_request.
DuringRun<bool> relogin_wanted;

bool is_hidden(uint32_t call_id) { return conference_control_is_on() && is_conference_access_call(call_id); }

// The new call replaces an older one, so it is answered through that one. If this fails the new
// call is ended at once, and the caller still gets the first error, not that of the ending.
Result take_over(Call& call, uint32_t replaced_call) {
    const uint32_t result = for_call<answer_replacing_call>(replaced_call, call.id);
    if (result) {
        LOG_ERROR("Start Rrplace call fail, error = 0x%x!", result);
        logged(end_call(call));
    }
    return result;
}

void tell_client_connected(Call& call) {
    const uint32_t call_id = call.id;
    CALL_S_CALL_INFO info = info_of(call);
    // Tested before the access call is forgotten, since the test relies on that memory.
    if (is_hidden(call_id)) {
        forget_conference_access_call();
        tell_conference_control_connected(call);
    } else {
        tell(events::call_connected, call_id, info);
    }
}

void tell_client_ended(uint32_t call_id, const CALL_S_CALL_INFO& info) {
    // The client gets no event at all for the end of a call to the conference; for the access
    // call, conference control hears of it instead.
    if (conference_control_is_on() && is_call_to_conference(call_id)) {
        forget_call_to_conference();
    } else if (is_hidden(call_id)) {
        forget_conference_access_call();
        conference_control::tell(conference_control::Notice::ended, call_id);
    } else {
        tell(events::call_ended, call_id, info);
    }
}

}  // namespace

static void tell_outgoing(Call& call) {
    const uint32_t call_id = call.id;
    CALL_S_CALL_INFO info = info_of(call);
    // Cleared first, so that tell_ended does not announce the same call a second time.
    call.client_is_unaware = false;
    if (!is_hidden(call_id)) tell(events::call_outgoing, call_id, info);
    tell_operations(CALL_E_EVT_CALL_OUTGOING, call_id);
}

Result tell_incoming(Call& call, const ConnectionInfo& caller) {
    const uint32_t call_id = call.id;
    CALL_S_CALL_INFO info = info_of(call);
    if (const uint32_t refused = refuse_number(call.account, call.protocol, call.remote.number.c_str())) return refused;
    // Gets the type by pointer and may change it, which is why the type in the already filled info
    // is written again below.
    if (const uint32_t refused = refuse_without_room(call.account, &call.type)) return refused;
    info.stCallStateInfo.enCallType = as_number(call.type);
    const bool replaces = call.is_replacing;

    // If the client can't be told, the error goes back and neither the takeover nor the operations
    // follow.
    if (const uint32_t result = try_to_tell(events::call_incoming, call_id, info)) {
        LOG_ERROR("Notify Incomming Call(id=%u) Error!", call_id);
        return result;
    }
    if (replaces) return take_over(call, caller.replaced_call);
    tell_operations(CALL_E_EVT_CALL_INCOMING, call_id);
    return 0;
}

void tell_ringback(Call& call, uint32_t parameter, const char* preset_message) {
    CALL_S_CALL_INFO info = info_of(call);
    copy_text(info.stCallStateInfo.acPresetMsg, text_or_empty(preset_message));
    // The client hears no ringback for a feature code; the operations do.
    if (!find_feature_code(call.feature)) tell(events::call_ringback, call.id, 1, parameter, info);
    tell_operations(CALL_E_EVT_CALL_RINGBACK, call.id);
}

void tell_connected(Call& call) {
    const uint32_t call_id = call.id;
    if (const FeatureCode* feature = find_feature_code(call.feature)) {
        feature_accepted(call_id, *feature);
        return;
    }
    if (!is_server_conference_call(call)) tell_client_connected(call);
    // Telling the client may have ended the call, so it is looked up by its id instead of using
    // the reference again.
    if (const Call* connected = find_call(call_id)) {
        tell_one_key_result(*connected, 0);
        tell_media_address(*connected);
    }
    tell_operations(CALL_E_EVT_CALL_CONNECTED, call_id);
    // The operations may end the call too. The lookup stands first so that the reference is not
    // read once the call is gone.
    if (find_call(call_id) && is_in_local_conference(call)) logged(add_to_local_conference(call));
}

static void tell_ended(Call& call, const CallEndInfo& end) {
    const uint32_t call_id = call.id;
    // Comes before the branch for feature codes, so their channels are closed as well.
    on_close_channels(call);
    if (const FeatureCode* feature = find_feature_code(call.feature)) {
        feature_refused(call_id, *feature);  // unless it had been accepted
        return;
    }

    // Nobody hears of an end without a beginning.
    if (call.client_is_unaware) tell_outgoing(call);
    // Filled only after a late tell_outgoing; the reasons of the end are then added to this copy,
    // not to the call.
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = end.reason;
    info.stCallStateInfo.ulNonStdReason = end.non_standard_reason;
    info.stCallStateInfo.ulCause = end_cause_of(end.detail);
    if (!is_server_conference_call(call)) tell_client_ended(call_id, info);
    tell_operations(CALL_E_EVT_CALL_ENDED, call_id);
}

static void tell_destroyed(Call& call) {
    const uint32_t call_id = call.id;
    CALL_S_CALL_INFO info = info_of(call);
    if (!find_feature_code(call.feature)) tell(events::call_destroyed, call_id, info);
    tell_operations(CALL_E_EVT_CALL_DESTROY, call_id);
    // The ending call itself is left out of the count. The flag falls before the client is told,
    // so one wish gives one request.
    if (*relogin_wanted && no_other_call(call_id)) {
        *relogin_wanted = false;
        LOG_INFO("message(relogin),notify ui to Authorize All!");
        tell(events::relogin_request);
    }
}

// Sends nothing by itself: the flag is looked at when a call is destroyed, so without a running
// call it waits for the next one or for take_relogin_request.
void request_relogin_after_calls() { *relogin_wanted = true; }

bool take_relogin_request() { return std::exchange(*relogin_wanted, false); }

namespace {

using namespace stage_rows;

bool conversations(const Call& call) { return call.is_conversation(); }

bool calls_of_two(const Call& call) { return !is_server_conference_call(call); }

void tell_account(Call& call, const CallEndInfo& end) { call_has_ended(call.account, end.reason); }

// Within the ended stage the client and the operations come first, then the follow-up, then the
// account. Server conference calls are left out of tell_connected but not out of the rows marked
// always.
constexpr StageRow rows[] = {
    {CallStage::started, conversations, in_stage<tell_outgoing>, next},
    {CallStage::connected, calls_of_two, in_stage<tell_connected>, next},
    {CallStage::connected, always, in_stage<follow_connected_call>, next},
    {CallStage::ended, always, in_stage<tell_ended>, next},
    {CallStage::ended, always, in_stage<follow_ended_call>, next},
    {CallStage::ended, always, in_stage<tell_account>, next},
    {CallStage::destroyed, always, in_stage<tell_destroyed>, next},
};

}  // namespace

constinit const StageTable call_life_stages = rows;

}  // namespace zan
