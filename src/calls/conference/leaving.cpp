// A member leaves the local conference, or another call takes its place.
#include "calls/conference/conference_block.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"

namespace zan {

// Also the call that it was made for, while nobody has joined yet.
void leave_local_conference(Call& call) {
    LocalConference& conference = local_conference();
    if (!conference.remove(call.id)) return;
    set_local_conference_state(CALL_E_EVT_LCONF_CONFEREE_DROPED, call.id);
    if (conference.members.empty() && !conference.replace_pending)
        set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
}

Result expect_another_conferee() {
    if (const uint32_t refused = refuse_without_conference()) return refused;
    LocalConference& conference = local_conference();
    if (conference.replace_pending) {
        LOG_ERROR("a conferee is being replaced already");
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    conference.replace_pending = true;
    return 0;
}

Result stop_expecting_conferee(uint32_t replacing_call) {
    LocalConference& conference = local_conference();
    if (!conference.created) return CALL_E_ERR_LOCALCONF_NOEXIST;
    conference.replace_pending = false;
    if (conference.members.empty() && !find_call(replacing_call))
        set_local_conference_state(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    return 0;
}

}  // namespace zan
