// Somebody calls: the call is taken in and told to the client, or refused.
#include "absent/conference.h"
#include "absent/linkage.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_life.h"
#include "calls/call_party_info.h"
#include "calls/call_table.h"
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/incoming/answer_call.h"
#include "calls/incoming/incoming_admission.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "calls/outgoing/start_call.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

constexpr std::chrono::seconds longest_ringing{90};
constexpr std::chrono::seconds phone_first{3};

// What the far end is told, and what the client hears beside it.
struct Refusal {
    uint32_t status;
    uint32_t client_cause;
};
constexpr Refusal unregistered_line{480, 0}, no_account{486, 4}, no_direct_calls{403, 4}, busy{486, 4},
    out_of_calls{480, 4}, no_common_media{488, 0};

uint32_t refuse(const PA_S_CONNECTION_INFO& info, const Refusal& refusal, uint32_t result) {
    PA_CallEnd(info.ulConnectionId, info.enProtocol, refusal.status);
    callbasicNotifyInCallRejected(info, refusal.client_cause);
    return result;
}

// The paired phone rings first; this client takes the call when the phone has not by then.
uint32_t callbasicDelayIncomingCall(const PA_S_CONNECTION_INFO& info) {
    call_thread::after(phone_first, [again = info]() mutable {
        again.bRedelivered = 1;
        if (SIP_ConnectionIsExist(again.ulConnectionId)) CallBasicOnIncommingCall(&again);
    });
    return 0;
}

bool account_exists(const PA_S_CONNECTION_INFO& info) {
    return info.enProtocol == protocol_sip ? CallConfigGetSipAccount(info.ulAccountID) != nullptr
                                           : CallConfigGetH323Account(info.ulAccountID) != nullptr;
}

bool line_is_registered(const PA_S_CONNECTION_INFO& info) {
    uint32_t state = unregistered;
    CallAccountGetRegisterState(info.ulAccountID, protocol_sip, &state);
    return info.enProtocol != protocol_sip || state == registering || state == registered;
}

// A conference that this client is creating waits for exactly this call; else it is a new one.
FoundCall record_for(const PA_S_CONNECTION_INFO& info) {
    uint32_t waiting = no_id;
    if (!CallConfGetIncommingConfCallType(&info, &waiting))
        if (CALL_S_BASIC_CALL* call = find_call(waiting)) return {call};
    const FoundCall call = create_call(info.ulAccountID);
    if (!call) {
        LOG_ERROR("Create Call Block Fail, ret:0x%x", call.error);
        return call;
    }
    const CallAttributes attributes{info.enProtocol, CALL_E_CALL_TYPE_BUTT};
    CallBasicSetBlockAtt(*call, &attributes);
    return call;
}

// The new call takes the line of the one it replaces.
void take_over_line(CALL_S_BASIC_CALL& call) {
    CALL_S_BASIC_CALL* replaced = call.bIsReplace ? find_call(call.replaced_call) : nullptr;
    if (!replaced) return;
    call.line.bIsShareLine = replaced->line.bIsShareLine;
    call.line.ulSCALineID = replaced->line.ulSCALineID;
    replaced->line.bIsShareLine = false;
    replaced->line.ulSCALineID = no_id;
}

// Refuses a call that has a record already. Whoever refused it may have ended it as well, with its own answer.
uint32_t refuse_call(uint32_t call_id, const PA_S_CONNECTION_INFO& info, const Refusal& refusal, uint32_t result) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) {
        callbasicNotifyInCallRejected(info, refusal.client_cause);
        return result;
    }
    refuse(info, refusal, result);
    CallBasicDestroyCall(*call);
    return result;
}

// Why a call isn't even looked at; null: it is.
const Refusal* refusal_unseen(const PA_S_CONNECTION_INFO& info) {
    if (!account_exists(info)) {
        LOG_ERROR("no account %u for this call", info.ulAccountID);
        return &no_account;
    }
    if (info.bThroughServer) return line_is_registered(info) ? nullptr : &unregistered_line;
    if (CallConfigGetIpCallEnable(info.ulAccountID)) return nullptr;
    LOG_WARNING("ipaddr call not allowed, reject the call, accountID:0x%x", info.ulAccountID);
    return &no_direct_calls;
}

// The user hears of the call, unless somebody has a reason against it.
uint32_t ring(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO& info) {
    const uint32_t call_id = call.ulCallID;
    if (const uint32_t result = run_stage(call, CallStage::before_incoming, &info))
        return refuse_call(call_id, info, busy, result);
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (CallConfigGetPreCompareEnable(info.ulAccountID) == 1 && !info.bIsVirtualIn) {
        const CALL_S_CAP_CONTROL control{.bSetVideo = info.bIsVideoCall != 0};
        if (const uint32_t result = for_call<CallBasicSetLocalCaps>(call_id, &control))
            return refuse_call(call_id, info, no_common_media, result);
    }
    set_deadline(call, longest_ringing);
    if (const uint32_t result = run_stage(call, CallStage::incoming, &info)) {
        LOG_ERROR("After imcomming call process fail, protocol:%u, callID:0x%x, ret:0x%x", info.enProtocol, call_id,
                  result);
        return refuse_call(call_id, info, busy, result);
    }
    if (find_call(call_id)) take_over_line(call);
    return 0;
}

}  // namespace

uint32_t CallBasicOnIncommingCall(PA_S_CONNECTION_INFO* info) {
    if (!info) {
        LOG_ERROR("param is null!!");
        return 1;
    }
    if (info->enProtocol > protocol_h323) {
        LOG_ERROR("invalid param: PA protocol=%u", info->enProtocol);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (info->enProtocol == protocol_sip && CallConfigIsPCJoint() && !info->bIsVirtualIn) {
        if (CallBasicIsExistPCJointRingingCall(info)) {
            LOG_WARNING("call has already exist.");
            return 1;
        }
        if (!info->bRedelivered) return callbasicDelayIncomingCall(*info);
    }
    if (const Refusal* refusal = refusal_unseen(*info)) return refuse(*info, *refusal, 1);

    if (info->bThroughServer) CallBasicMakeRoom();
    const FoundCall found = record_for(*info);
    if (!found) return refuse(*info, CallConfigIsMutiUsed() ? busy : out_of_calls, found.error);
    CALL_S_BASIC_CALL& call = *found;
    info->ulCallID = call.ulCallID;
    PA_SynCallId(info->enProtocol, info->ulConnectionId, call.ulCallID);
    save_caller_and_line(call, *info);
    call.bIsIPCall = came_straight(*info);
    call.from_stranger = !info->bThroughServer;
    call.enCallState = CALL_E_CALL_STATE_IN;
    LOG_INFO("Incoming call callID:0x%x, lineType:%u", call.ulCallID, call.line.bIsShareLine);
    return ring(call, *info);
}

uint32_t CallBasicAlertingCall(CALL_S_BASIC_CALL& call) {
    if (call.enCallState != CALL_E_CALL_STATE_IN && call.enCallState != CALL_E_CALL_STATE_HOLD) {
        LOG_ERROR("Call State(%u) Error!", call.enCallState);
        return CALL_E_ERR_CALL_STATE_ERROR;
    }
    const char* message = nullptr;
    CallConfigGetPresetMsg(call.account, &message);
    const bool queued = CallConfigGetCallWaitEnable(call.account) && callbasicIsASpecialCallExclude(call.ulCallID) &&
                        setting_number(CALL_D_CFG_SIP_SUPPORT_RING_QUEUE);
    if (const uint32_t result =
            PA_CallAlert(call.ulConnectionId, call.enProtocol, call.ulCallID, queued, message ? message : "")) {
        LOG_ERROR("Alert Call Failed lRet=0x%x", result);
        return result;
    }
    run_stage(call, CallStage::alerting);
    return 0;
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::before_incoming, always, in_stage<CallBasicCreateMediaSession>, close_session, undo_on_error},
    {CallStage::before_incoming, always, in_stage<CallServiceCheckIncomingCall>, nothing, undo_on_error},
    {CallStage::incoming, always, in_stage<CallServiceOnIncommingCall>, nothing, undo_on_error},
};

}  // namespace zan
