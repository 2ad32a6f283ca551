#include "calls/outgoing/start_call.h"

#include "absent/windows.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/accounts.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

constexpr std::chrono::seconds longest_ringing{90};

// The service types whose code the far end gets as a text of its own.
constexpr uint32_t call_alert_on = 51, call_alert_off = 52;

void copy_alert_text(const CALL_S_BASIC_CALL& call, PA_S_DST_INFO& destination) {
    if (call.enServiceCallType != call_alert_on && call.enServiceCallType != call_alert_off) return;
    if (call.service.ipt_data)
        copy_text(destination.service_text, text_of(call.service.ipt_data->data.callback.number));
}

PA_S_DST_INFO destination_of(const CALL_S_BASIC_CALL& call) {
    PA_S_DST_INFO destination{};
    if (call.line.bIsShareLine) {
        destination.stSCAInfo.bISSCA = 1;
        destination.stSCAInfo.ulSCALineID = call.line.ulSCALineID;
    } else if (CallAccountGetHaveShareLine(call.account) && CallConfigGetNetworkEnvironment(call.account) == 6) {
        destination.stSCAInfo.bIsPrivateLine = 1;
    }
    destination.enCallAim = call.enCallAim;
    copy_text(destination.aszDstNum, call.stCallRecord.number);
    destination.bIsVideoCall = call.is_video();
    destination.udwBandWidth = call.bandwidth;

    switch (call.enCallAim) {
        case aim_anonymous:
            CallConfigGetVal(CALL_D_CFG_SIP_ANONYMOUSNUM, destination.anonymous_number,
                             sizeof destination.anonymous_number);
            break;
        case aim_emergency:
            CallConfigGetVal(CALL_D_CFG_EMERGENCY_NUMBER, destination.emergency_number,
                             sizeof destination.emergency_number);
            break;
        case aim_pickup:
            copy_text(destination.pickup_caller_number, call.pickup_caller_number);
            break;
        default:
            break;
    }
    copy_alert_text(call, destination);
    copy_text(destination.chairman_name, call.acChairManName);
    return destination;
}

uint32_t offer_media(CALL_S_BASIC_CALL& call) {
    const CALL_S_CAP_CONTROL control{.bSetVideo = call.is_video()};
    return CallBasicSetLocalCaps(call, &control);
}

// Creates the connection and sends the call on its way; on a failure nothing is left of it.
uint32_t set_up_connection(CALL_S_BASIC_CALL& call) {
    if (const uint32_t result = PA_CallCreate(call.ulCallID, call.account, call.enProtocol, &call.ulConnectionId)) {
        LOG_ERROR("PA_CallCreate failed[%u]", result);
        return result;
    }
    uint32_t result = offer_media(call);
    if (!result) {
        if (call.is_video()) call.video_requested = true;
        if (call.enProtocol == protocol_sip && !call.extra_body.body.empty()) {
            const PA_S_EXTEND_BODY body{call.extra_body.type.c_str(), call.extra_body.subtype.c_str(),
                                        call.extra_body.disposition.c_str(), call.extra_body.body.c_str()};
            SIP_SetExtendBody(call.ulConnectionId, &body);
        }
        const PA_S_DST_INFO destination = destination_of(call);
        result = PA_CallStart(call.ulConnectionId, call.enProtocol, &destination);
    }
    if (result) {
        PA_CallEnd(call.ulConnectionId, call.enProtocol);
        LOG_ERROR("PA_SetUpConnection Error=0x%x", result);
    }
    return result;
}

}  // namespace

uint32_t CallBasicStartCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    if (call.enCallState == CALL_E_CALL_STATE_OUT) {
        LOG_INFO("Call State is already calling out, callID:0x%x", call_id);
        return 0;
    }
    if (call.enCallState != CALL_E_CALL_STATE_IDLE) {
        LOG_ERROR("Call State Error=0x%x, callID:0x%x", call.enCallState, call_id);
        return CALL_E_ERR_CALL_STATE_ERROR;
    }
    if (const uint32_t result = run_stage(call, CallStage::before_start)) {
        LOG_ERROR("before start call fail, callID:0x%x, ret:%u", call_id, result);
        return result;
    }
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (const uint32_t result = run_stage(call, CallStage::start)) {
        LOG_ERROR("start call fail, callID:0x%x, ret:%u", call_id, result);
        if (find_call(call_id)) undo_stage(call, CallStage::before_start);
        return result;
    }
    if (!find_call(call_id)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    call.enCallState = CALL_E_CALL_STATE_OUT;
    set_deadline(call, longest_ringing);
    run_stage(call, CallStage::started);
    return 0;
}

static uint32_t CallBasicPauseLineseize(const CALL_S_BASIC_CALL& call) {
    if (!call.line.bIsShareLine) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t environment = CallConfigGetNetworkEnvironment(call.account);
    if (environment == 1 || environment == 6)
        SIP_PauseRefSubscribe(call.account, PA_E_EVENT_TYPE_LINESEIZE, &call.line.ulSCALineID);
    return 0;
}

static uint32_t CallBasicStartNormalCall(CALL_S_BASIC_CALL& call) {
    if (call.is_video())
        if (const uint32_t result = CallBasicSetVideoWNDRender(call.ulCallID))
            LOG_ERROR("CallBasicSetVideoWNDRender Error=0x%x", result);
    if (!set_up_connection(call)) return 0;
    if (!call.auto_re_call) return CALL_E_ERR_SIPC_EXECUTE_ERROR;

    // The caller doesn't mind which protocol: the end of this attempt starts the other one.
    LOG_WARNING("Call protocol[%s] failed, swich protocol now!", call.enProtocol == protocol_sip ? "sip" : "h323");
    const PA_S_CALL_END_INFO unavailable{503, 0, 0};
    CallBasicCallEndedInd(call.ulCallID, 0, &unavailable);
    return 0;
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::before_start, always, in_stage<CallBasicPauseLineseize>, nothing, next},
    {CallStage::start, always, in_stage<CallBasicCreateMediaSession>, close_session, undo_on_error},
    {CallStage::start, always, in_stage<CallBasicStartNormalCall>, nothing, stop},
};

}  // namespace zan
