// Members of the local conference are muted, and seen to talk.
#include "calls/conference/conference_members.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "platform/media/media_api.h"

namespace zan {

Result media_result(uint32_t result, uint32_t call_id) {
    if (result == 0) return 0;
    LOG_ERROR("the media engine refused a change for conferee 0x%x, error 0x%x", call_id, result);
    return CALL_E_ERR_MEDIA_ERROR;
}

Result mute_local_conferee(Call& call) {
    if (const uint32_t result = media_result(media::set_conference_mute(call.media_session, true), call.id))
        return result;
    call.conference.muted = true;
    return 0;
}

Result unmute_local_conferee(Call& call) {
    if (local_conference().state == CALL_E_LOCAL_CONF_STATE_HOLD || call.hold.by_peer) {
        LOG_ERROR("Get Call ID(0x%x) CALL_E_ERR_CONF_STATE_ERROR", call.id);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    if (const uint32_t result = media_result(media::set_conference_mute(call.media_session, false), call.id))
        return result;
    call.conference.muted = false;
    return 0;
}

void set_conferee_talks(uint32_t session, uint32_t talks) {
    const Call* call = find_call_of_session(session);
    if (!call) return;
    call_a_conferee_info* member = local_conference().find(call->id);
    if (!is_in_local_conference(*call) || !member || member->talk_state == static_cast<int32_t>(talks)) return;
    member->talk_state = static_cast<int32_t>(talks);
    tell(events::local_conference_talk_state, *member);
}

}  // namespace zan
