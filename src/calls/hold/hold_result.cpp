/*
 * Turns the outcome of a hold or a resume into events for the client and for running operations.
 * Outcomes arrive through the two result stages, with 0 for success; a resume that was given up is
 * reported by a direct call to tell_resume_result. An ordinary call and one in a server conference
 * take separate paths from there. Only an ordinary call can be hung up as a consequence, after a
 * failed resume.
 */
#include "calls/hold/hold_result.h"

#include "calls/call_info.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/hold/hold_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/steps/operation_kinds.h"
#include "calls/steps/tell_operations.h"
#include "events/calls.h"
#include "events/conference_control.h"
#include "events/conferences.h"

namespace zan {

namespace {

using ConferenceResult = decltype(events::server_conference_hold_success);

// The client knows these calls by their conference; a conference control beside it knows the call.
void tell_of_conference_call(const Call& call, uint32_t result, conference_control::Notice notice,
                             ConferenceResult success, ConferenceResult failure) {
    if (is_steered_elsewhere(call))
        conference_control::tell(notice, call.id, result);
    else
        tell(result ? failure : success, call.conference.id, result);
}

// Nobody has refused to wait: the far end has forgotten the call, or says nothing.
bool is_unreachable(uint32_t result) {
    constexpr uint32_t no_answer = 408, forgotten = 481, answer_got_lost = 504;
    return result == no_answer || result == forgotten || result == answer_got_lost;
}

void tell_hold_result(Call& call, uint32_t result) {
    if (is_unreachable(result)) stop_waiting_for_hold(call.id);
    const StateOfCall event = result ? events::call_hold_failed : events::call_hold_success;
    if (!is_server_conference_call(call)) return tell_state_to_all(call, event);
    // This path doesn't go through tell_state_to_all, so the operations get the event here. They
    // get it under the call's own id, even where the client is told by the id of the conference.
    tell_operations(event.id, call.id);
    tell_of_conference_call(call, result, conference_control::Notice::hold_result,
                            events::server_conference_hold_success, events::server_conference_hold_failed);
}

}  // namespace

void tell_resume_result(Call& call, uint32_t result) {
    const StateOfCall event = result ? events::call_resume_failed : events::call_resume_success;
    if (is_server_conference_call(call)) {
        tell_operations(event.id, call.id);
        tell_of_conference_call(call, result, conference_control::Notice::resume_result,
                                events::server_conference_resume_success, events::server_conference_resume_failed);
        // A conference call leaves here, so a refusal such as 403 doesn't hang it up below.
        return;
    }
    // Both are read before the event goes out, and the call isn't touched afterwards: nothing here
    // depends on the call outliving the event.
    const uint32_t call_id = call.id;
    const bool is_for_help = call.emergency;
    tell_state_to_all(call, event);
    if (result != 0 && result != still_held && !is_for_help) hang_up_later(call_id);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::hold_result, always, in_stage<tell_hold_result>, next},
    {CallStage::resume_result, always, in_stage<tell_resume_result>, next},
};

constinit const StageTable hold_result_stages = rows;

}  // namespace zan
