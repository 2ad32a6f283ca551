// The far end has hung up, refused, or can't be reached.
#include <algorithm>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/basic/call_lookup.h"
#include "calls/basic/ending.h"
#include "calls/basic_calls.h"
#include "calls/call_services.h"
#include "config/config_readers.h"
#include "events/events.h"

namespace zan {
namespace {

constexpr uint32_t aim_one_key_to_conference = 10;

// Ends that may only mean "not over this protocol".
constexpr uint32_t worth_another_protocol[] = {404, 405, 500, 502, 503, 801, 809, 810, 818, 834, 835};

// Places the call again on the other protocol. False: it ends.
bool start_again(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    CallBasicUpdateReCallInfo(&call);
    // Must come after the update above, which has switched the protocol: the number is compared
    // with the local ones of the protocol about to be tried.
    if (CallConfigGetCheckSelfNumberEnable(call.account) == 1 &&
        CallBasicCheckCallLocalNumber(call.stCallRecord.number.c_str(), call.enProtocol)) {
        LOG_ERROR("call number equal to local account");
        return false;
    }
    return CallBasicStartCall(call_id) == 0;
}

}  // namespace

// The end is copied into the posted work, so the caller's data may go once this returns. 0 only
// says that the work was posted.
uint32_t CallBasicCallEndedInd(uint32_t call_id, uint32_t site_type, const PA_S_CALL_END_INFO* info) {
    if (!info) {
        LOG_ERROR("NULL poniter!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // The stack is still in the middle of its own work on this call.
    call_thread::post([=, end = *info] { CallBasicOnEndCall(call_id, site_type, &end); });
    return 0;
}

uint32_t CallBasicOnEndCall(uint32_t call_id, uint32_t, const PA_S_CALL_END_INFO* info) {
    if (!info) {
        LOG_ERROR("NULL poniter!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    FoundCall call = look_up(call_id);
    if (!call) return call.error;
    // An end is already being worked on; a second one coming in meanwhile must not run the stages
    // or destroy the call again.
    if (call->end.running) return 0;
    LOG_INFO("callid on endcall callid=%u, reason[%u]", call_id, info->ulReasonCode);
    // Tried before the end is marked as running, so a failed new attempt simply goes on as a
    // normal end.
    if (CallBasicIsNeedAutoReCall(call_id, info)) {
        LOG_INFO("Auto re-call now! reason[%u]", info->ulReasonCode);
        if (start_again(*call)) return 0;
        // The attempt may have removed the call, so the old pointer can't be used. The same holds
        // after the stages and after the report below.
        if (!(call = {find_call(call_id)})) return 0;
    }

    call->end.running = true;
    const uint32_t refused = CallBasicExcuteStage(CALL_E_CALL_STAGE_LOCAL_ENDED, call_id, info);
    if (!(call = {find_call(call_id)})) return 0;
    // A stage objects, so the call stays. The mark is taken back, or every later end would return
    // at the check above and the call would never go.
    if (refused) {
        LOG_WARNING("cannt destroy call now!");
        call->end.running = false;
        return 0;
    }
    CallBasicStopCallIOTimer(call_id);
    CallBasicStopRmtCtrlCallTimer(call_id);
    stop_conversation(*call);
    release_shared_line(*call);
    call->enCallState = CALL_E_CALL_STATE_END;
    if (call->bIsInLocalConference) CallBasicDropLocalConfree(call_id);
    report_end(call_id, *info);
    if (!(call = {find_call(call_id)})) return 0;
    if (call->enCallAim == aim_one_key_to_conference)
        CALL_NotifyOneKeyToConfResult(call_id, 1, call->service.conference_media, call->service.conference_topology);
    // Last, because the result for the conference above still reads fields of the call.
    callbasicDestroyBasicCall(call.call);
    return 0;
}

// Only a call still going out on the preferred protocol is tried again. The new attempt switches
// the protocol, so this no longer holds the second time and the two can't alternate for ever.
// Reason 404 is enough, and so is detail code 12 with a reason that isn't listed.
uint32_t CallBasicIsNeedAutoReCall(uint32_t call_id, const PA_S_CALL_END_INFO* info) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call || !info) {
        LOG_ERROR("Invalid param, pstBasicCall NULL !");
        return 0;
    }
    return call->auto_re_call && call->enCallState == CALL_E_CALL_STATE_OUT &&
           call->enProtocol == CallConfigIsPreferH323(call->account) &&
           (std::ranges::count(worth_another_protocol, info->ulReasonCode) || info->ulDetailCode == 12);
}

void CallBasicUpdateReCallInfo(CALL_S_BASIC_CALL* call) {
    if (!call) return;
    const uint32_t call_id = call->ulCallID;
    CallBasicStopCallIOTimer(call_id);
    if (call->media.other_protocol) call->media.capabilities = *call->media.other_protocol;
    for (const uint32_t stage :
         {CALL_E_CALL_STAGE_BEFORE_START, CALL_E_CALL_STAGE_START, CALL_E_CALL_STAGE_AFTER_START})
        CallBasicClearStage(stage, call_id);
    // Back to the beginning, with the start stages cleared above, so that the call can be started
    // like a new one.
    call->enCallState = CALL_E_CALL_STATE_IDLE;
    call->enProtocol = call->enProtocol == protocol_sip ? protocol_h323 : protocol_sip;
}

}  // namespace zan
