#include "calls/conference/conference_members.h"

#include <algorithm>

#include "absent/linkage.h"
#include "calls/call_info.h"
#include "calls/call_table.h"
#include "calls/call_tone.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/local_conference.h"
#include "calls/hold/hold_call.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "events/conferences.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t highest_opus_rate = 16000;

bool fits_mixer(const CALL_S_BASIC_CALL& call) {
    if (call.is_video()) return false;
    const auto& sound = call.media.last_parameters[media::audio][media::receive];
    return !sound || sound->stAudioParams.enCodec != media::opus ||
           call.media.capabilities.audio.stOPUS.ulMode <= highest_opus_rate;
}

void offer_what_fits(CALL_S_BASIC_CALL& call) {
    uint32_t& rate = call.media.capabilities.audio.stOPUS.ulMode;
    rate = std::min(rate, highest_opus_rate);
}

uint32_t media_result(uint32_t result, uint32_t call_id) {
    if (result == 0) return 0;
    LOG_ERROR("the media engine refused a change for conferee 0x%x, error 0x%x", call_id, result);
    return CALL_E_ERR_MEDIA_ERROR;
}

uint32_t tell_joined(uint32_t call_id, uint32_t account) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    const uint32_t result = tell(events::call_joined_conference, call_id, info);
    constexpr uint32_t joined = 14;
    if (CallConfigGetProductType(account) == 0) CallLinkageJointStateNotify(call_id, joined, nullptr, nullptr);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_JOIN_CONF, call_id);
    return result;
}

}  // namespace

// ---- Joining

uint32_t renegotiate_members(uint32_t joining_call, CallIDList* asked) {
    std::vector<uint32_t> calls = local_conference().call_ids();
    std::erase(calls, joining_call);
    calls.insert(calls.begin(), joining_call);
    for (const uint32_t call_id : calls) {
        CALL_S_BASIC_CALL* call = find_call(call_id);
        if (!call || call->enCallState != CALL_E_CALL_STATE_LIVE || fits_mixer(*call)) continue;
        offer_what_fits(*call);
        if (const uint32_t result = CallBasicModifyCall(*call)) return result;
        CallIDListAdd(asked, call_id);
    }
    return 0;
}

uint32_t CallBasicJoinLocalConf(uint32_t call_id) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    if (call->enCallState == CALL_E_CALL_STATE_LIVE) {
        if (CallConfigIsLocalConfAudioMixOn(call->account))
            if (const uint32_t result = media_result(MEDIA_SetMixAudio(call->ulMediassd, 1), call_id)) return result;
        if (call->hold.by_peer) media_result(MEDIA_SetConfMute(call->ulMediassd, 1), call_id);
    }
    constexpr uint32_t ringback = 1;
    if (call->tone_playing) start_call_tone(*call, ringback);
    const bool is_new = !call->bIsInLocalConference;
    call->bIsInLocalConference = true;
    local_conference().add(call_id);
    if (is_new) tell_joined(call_id, call->account);
    return 0;
}

// ---- Hold and resume

uint32_t hold_members(CallIDList* held) {
    const LocalConference& conference = local_conference();
    if (conference.enConfState == CALL_E_LOCAL_CONF_STATE_HOLD) return 0;
    if (conference.enConfState == CALL_E_LOCAL_CONF_STATE_CREATED) {
        LOG_ERROR("localconf state erro state:%d", conference.enConfState);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    uint32_t result = 0;
    for (const uint32_t call_id : conference.call_ids()) {
        CALL_S_BASIC_CALL* call = find_call(call_id);
        if (!call || call->enCallState == CALL_E_CALL_STATE_HOLD) continue;
        if (const uint32_t failed = CallBasicHoldCall(*call, CALL_E_HOLD_PRIVATE))
            result = failed;
        else
            CallIDListAdd(held, call_id);
    }
    return result;
}

uint32_t CallBasicUnHoldLocalConfCall(CallIDList* held) {
    if (!held) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    uint32_t result = 0;
    for (const uint32_t call_id : local_conference().call_ids()) {
        CALL_S_BASIC_CALL* call = find_call(call_id);
        if (!call || call->enCallState != CALL_E_CALL_STATE_HOLD) continue;
        offer_what_fits(*call);
        if (const uint32_t failed = CallBasicUnholdCall(*call, CALL_E_HOLD_UNHOLD))
            result = failed;
        else
            CallIDListAdd(held, call_id);
    }
    return result;
}

// ---- Who is heard

uint32_t CallBasicMuteLocalConferee(uint32_t call_id) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (const uint32_t result = media_result(MEDIA_SetConfMute(call->ulMediassd, 1), call_id)) return result;
    call->service.muted_by_conference = true;
    return 0;
}

uint32_t CallBasicUnMuteLocalConferee(uint32_t call_id) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (local_conference().enConfState == CALL_E_LOCAL_CONF_STATE_HOLD || call->hold.by_peer) {
        LOG_ERROR("Get Call ID(0x%x) CALL_E_ERR_CONF_STATE_ERROR", call_id);
        return CALL_E_ERR_CONF_STATE_ERROR;
    }
    if (const uint32_t result = media_result(MEDIA_SetConfMute(call->ulMediassd, 0), call_id)) return result;
    call->service.muted_by_conference = false;
    return 0;
}

uint32_t CallBasicMuteLocalSelf(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call ? media_result(MEDIA_SetSessionUpMix(call->ulMediassd, 0), call_id)
                : uint32_t{CALL_E_ERR_CALLID_NOEXIT_ERROR};
}

uint32_t CallBasicUnMuteLocalSelf(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call ? media_result(MEDIA_SetSessionUpMix(call->ulMediassd, 1), call_id)
                : uint32_t{CALL_E_ERR_CALLID_NOEXIT_ERROR};
}

uint32_t CallServiceSetConfreeState(uint32_t session, uint32_t talks) {
    uint32_t call_id = 0;
    if (const uint32_t result = CallBasicGetCallIDBySession(session, &call_id)) return result;
    call_a_conferee_info* member = local_conference().find(call_id);
    if (!CallBasicCallIsInLConf(call_id) || !member || member->talk_state == static_cast<int32_t>(talks)) return 0;
    member->talk_state = static_cast<int32_t>(talks);
    return tell(events::local_conference_talk_state, *member);
}

// ---- Leaving, and taking another's place

uint32_t CallBasicDropLocalConfree(uint32_t call_id) {
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    LocalConference& conference = local_conference();
    if (!conference.remove(call_id)) return CALL_E_ERR_ERROR;
    CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFEREE_DROPED, call_id);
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
