// Members of the local conference are muted, and seen to talk.
#include "calls/conference/conference_members.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"
#include "platform/media/media_api.h"

namespace zan {

uint32_t media_result(uint32_t result, uint32_t call_id) {
    if (result == 0) return 0;
    LOG_ERROR("the media engine refused a change for conferee 0x%x, error 0x%x", call_id, result);
    return CALL_E_ERR_MEDIA_ERROR;
}

uint32_t CallBasicMuteLocalConferee(CALL_S_BASIC_CALL& call) {
    if (const uint32_t result = media_result(MEDIA_SetConfMute(call.ulMediassd, 1), call.ulCallID)) return result;
    call.service.muted_by_conference = true;
    return 0;
}

uint32_t CallBasicUnMuteLocalConferee(CALL_S_BASIC_CALL& call) {
    if (local_conference().enConfState == CALL_E_LOCAL_CONF_STATE_HOLD || call.hold.by_peer) {
        LOG_ERROR("Get Call ID(0x%x) CALL_E_ERR_CONF_STATE_ERROR", call.ulCallID);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    if (const uint32_t result = media_result(MEDIA_SetConfMute(call.ulMediassd, 0), call.ulCallID)) return result;
    call.service.muted_by_conference = false;
    return 0;
}

uint32_t CallBasicMuteLocalSelf(CALL_S_BASIC_CALL& call) {
    return media_result(MEDIA_SetSessionUpMix(call.ulMediassd, 0), call.ulCallID);
}

uint32_t CallBasicUnMuteLocalSelf(CALL_S_BASIC_CALL& call) {
    return media_result(MEDIA_SetSessionUpMix(call.ulMediassd, 1), call.ulCallID);
}

uint32_t CallServiceSetConfreeState(uint32_t session, uint32_t talks) {
    const CALL_S_BASIC_CALL* call = find_call_of_session(session);
    if (!call) return 1;
    call_a_conferee_info* member = local_conference().find(call->ulCallID);
    if (!CallBasicCallIsInLConf(*call) || !member || member->talk_state == static_cast<int32_t>(talks)) return 0;
    member->talk_state = static_cast<int32_t>(talks);
    return tell(events::local_conference_talk_state, *member);
}

}  // namespace zan
