// A member leaves the local conference, or another call takes its place.
#include <utility>

#include "calls/conference/conference_record.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"

namespace zan {

// Without members it is over, unless somebody rings who takes the place of one.
static void end_empty_conference() {
    if (local_conference().members.empty() && !first_call([](const Call& call) { return call.joins_local_conference; }))
        set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
}

// Also the call that it was made for, while nobody has joined yet.
void leave_local_conference(Call& call) {
    if (local_conference().remove(call.id)) {
        set_local_conference_state(CALL_E_EVT_LCONF_CONFEREE_DROPED, call.id);
        end_empty_conference();
    }
    stop_awaiting_conferee(call);
}

void stop_awaiting_conferee(Call& call) {
    if (std::exchange(call.joins_local_conference, false)) end_empty_conference();
}

}  // namespace zan
