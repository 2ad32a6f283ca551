// Single facts about a call, for everyone who knows only its id.
#include "adapters/media/signal_tone.h"
#include "calls/basic/call_lookup.h"
#include "calls/basic_calls.h"
#include "calls/click_to_dial.h"
#include "common/text.h"
#include "config/config_readers.h"

namespace zan {
namespace {

template <typename Field>
uint32_t tell(uint32_t call_id, uint32_t* out, Field field) {
    if (!out) {
        LOG_ERROR("Invalid param, no place for the answer !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    *out = field(*call);
    return 0;
}

template <typename Change>
uint32_t change(uint32_t call_id, Change apply) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    apply(*call);
    return 0;
}

template <typename Field>
uint32_t answer(uint32_t call_id, Field field) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call ? static_cast<uint32_t>(field(*call)) : 0;
}

}  // namespace

bool is_conversation(uint32_t service_type) {
    switch (service_type) {
        case 0:
        case 13:
        case 37:
        case 38:
        case 39:
        case 47:
            return true;
        default:
            return false;
    }
}

uint32_t CallBasicSetCallState(uint32_t call_id, uint32_t state) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.enCallState = static_cast<CALL_E_CALL_STATE>(state); });
}

uint32_t CallBaiscSetServiceCallType(uint32_t call_id, uint32_t service_type) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.enServiceCallType = service_type; });
}

uint32_t CallBasicGetSipAccountID(uint32_t call_id, uint32_t* account) {
    return tell(call_id, account, [](const CALL_S_BASIC_CALL& call) { return call.account; });
}

uint32_t CallBasicSetSipAccountID(uint32_t call_id, uint32_t account) {
    if (!CallConfigGetSipAccount(account)) {
        LOG_ERROR("Get sip account config fail, accountID:%u", account);
        return CALL_E_ERR_SIPID_NOEXIST;
    }
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.account = account; });
}

uint32_t CallBasicGetLineID(uint32_t call_id) {
    return answer(call_id, [](const CALL_S_BASIC_CALL& call) { return call.line.ulSCALineID; });
}

uint32_t CallBasicSetLineID(uint32_t call_id, uint32_t line, uint32_t shared) {
    if (shared > 1) return CALL_E_ERR_PARAM_ERROR;
    return change(call_id, [=](CALL_S_BASIC_CALL& call) {
        call.line.ulSCALineID = line;
        call.line.bIsShareLine = shared;
    });
}

uint32_t CallBasicSetLineIDIntoCtrlBlk(uint32_t call_id, uint32_t line) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) {
        if (!call.line.bIsShareLine) call.line.ulSCALineID = line;
    });
}

uint32_t CallBasicSetBridgeByID(uint32_t call_id, uint32_t in_bridge) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.line.in_bridge = in_bridge; });
}

uint32_t CallBasicSetIsNeedHold(uint32_t call_id, uint32_t needs_hold) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.needs_hold = needs_hold; });
}

uint32_t CallBasicGetIsNeedHold(uint32_t call_id) {
    return answer(call_id, [](const CALL_S_BASIC_CALL& call) { return call.needs_hold; });
}

uint32_t CallBasicSetUnholdNeedToVideo(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    // While the far end holds the call its picture is gone; what was there before still counts.
    if (call->enCallState == CALL_E_CALL_STATE_LIVE && !call->hold.by_peer)
        call->hold.ulUnHoldToVideo = call->is_video();
    return 0;
}

uint32_t CallBasicStopPlaytone(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    if (!call->tone_playing) return 0;
    const uint32_t result = CallMainStopPlaytone();
    if (!result) call->tone_playing = false;
    return result;
}

uint32_t CallBasicPlaySignaltone(uint32_t call_id, uint32_t tone) {
    if (const uint32_t result = CallBasicStopPlaytone(call_id)) return result;
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    if (const uint32_t result = CallMainPlaySignaltone(tone, call->bIsInLocalConference)) {
        LOG_ERROR("Play Signaltone Fail, callID:0x%x, ret:0x%x", call_id, result);
        return result;
    }
    call->tone_playing = true;
    return 0;
}

uint32_t CallBasicJudgeNeedOpenChn(uint32_t call_id) {
    return answer(call_id, [](const CALL_S_BASIC_CALL& call) { return is_conversation(call.enServiceCallType); });
}

uint32_t CallBasicIsVirtualIn(uint32_t call_id) {
    return answer(call_id, [](const CALL_S_BASIC_CALL& call) { return call.virtual_incoming; });
}

uint32_t CallBasicJudgeCtdCall(uint32_t call_id) { return CallPcCtdIsCtdCall(call_id); }

uint32_t CallBasicIsIntercomee(uint32_t call_id) {
    return answer(call_id, [](const CALL_S_BASIC_CALL& call) { return call.uriType == 1 || call.uriType == 2; });
}

uint32_t CallBaiscSetPickupCallerNum(uint32_t call_id, const char* number) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.pickup_caller_number = text_or_empty(number); });
}

uint32_t CallBasicSetCancelNoLog(uint32_t call_id) {
    return change(call_id, [](CALL_S_BASIC_CALL& call) { call.end.completed_elsewhere = true; });
}

uint32_t CallBasicSetCallParked(uint32_t call_id, uint32_t parked) {
    return change(call_id, [=](CALL_S_BASIC_CALL& call) { call.parked = parked; });
}

std::string without_quotes(std::string_view text) {
    if (text.size() >= 2 && text.front() == '"') {
        text.remove_prefix(1);
        if (text.back() == '"') text.remove_suffix(1);
    }
    return std::string(text);
}

}  // namespace zan
