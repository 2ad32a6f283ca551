#include "calls/call_table.h"

#include <algorithm>
#include <random>

#include "calls/ending/end_call.h"
#include "calls/media/negotiation.h"
#include "calls/policy/call_policy.h"
#include "calls/stages.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/event_of_call.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

std::vector<CALL_S_BASIC_CALL> g_pstBasiCallList;

// A place stays taken while a stage of its last call is still being walked.
bool is_free(const CALL_S_BASIC_CALL& call) { return !call.in_use && call.stages.running == 0; }

// The low byte is the place; the rest counts on from anywhere, so that an old id never leads to a new call.
uint32_t new_id(uint32_t place) {
    static uint32_t high = std::random_device()() & 0xFFFFFF00;
    do high += 0x100;
    while (high == 0 || high == 0xFFFFFF00);
    return high | place;
}

}  // namespace

std::span<CALL_S_BASIC_CALL> call_places() { return g_pstBasiCallList; }

CALL_S_BASIC_CALL* find_call(uint32_t call_id) {
    const uint32_t place = call_id & 0xFF;
    if (place >= g_pstBasiCallList.size()) return nullptr;
    CALL_S_BASIC_CALL& call = g_pstBasiCallList[place];
    return call.in_use && call.ulCallID == call_id ? &call : nullptr;
}

CALL_S_BASIC_CALL* find_call_of_session(uint32_t session) {
    if (session == no_id) return nullptr;
    return first_call([=](const CALL_S_BASIC_CALL& call) { return call.ulMediassd == session; });
}

uint32_t account_of(uint32_t call_id) {
    if (const CALL_S_BASIC_CALL* call = find_call(call_id)) return call->account;
    LOG_WARNING("Get account id failed!");
    return 0;
}

uint32_t CallBasicInit() {
    if (!g_pstBasiCallList.empty()) {
        LOG_ERROR("g_pstBasiCallList is already initiated");
        return CALL_E_ERR_ERROR;
    }
    g_pstBasiCallList.resize(CALL_D_MAX_CALL_NUM);
    return 0;
}

uint32_t CallBasicUninit() {
    g_pstBasiCallList.clear();
    return 0;
}

void CallBasicMakeRoom() {
    if (!CallConfigIsMutiUsed()) return;
    for (CALL_S_BASIC_CALL& call : all_calls())
        if (call.is_strangers_ringing()) CallBasicEndCall(call);
}

FoundCall create_call(uint32_t account) {
    constexpr uint32_t refused = 0xFFFFFFFF;
    if (CallConfigIsMutiUsed() && !CallBasicIsAllCallFree()) {
        LOG_ERROR("have a call already!");
        return {nullptr, refused};
    }
    if (!CallConfigGetMediaCfg(account)) {
        LOG_ERROR("Get local media config failed!");
        return {nullptr, refused};
    }
    const auto place = std::ranges::find_if(g_pstBasiCallList, is_free);
    if (place == g_pstBasiCallList.end()) return {nullptr, refused};

    CALL_S_BASIC_CALL& call = *place;
    call = {};
    call.in_use = true;
    call.ulCallID = new_id(static_cast<uint32_t>(place - g_pstBasiCallList.begin()));
    call.account = account;

    CallBasicCopyGlobalMediaCap(call);
    run_stage(call, CallStage::created);
    if (CallConfigIsMutiUsed()) {
        LOG_INFO("CallConfigReLoadEnvCfg [accountID %u] ", account);
        CallConfigReLoadEnvCfg(account);
        CallConfigSetOperAccountID(account);
        CallConfigReLoadCfgByAccountID(account);
    }
    LOG_INFO("Create BasicCall Block: callId:0x%x, index=%u", call.ulCallID, call.ulCallID & 0xFF);
    return {&call};
}

const CALL_S_BASIC_CALL* current_call() {
    return first_call([](const CALL_S_BASIC_CALL& call) {
        return !call.bIsInLocalConference &&
               (call.enCallState == CALL_E_CALL_STATE_LIVE || call.enCallState == CALL_E_CALL_STATE_IN);
    });
}

uint32_t CallBasicIsAllCallFree() {
    return !first_call([](const CALL_S_BASIC_CALL&) { return true; });
}

uint32_t CallBasicIsNoOtherCall(uint32_t call_id) {
    return !first_call([=](const CALL_S_BASIC_CALL& call) { return call.ulCallID != call_id; });
}

uint32_t callbasicIsASpecialCallExclude(uint32_t call_id) {
    const CALL_S_BASIC_CALL* other = first_call([=](const CALL_S_BASIC_CALL& call) {
        return call.ulCallID != call_id && call.busy() && !call.is_strangers_ringing();
    });
    if (other)
        LOG_INFO("call exist, callID:0x%x is in state %d, can not accept new call:0x%x", other->ulCallID,
                 other->enCallState, call_id);
    return other != nullptr;
}

bool another_stranger_rings(uint32_t call_id) {
    return first_call(
        [=](const CALL_S_BASIC_CALL& call) { return call.ulCallID != call_id && call.is_strangers_ringing(); });
}

uint32_t CallBaiscHaveRmtCtrlCall() {
    return first_call([](const CALL_S_BASIC_CALL& call) {
               return call.remote_control && call.enCallState != CALL_E_CALL_STATE_IDLE &&
                      call.enCallState != CALL_E_CALL_STATE_BUTT;
           }) != nullptr;
}

uint32_t CallBasicGetAccountCallIDs(uint32_t account, uint32_t* call_ids, uint32_t* count) {
    if (!call_ids || !count) return CALL_E_ERR_PARAM_ERROR;
    if (*count < CALL_D_MAX_CALL_NUM) {
        LOG_ERROR("*pulCnt(%u) < CALL_D_MAX_CALL_NUM(%u)", *count, CALL_D_MAX_CALL_NUM);
        return CALL_E_ERR_SYSTEM_ERROR;
    }
    *count = 0;
    for (const CALL_S_BASIC_CALL& call : all_calls())
        if (call.account == account) call_ids[(*count)++] = call.ulCallID;
    return 0;
}

size_t connected_calls() {
    return static_cast<size_t>(std::ranges::count_if(all_calls(), &CALL_S_BASIC_CALL::connected));
}

uint32_t CallBasicCheckCallNumberExist(const char* number) {
    if (!number) {
        LOG_ERROR("Invalid param, pszNumber NULL !");
        return 0;
    }
    return first_call([=](const CALL_S_BASIC_CALL& call) {
               return call.enCallState != CALL_E_CALL_STATE_IN && call.stCallRecord.number == number;
           }) != nullptr;
}

uint32_t CallBaiscAccountIsIdle(uint32_t account) {
    if (g_pstBasiCallList.empty()) {
        LOG_ERROR("the call list is null!!");
        return 0;
    }
    const bool is_busy = first_call([=](const CALL_S_BASIC_CALL& call) {
        return call.account == account && call.is_conversation() && call.enCallState != CALL_E_CALL_STATE_IDLE &&
               call.enCallState != CALL_E_CALL_STATE_BUTT;
    });
    if (is_busy) LOG_INFO("The account is busy, ulSipAccoutId = %u", account);
    return !is_busy;
}

uint32_t CallBasicHaveLiveRemoteConfCall() {
    return first_call([](const CALL_S_BASIC_CALL& call) {
               return call.enCallState == CALL_E_CALL_STATE_LIVE && call.service.focus;
           }) != nullptr;
}

uint32_t CallBasicCheckJointLineIsIdle(uint32_t account, uint32_t line) {
    if (!CallConfigGetSipAccount(account)) {
        LOG_ERROR("Invalid param, pstAccount NULL !");
        return 0;
    }
    return !first_call(
        [=](const CALL_S_BASIC_CALL& call) { return call.account == account && call.line.ulSCALineID == line; });
}

uint32_t CallBasicRegisterCallNumIsCallOut(uint32_t account, const char* number, uint32_t service_type) {
    if (!number) {
        LOG_ERROR("CallBasicSaveACBNum param error!");
        return 1;
    }
    return first_call([=](const CALL_S_BASIC_CALL& call) {
               return call.account == account && call.enServiceCallType == service_type &&
                      call.stCallRecord.number == number &&
                      (call.enCallState == CALL_E_CALL_STATE_OUT || call.enCallState == CALL_E_CALL_STATE_LIVE);
           }) != nullptr;
}

uint32_t CallBasicCheckCallResouce(uint32_t call_type, uint32_t exists, uint32_t encryption, uint32_t* reason,
                                   uint32_t account) {
    const CALL_S_CFG_MAX_CALL_NUM* limits = CallConfigGetMaxCallNum(account);
    if (!limits) {
        LOG_ERROR("pstMaxCallNum null");
        return CALL_E_ERR_PARAM_ERROR;
    }
    uint32_t with_video = 0, with_sound_only = 0;
    for (const CALL_S_BASIC_CALL& call : g_pstBasiCallList) {
        if (call.enCallState == CALL_E_CALL_STATE_IN) continue;
        const auto is_open = [&](uint32_t type) {
            return call.media.is_open(type, media::receive) || call.media.is_open(type, media::send);
        };
        // A held call needs its place too, and so does one that still rings there.
        if (is_open(media::main_video))
            ++with_video;
        else if (call.busy() || is_open(media::audio))
            ++with_sound_only;
    }
    return zan_call_check_call_resource({limits->video, limits->audio, limits->encrypted}, call_type, with_video,
                                        with_sound_only, exists, encryption, reason);
}

}  // namespace zan
