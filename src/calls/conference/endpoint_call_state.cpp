#include "calls/conference/endpoint_call_state.h"

#include "calls/call_table.h"
#include "common/during_run.h"
#include "events/calls.h"

namespace zan {

namespace {

using enum EndpointState;

enum Change {
    call_ended,
    conference_reported,
    one_call_begins,
    first_call_to_conference,
    second_call,
    conference_here_ended,
};

// By state and change.
constexpr EndpointState next_state[4][6] = {
    {no_call, no_call, one_call, conference_elsewhere, no_call, no_call},
    {no_call, conference_elsewhere, one_call, one_call, conference_here, one_call},
    {no_call, conference_elsewhere, conference_elsewhere, conference_elsewhere, conference_elsewhere,
     conference_elsewhere},
    {conference_here, conference_here, conference_here, conference_here, conference_here, no_call},
};

DuringRun<EndpointState> state;
DuringRun<bool> far_end_is_conference;

void tell_state(EndpointState next) {
    if (next == *state) return;
    const EndpointState before = *state;
    *state = next;
    tell(events::terminal_call_state, as_number(before), as_number(next));
}

void apply(Change change) { tell_state(next_state[as_number(*state)][change]); }

}  // namespace

EndpointState endpoint_call_state() { return *state; }

void follow_connected_call(Call&) {
    const size_t connected = connected_calls();
    if (connected == 1) apply(*far_end_is_conference ? first_call_to_conference : one_call_begins);
    if (connected == 2) apply(second_call);
}

void follow_ended_call(Call& ended) {
    bool others = false, others_of_account = false;
    for (const Call& call : all_calls()) {
        if (&call == &ended || !(call.connected() || call.is_replacing)) continue;
        others = true;
        others_of_account |= call.account == ended.account;
    }
    if (others_of_account && is_in_remote_conference()) return;
    *far_end_is_conference = false;
    if (others_of_account) {
        tell_state(one_call);
        return;
    }
    apply(others || *state != conference_here ? call_ended : conference_here_ended);
}

void on_multipoint_reported(Call& call) {
    *far_end_is_conference = true;
    apply(conference_reported);
    call.conference.focus = true;
}

}  // namespace zan
