#include "calls/conference/local_conference.h"

#include "absent/linkage.h"
#include "calls/conference/conference_members.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

uint32_t refuse_joining(const CALL_S_BASIC_CALL& call) {
    if (const uint32_t refused = refuse_without_conference()) return refused;
    const LocalConference& conference = local_conference();
    if (conference.members.size() >= CallConfigGetMaxLocalConfCallNum(call.account)) {
        LOG_ERROR("MaxConfLine Error CallID=0x%x", call.ulCallID);
        return CALL_E_ERR_LOCALCONF_EXISTS;
    }
    if (conference.ulSipAccountID != call.account) {
        LOG_ERROR("AccountNotMatch Error CallId=0x%x", call.ulCallID);
        return CALL_E_ERR_CONF_ACCOUNT_MISMATCH;
    }
    return 0;
}

// The joining call is mixed with those members that are live; the held ones are called back.
uint32_t mix_and_resume(CALL_S_CALL_SERVICE& service, bool join_main_call) {
    const uint32_t joining = service.ulMainCallID;
    if (join_main_call)
        if (const uint32_t result = for_call<CallBasicJoinLocalConf>(joining)) return result;
    if (const uint32_t result = CallBasicUnHoldLocalConfCall(&service.stHoldingList)) return result;
    if (service.stHoldingList.empty()) {
        CallServiceDestroyService(&service);
        CallBasicSetLocalConfState(CALL_E_EVT_LCONF_JOIN_SUCCESS, joining);
    }
    return 0;
}

// The client was told that the call had joined, as soon as it asked.
void take_join_back(CALL_S_CALL_SERVICE& service) {
    const uint32_t joining = service.ulMainCallID;
    CallServiceDestroyService(&service);
    const CALL_S_BASIC_CALL* call = find_call(joining);
    if (!call || !call->bIsInLocalConference) local_conference().remove(joining);
    tell_conference(events::local_conference_join_failed, joining);
}

void finish(CALL_S_CALL_SERVICE& service, uint32_t event, uint32_t call_id) {
    CallServiceDestroyService(&service);
    CallBasicSetLocalConfState(event, call_id);
}

void tell_join_success(uint32_t call_id) {
    tell_conference(events::local_conference_join_success, call_id);
    constexpr uint32_t joined = 14;
    CallLinkageJointStateNotify(local_conference().ulCreatorCallID, joined, nullptr, nullptr);
}

uint32_t begin_join(CALL_S_CALL_SERVICE& service) {
    if (const uint32_t result = renegotiate_members(service.ulMainCallID, &service.stModifyList)) return result;
    return service.stModifyList.empty() ? mix_and_resume(service, true) : 0;
}

void renegotiated(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    CallIDListRemove(&service.stModifyList, call_id);
    const uint32_t service_id = service.ulServiceID;
    uint32_t result = for_call<CallBasicJoinLocalConf>(call_id);
    if (result == 0 && service.stModifyList.empty()) result = mix_and_resume(service, true);
    if (CALL_S_CALL_SERVICE* left = find_service(service_id); left && result) take_join_back(*left);
}

void member_left(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    CallIDListRemove(&service.stModifyList, call_id);
    if (!service.stModifyList.empty()) return;
    const uint32_t service_id = service.ulServiceID;
    const uint32_t result = mix_and_resume(service, call_id != service.ulMainCallID);
    if (CALL_S_CALL_SERVICE* left = find_service(service_id); left && result) take_join_back(*left);
}

void renegotiation_failed(CALL_S_CALL_SERVICE& service, uint32_t) { take_join_back(service); }

void join_done(CALL_S_CALL_SERVICE& service, uint32_t) {
    finish(service, CALL_E_EVT_LCONF_JOIN_SUCCESS, service.ulMainCallID);
}

void joined_back(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    for_call<CallBasicJoinLocalConf>(call_id);
    if (service.stHoldingList.empty()) join_done(service, call_id);
}

// The conference goes on with those who are there; the others can be called back later.
void join_failed(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    join_done(service, call_id);
    CallBasicSetLocalConfState(CALL_E_EVT_LCONF_HOLD_FAILED, call_id);
}

void all_held(CALL_S_CALL_SERVICE& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id); }
void holding_failed(CALL_S_CALL_SERVICE& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_HOLD_FAILED, no_id); }

void all_resumed(CALL_S_CALL_SERVICE& service, uint32_t) {
    // Only some members were held: the state doesn't change, but the client waits for an answer.
    if (local_conference().enConfState == CALL_E_LOCAL_CONF_STATE_CONFING)
        tell_conference(events::local_conference_unhold_success);
    finish(service, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
}

void resumed(CALL_S_CALL_SERVICE& service, uint32_t call_id) {
    for_call<CallBasicJoinLocalConf>(call_id);
    if (service.stHoldingList.empty()) all_resumed(service, call_id);
}

void resume_failed(CALL_S_CALL_SERVICE& service, uint32_t) { finish(service, CALL_E_EVT_LCONF_UNHOLD_FAILED, 0); }

constexpr ServiceRow join_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::changing, member_left},
    {CALL_E_EVT_CALL_ENDED, Party::last_held, join_done},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, joined_back},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, join_failed},
    {CALL_E_EVT_CALL_MODIFY_SUCCESS, Party::changing, renegotiated},
    {CALL_E_EVT_CALL_MODIFY_FAILED, Party::changing, renegotiation_failed},
};

constexpr ServiceRow hold_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_SUCCESS, Party::last_held, all_held},
    {CALL_E_EVT_CALL_HOLD_FAILED, Party::held, holding_failed},
};

constexpr ServiceRow resume_conference_rows[] = {
    {CALL_E_EVT_CALL_ENDED, Party::last_held, all_resumed},
    {CALL_E_EVT_CALL_UNHOLD_SUCCESS, Party::held, resumed},
    {CALL_E_EVT_CALL_UNHOLD_FAILED, Party::held, resume_failed},
};

constexpr ServiceKind joining{.number = 9, .rows = join_conference_rows};
constexpr ServiceKind holding_conference{.number = 10, .rows = hold_conference_rows};
constexpr ServiceKind resuming_conference{.number = 11, .rows = resume_conference_rows};

}  // namespace

uint32_t CallServiceCreateLocalConf(CALL_S_BASIC_CALL& call) {
    LocalConference& conference = local_conference();
    if (conference.enConfState == CALL_E_LOCAL_CONF_STATE_CREATED)
        CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    if (conference.bConfCreated) {
        LOG_ERROR("Local conf has been created !");
        return CALL_E_ERR_LOCALCONF_EXISTS;
    }
    conference = {};
    conference.bConfCreated = true;
    conference.enConfState = CALL_E_LOCAL_CONF_STATE_CREATED;
    constexpr uint32_t by_desk_phone = 2;
    if (const uint32_t result = CallConfigGetLocalConfType(&conference.enLocalConfType)) return result;
    if (conference.enLocalConfType == by_desk_phone) conference.enLocalConfType = 0;
    conference.ulCreatorCallID = call.ulCallID;
    conference.ulCreatorLineID = call.line.ulSCALineID;
    if (!CallConfigGetSipAccount(call.account)) {
        LOG_ERROR("Get SIP Account (ID=%u) Error!", call.account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    conference.ulSipAccountID = call.account;
    return conference.add(call.ulCallID);
}

uint32_t CallServiceJoinLocalConf(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    if (CallBasicCallIsInLConf(call)) return 0;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = refuse_joining(call)) return refused;

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(joining, &service)) return result;
    service->ulMainCallID = call_id;
    const uint32_t service_id = service->ulServiceID;
    if (const uint32_t result = begin_join(*service)) {
        LOG_ERROR("Join Conference Error=0x%x", result);
        CallServiceDestroyService(find_service(service_id));
        return result;
    }
    local_conference().add(call_id);
    tell_join_success(call_id);
    return 0;
}

uint32_t CallServiceDropLocalConferee(CALL_S_BASIC_CALL& call) { return CallBasicEndCall(call); }

uint32_t CallServiceHoldLocalConf() {
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (const uint32_t refused = refuse_without_conference()) return refused;
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(holding_conference, &service)) return result;
    if (const uint32_t result = hold_members(&service->stHoldingList)) {
        LOG_ERROR("hold Conference Service Error=0x%x", result);
        CallServiceDestroyService(service);
        return result;
    }
    if (!service->stHoldingList.empty()) return 0;
    finish(*service, CALL_E_EVT_LCONF_HOLD_SUCESS, no_id);
    return CALL_E_ERR_CONF_STATE_ERROR;
}

uint32_t CallServiceUnHoldLocalConf() {
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(resuming_conference, &service)) return result;
    if (const uint32_t result = CallBasicUnHoldLocalConfCall(&service->stHoldingList)) {
        LOG_ERROR("Unhold Conference Service Error=0x%x", result);
        CallServiceDestroyService(service);
        return result;
    }
    if (service->stHoldingList.empty()) finish(*service, CALL_E_EVT_LCONF_UNHOLD_SUCESS, no_id);
    return 0;
}

uint32_t CallServiceEndLocalConf() {
    CallBasicSetLocalConfState(CALL_E_EVT_LCONF_CONFER_ENDED, no_id);
    for (CALL_S_BASIC_CALL& call : all_calls()) {
        if (!call.bIsInLocalConference) continue;
        MEDIA_SetMixAudio(call.ulMediassd, 0);
        CallBasicEndCall(call);
    }
    return 0;
}

}  // namespace zan
