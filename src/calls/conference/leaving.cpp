// A member leaves the local conference, or another call takes its place.
#include "calls/conference/conference_block.h"
#include "calls/conference/local_conference.h"
#include "calls/find_call.h"

namespace zan {

uint32_t CallBasicDropLocalConfree(CALL_S_BASIC_CALL& call) {
    LocalConference& conference = local_conference();
    if (!conference.remove(call.ulCallID)) return CALL_E_ERR_ERROR;
    CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFEREE_DROPED, call.ulCallID);
    if (conference.members.empty() && !conference.bPendingReplace)
        CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    return 0;
}

uint32_t CallBasicLocalConfPendingReplace(uint32_t, uint32_t) {
    if (const uint32_t refused = refuse_without_conference()) return refused;
    LocalConference& conference = local_conference();
    if (conference.bPendingReplace) {
        LOG_ERROR("a conferee is being replaced already");
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    conference.bPendingReplace = true;
    return 0;
}

uint32_t CallBasicLocalConfReplaceFinish(uint32_t, uint32_t replacing_call) {
    LocalConference& conference = local_conference();
    if (!conference.bConfCreated) return CALL_E_ERR_LOCALCONF_NOEXIST;
    conference.bPendingReplace = false;
    if (conference.members.empty() && !find_call(replacing_call))
        CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    return 0;
}

}  // namespace zan
