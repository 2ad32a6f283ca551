// Members of the local conference are muted, and seen to talk.
#include "calls/conference/conference_record.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"

namespace zan {

void mute_local_conferee(Call& call) { call.conference.muted = true; }

Result unmute_local_conferee(Call& call) {
    if (local_conference().state == CALL_E_LOCAL_CONF_STATE_HOLD || call.hold.by_peer) {
        LOG_ERROR("Get Call ID(0x%x) CALL_E_ERR_CONF_STATE_ERROR", call.id);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    call.conference.muted = false;
    return 0;
}

void set_conferee_talks(uint32_t session, uint32_t talks) {
    const Call* call = find_call_of_session(session);
    if (!call) return;
    call_a_conferee_info* member = local_conference().find(call->id);
    if (!is_in_local_conference(*call) || !member || member->talk_state == static_cast<int32_t>(talks)) return;
    member->talk_state = static_cast<int32_t>(talks);
    tell(events::local_conference_talk_state, as_client_sees(*member));
}

}  // namespace zan
