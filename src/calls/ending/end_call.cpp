#include "calls/ending/end_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/ending.h"
#include "calls/find_call.h"
#include "calls/media/picture_requests.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "common/account_of_call.h"
#include "config/config_readers.h"
#include "events/telephone_services.h"

namespace zan {
namespace {

// What a caller hears whose call isn't taken: by the cause that the client named, or the account's setting.
uint32_t refusal_of(const CALL_S_BASIC_CALL& call) {
    constexpr uint32_t busy = 486;
    constexpr uint32_t by_cause[] = {busy, busy, 603, 480, 404, 403};
    uint32_t cause = call.end.cause;
    if (cause >= std::size(by_cause) && call.enProtocol == protocol_sip)
        cause = CallConfigGetSipRejectType(call.account);
    return cause < std::size(by_cause) ? by_cause[cause] : busy;
}

void publish_free_line(const CALL_S_BASIC_CALL& call) {
    if (!call.busy() || CallConfigGetNetworkEnvironment(call.account) == 6) return;
    constexpr uint32_t idle = 0, bridged = 7;
    const auto publish = [&call](uint32_t state) {
        CALL_S_SCA_LINE_INFO line{};
        line.ulSipAccountID = call.account;
        line.ulAppearanceIndex = call.line.ulSCALineID;
        line.ulAppearanceState = state;
        if (const uint32_t result = tell(events::line_states, 1, {&line, 1}))
            LOG_ERROR("CALL_NotifyCallInfoState Error=0x%x", result);
    };
    publish(idle);
    if (call.enCallState == CALL_E_CALL_STATE_LIVE && call.line.in_bridge) publish(bridged);
}

}  // namespace

uint32_t CallBasicEndCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    // Whoever hears of the end may want to end the call too.
    if (call.end.running) return 0;
    call.end.running = true;

    if (call.bIsInLocalConference && CallBasicDropLocalConfree(call))
        LOG_ERROR("CallBasicDropLocalConfree fail, callID:0x%x", call_id);
    stop_conversation(call);
    call.end.by_peer = false;
    const uint32_t result = run_stage(call, CallStage::end);
    if (!find_call(call_id)) return 0;
    if (result) {
        LOG_ERROR("CallBasicExcuteStage CALL_E_CALL_STAGE_END fail, callID:0x%x", call_id);
        call.end.running = false;
        return result;
    }
    release_shared_line(call);
    call.enCallState = CALL_E_CALL_STATE_END;
    report_end(call, {call.end.timed_out ? 408u : 0u, 0, 0});
    if (find_call(call_id)) CallBasicDestroyCall(call);
    return 0;
}

void stop_conversation(CALL_S_BASIC_CALL& call) {
    stop_reporting_figures(call);
    call_thread::stop(call.timers.qos_report);
    stop_watching_for_silence(call);
    stop_call_tone(call);
}

void release_shared_line(const CALL_S_BASIC_CALL& call) {
    if (!call.line.bIsShareLine) return;
    CallAccountSCALineSeizeUnSub(call.account, call.line.ulSCALineID, 1);
    publish_free_line(call);
}

void report_end(CALL_S_BASIC_CALL& call, const PA_S_CALL_END_INFO& end) {
    const CALL_S_BASIC_CALL* replaced = call.bIsReplace ? find_call(call.replaced_call) : nullptr;
    if (replaced && replaced->is_video()) {
        LOG_INFO("recover video");
        CallBasicForceCtrlVideo(*replaced, 5);
    }
    run_stage(call, CallStage::ended, &end);
}

static uint32_t CallBasicEndNormalCall(CALL_S_BASIC_CALL& call) {
    if (call.ulConnectionId != no_id) PA_CallEnd(call.ulConnectionId, call.enProtocol, refusal_of(call));
    return 0;
}

uint32_t CallBasicSetEndCallReason(CALL_S_BASIC_CALL& call, uint32_t cause, uint32_t reason) {
    switch (call.enProtocol) {
        case protocol_sip:
            break;
        case protocol_h323:
            if (reason >= 100) PA_SetNonStdReasonForDropCall(call.ulConnectionId, reason);
            break;
        default:
            LOG_ERROR("unknown protocol: %u", call.enProtocol);
            return CALL_E_ERR_PARAM_ERROR;
    }
    if (cause >= 1 && cause <= 5) call.end.cause = cause;
    return 0;
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::end, always, in_stage<CallBasicEndNormalCall>, nothing, undo_on_error},
};

}  // namespace zan
