#include "calls/conference/endpoint_call_state.h"

#include "calls/call_table.h"
#include "calls/conference/engine_conference.h"
#include "common/during_run.h"
#include "common/log.h"
#include "events/calls.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

enum Change : uint32_t {
    call_ended = 0,
    conference_reported = 1,
    one_call_begins = 2,
    first_call_to_conference = 3,
    second_call = 4,
    conference_here_ended = 6,
};

constexpr uint32_t next_state[4][7] = {
    {0, 0, 1, 2, 0, 3, 0},
    {0, 2, 1, 1, 3, 1, 1},
    {0, 2, 2, 2, 2, 2, 2},
    {3, 3, 3, 3, 3, 3, 0},
};

enum State : uint32_t { no_call = 0, one_call = 1, conference_elsewhere = 2, conference_here = 3 };

DuringRun<uint32_t> state;
DuringRun<bool> far_end_is_conference;

void tell_state(uint32_t next) {
    if (next == *state) return;
    const uint32_t before = *state;
    *state = next;
    tell(events::terminal_call_state, before, next);
}

Result change_media_conference(const Call& call, uint32_t before, uint32_t after) {
    constexpr uint32_t local_form = 0, one_call_form = 1;
    const bool joins_now = after == conference_here && before != conference_here;
    if (before != no_call && (after == no_call || joins_now)) end_vantor_mode(call);
    if (joins_now) return start_vantor_mode(call, local_form);
    if (before == no_call && after != no_call) return start_vantor_mode(call, one_call_form);
    return 0;
}

void apply(Call& call, Change change) {
    const uint32_t before = *state;
    tell_state(next_state[*state][change]);
    logged("the media engine refuses its conference,", change_media_conference(call, before, *state));
}

}  // namespace

uint32_t endpoint_call_state() { return *state; }

void follow_connected_call(Call& call) {
    const size_t connected = connected_calls();
    if (connected == 1) apply(call, *far_end_is_conference ? first_call_to_conference : one_call_begins);
    if (connected == 2) apply(call, second_call);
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
    apply(ended, others || *state != conference_here ? call_ended : conference_here_ended);
}

void on_multipoint_reported(Call& call) {
    *far_end_is_conference = true;
    apply(call, conference_reported);
    call.service.focus = true;
}

}  // namespace zan
