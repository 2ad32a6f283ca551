/*
 * Builds the same picture of calls and conference in two ways, so that a test can compare them.
 * hear() derives it from one event after another, as a client would, while what_there_is() reads
 * the service's own tables. The latter ends with a marker event, which tells the client when its
 * own picture is due to be equal.
 */
#include "support/event_reader.h"

#include <ostream>

#include "calls/call_table.h"
#include "calls/conference/local_conference.h"
#include "events/calls.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"

namespace zan::test {

// Events without a case here leave the picture as it is.
void WhatThereIs::hear(const Event& event) {
    switch (event.id) {
        case CALL_E_EVT_CALL_INCOMING:
            calls[event.p1] = CALL_E_CALL_STATE_IN;
            return;
        case CALL_E_EVT_CALL_OUTGOING:
            calls[event.p1] = CALL_E_CALL_STATE_OUT;
            return;
        case CALL_E_EVT_CALL_CONNECTED:
        case CALL_E_EVT_CALL_UNHOLD_SUCCESS:
            calls[event.p1] = CALL_E_CALL_STATE_LIVE;
            return;
        case CALL_E_EVT_CALL_HOLD_SUCCESS:
            calls[event.p1] = CALL_E_CALL_STATE_HOLD;
            return;
        // A call may report both; erasing an id that is already gone does nothing.
        case CALL_E_EVT_CALL_ENDED:
        case CALL_E_EVT_CALL_DESTROY:
            calls.erase(event.p1);
            return;
        case CALL_E_EVT_CALL_JOIN_CONF:
            conference.insert(event.p1);
            return;
        case CALL_E_EVT_LCONF_CONFEREE_DROPED:
            conference.erase(event.p1);
            return;
        case CALL_E_EVT_LCONF_HOLD_SUCESS:
        case CALL_E_EVT_LCONF_UNHOLD_SUCESS:
            conference_is_held = event.id == CALL_E_EVT_LCONF_HOLD_SUCESS;
            return;
        case CALL_E_EVT_LCONF_CONFER_ENDED:
            conference.clear();
            conference_is_held = false;
            return;
    }
}

WhatThereIs what_there_is() {
    WhatThereIs what;
    // Reading and marking are one task on the call thread, so the marker comes after the events of
    // what was read.
    on_call_thread([&what] {
        // Idle and ended calls are left out to match hear(), which erases a call when it ends.
        for (const Call& call : all_calls())
            if (call.state != CallState::idle && call.state != CallState::ended)
                what.calls[call.id] = as_number(call.state);
        call_s_confer_local_info conference{};
        logged(get_local_conference_info(&conference));
        // Whoever is being fetched is listed already.
        for (const call_a_conferee_info& member : std::span(conference.conferees, conference.conferee_num))
            if (const Call* call = find_call(member.callid); call && is_in_local_conference(*call))
                what.conference.insert(call->id);
        what.conference_is_held = conference.state == CALL_E_LOCAL_CONF_STATE_HOLD;
        // hear() has no case for this event, so the marker doesn't alter the picture that it
        // completes.
        tell(events::call_end_failed, marked_call, 0u);
    });
    return what;
}

// GoogleTest finds this by its name and prints both sides of a failed comparison with it. The
// stream is set back to decimal at the end.
void PrintTo(const WhatThereIs& what, std::ostream* out) {
    *out << std::hex;
    for (const auto& [call, state] : what.calls) *out << "call " << call << ": " << state << "; ";
    for (const uint32_t call : what.conference) *out << call << ' ';
    *out << (what.conference.empty() ? "" : what.conference_is_held ? "held together" : "together") << std::dec;
}

}  // namespace zan::test
