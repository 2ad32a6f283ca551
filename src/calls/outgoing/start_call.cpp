#include "calls/outgoing/start_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/media/negotiation.h"
#include "calls/media/session.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "calls/windows/windows.h"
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

void copy_alert_text(const Call& call, CallDestination& destination) {
    if (call.service_type != call_alert_on && call.service_type != call_alert_off) return;
    if (call.service.ipt_data)
        copy_text(destination.service_text, text_of(call.service.ipt_data->data.callback.number));
}

CallDestination destination_of(const Call& call) {
    CallDestination destination{};
    if (call.line.is_shared) {
        destination.shared_line.on_shared_line = 1;
        destination.shared_line.shared_line_id = call.line.id;
    } else if (account_shares_lines(call.account) && config::network_of(call.account) == 6) {
        destination.shared_line.is_private_line = 1;
    }
    destination.aim = call.aim;
    copy_text(destination.number, call.remote.number);
    destination.is_video = call.is_video();
    destination.bandwidth = call.bandwidth;

    switch (call.aim) {
        case aim_anonymous:
            logged(config::get(CALL_D_CFG_SIP_ANONYMOUSNUM, destination.anonymous_number,
                               sizeof destination.anonymous_number));
            break;
        case aim_emergency:
            logged(config::get(CALL_D_CFG_EMERGENCY_NUMBER, destination.emergency_number,
                               sizeof destination.emergency_number));
            break;
        case aim_pickup:
            copy_text(destination.pickup_caller_number, call.pickup_caller_number);
            break;
        default:
            break;
    }
    copy_alert_text(call, destination);
    copy_text(destination.chairman_name, call.chairman_name);
    return destination;
}

Result offer_media(Call& call) {
    const CapabilityControl control{.sets_video = call.is_video()};
    return offer_capabilities(call, &control);
}

// Creates the connection and sends the call on its way; on a failure nothing is left of it.
Result set_up_connection(Call& call) {
    if (const uint32_t result = signalling::create_connection(call.id, call.account, call.protocol, &call.connection)) {
        LOG_ERROR("PA_CallCreate failed[%u]", result);
        return result;
    }
    uint32_t result = offer_media(call);
    if (!result) {
        if (call.is_video()) call.video_requested = true;
        if (call.protocol == protocol_sip && !call.extra_body.body.empty()) {
            const SipExtraBody body{call.extra_body.type.c_str(), call.extra_body.subtype.c_str(),
                                    call.extra_body.disposition.c_str(), call.extra_body.body.c_str()};
            logged(sip::set_extra_body(call.connection, &body));
        }
        const CallDestination destination = destination_of(call);
        result = signalling::start_connection(call.connection, call.protocol, &destination);
    }
    if (result) {
        logged(signalling::end_connection(call.connection, call.protocol));
        LOG_ERROR("PA_SetUpConnection Error=0x%x", result);
    }
    return result;
}

}  // namespace

Result start_call(Call& call) {
    const uint32_t call_id = call.id;
    if (call.state == CALL_E_CALL_STATE_OUT) {
        LOG_INFO("Call State is already calling out, callID:0x%x", call_id);
        return 0;
    }
    if (call.state != CALL_E_CALL_STATE_IDLE) {
        LOG_ERROR("Call State Error=0x%x, callID:0x%x", call.state, call_id);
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
    call.state = CALL_E_CALL_STATE_OUT;
    set_deadline(call, longest_ringing);
    logged(run_stage(call, CallStage::started));
    return 0;
}

static Result pause_line_seize(const Call& call) {
    if (!call.line.is_shared) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t environment = config::network_of(call.account);
    if (environment == 1 || environment == 6)
        logged(sip::pause_subscription(call.account, signalling::event_line_seize, &call.line.id));
    return 0;
}

static Result start_ordinary_call(Call& call) {
    if (call.is_video())
        if (const uint32_t result = show_in_windows(call)) LOG_ERROR("CallBasicSetVideoWNDRender Error=0x%x", result);
    if (!set_up_connection(call)) return 0;
    if (!call.auto_re_call) return CALL_E_ERR_SIPC_EXECUTE_ERROR;

    // The caller doesn't mind which protocol: the end of this attempt starts the other one.
    LOG_WARNING("Call protocol[%s] failed, swich protocol now!", call.protocol == protocol_sip ? "sip" : "h323");
    const CallEndInfo unavailable{503, 0, 0};
    on_ended_by_stack(call.id, 0, &unavailable);
    return 0;
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::before_start, always, in_stage<pause_line_seize>, nothing, next},
    {CallStage::start, always, in_stage<create_media_session>, close_session, undo_on_error},
    {CallStage::start, always, in_stage<start_ordinary_call>, nothing, stop},
};

}  // namespace zan
