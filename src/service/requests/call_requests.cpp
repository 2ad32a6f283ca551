// A client places, answers, steers and ends calls.
#include "calls/call_info.h"
#include "calls/call_tone.h"
#include "calls/changes/change_notices.h"
#include "calls/conference/call_conference_data.h"
#include "calls/dtmf_and_record.h"
#include "calls/ending/end_call.h"
#include "calls/ending/hang_up.h"
#include "calls/find_call.h"
#include "calls/hold/hold.h"
#include "calls/incoming/answer_call.h"
#include "calls/media/engine.h"
#include "calls/media/figures.h"
#include "calls/media/offered_media.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/special_calls.h"
#include "calls/outgoing/start_call.h"
#include "calls/transfer/transfer.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "service/requests/request_rows.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

void create_call(Request& request) {
    const auto* wanted = request.record<CallAttributes>();
    CallAttributes attributes = wanted ? *wanted : CallAttributes{};
    const FoundCall call =
        services::create_call(request.p1(), request.p2(), request.p3(), wanted ? &attributes : nullptr);
    request.reply(call.error, call ? call->id : no_id, attributes.call_type);
}

void start(Request& request, uint32_t call_id, uint32_t call_type, const char* number, ServiceAim aim) {
    const uint32_t result = for_call<services::start_call>(call_id, call_type, number, aim);
    // A call that never began would keep its place for ever.
    const Call* call = result ? find_call(call_id) : nullptr;
    if (call && call->state == CALL_E_CALL_STATE_IDLE) hang_up_later(call_id);
    tell(events::call_start_result, call_id, result);
    request.reply(result);
}

void start_call(Request& request) {
    constexpr uint32_t as_created = 1;
    const Call* call = request.p3() == as_created ? find_call(request.p1()) : nullptr;
    start(request, request.p1(), call ? uint32_t{call->type} : request.p2(), request.text(), ServiceAim::ordinary);
}

void start_call_over_paired_phone(Request& request) {
    const auto* call = request.record<call_s_call_params>();
    JointInfo* joint = config::joint_info();
    if (!call || !joint) {
        request.reply(CALL_E_ERR_PARAM_ERROR);
        return;
    }
    copy_text(joint->ctd_number, text_of(call->telnum1));
    const std::string callee(text_of(call->telnum2));
    start(request, call->callid, call->calltype, callee.c_str(), ServiceAim::over_paired_phone);
}

template <ServiceAim aim>
void start_special_call(Request& request) {
    const uint32_t call_type = aim == ServiceAim::anonymous ? request.p2() : uint32_t{CALL_E_CALL_TYPE_AUDIO};
    start(request, request.p1(), call_type, request.text(), aim);
}

void join_conference(Request& request) {
    const auto* conference = request.record<CALL_S_CONF_PARAM>();
    const uint32_t result =
        conference ? for_call<set_conference_parameters>(request.p1(), conference) : Result{CALL_E_ERR_PARAM_ERROR};
    if (result) {
        LOG_ERROR("Call Service Set Conference param Error");
        request.reply(result);
        return;
    }
    const std::string number(text_of(conference->access_number));
    start(request, request.p1(), request.p2(), number.c_str(), ServiceAim::ordinary);
}

void end_call(Request& request) {
    constexpr uint32_t no_cause = 6;
    logged(for_call<set_end_reason>(request.p1(), no_cause, request.p2()));
    const uint32_t result = for_call<zan::end_call>(request.p1());
    if (result) tell(events::call_end_failed, request.p1(), result);
    request.reply(result);
}

template <HoldType type>
void hold(Request& request) {
    request.reply(for_call<services::hold_call>(request.p1(), type));
}

template <HoldType type>
void unhold(Request& request) {
    request.reply(for_call<services::resume_call>(request.p1(), type));
}

void transfer(Request& request) {
    request.reply(for_call<services::blind_transfer>(request.p1(), request.text(), false));
}

// The voice mailbox is steered with keys.
template <uint32_t key>
void press(Request& request) {
    request.reply(for_call<send_dtmf>(request.p1(), key));
}

uint32_t get_info(const Call& call, CALL_S_CALL_INFO* info) {
    *info = info_of(call);
    return 0;
}

template <auto question, typename Record>
void answer_about_call(Request& request) {
    answer_record<for_call<question>, Record>(request);
}

void get_call_info(Request& request) {
    switch (request.p2()) {
        case 0:
            return answer_about_call<get_info, CALL_S_CALL_INFO>(request);
        case 1:
            return answer_about_call<get_session_capabilities, CALL_S_SESSION_CAP_INFO>(request);
        case 2:
            return answer_about_call<get_media_channels, CALL_S_MEDIA_CHAN_INFO>(request);
        case 3:
            return answer_about_call<get_actual_channels, CALL_S_ACTUAL_CHAN_INFO>(request);
        case 4:
            return answer_about_call<get_media_quality, CALL_S_MEDIA_QOS_INFO>(request);
        case 5:
            return answer_about_call<get_current_state, CALL_S_CURRENT_STATE_INFO>(request);
        default:
            LOG_ERROR("No support, info id = %u", request.p2());
            request.reply(1);
    }
}

void set_capability(Request& request) {
    const uint32_t result = for_call<set_capability_of_call>(request.p1(), request.p2(), request.p3(), request.body());
    if (result) LOG_ERROR("CallServiceSetSpecifiedCallCap Error");
    request.reply(result);
}

void get_account(Request& request) {
    const FoundCall call = look_up(request.p1());
    request.reply(call.error, call ? call->account : 0);
}

void get_data_frame_size_limit(Request& request) {
    constexpr uint32_t no_limit = 0;
    request.reply_record(0, no_limit);
}

// These two answer with the result itself.
void is_account_idle(Request& request) { request.reply(account_is_idle(request.p1()) != 0); }
void is_everything_idle(Request& request) { request.reply(all_calls_free() != 0); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_CREATE_CALL, create_call},
    {CALL_E_MSG_START_CALL, start_call},
    {CALL_E_MSG_START_CALL_EX, start_call_over_paired_phone},
    {CALL_E_MSG_ACCEPT_CALL, answer<for_call<services::accept_call>>},
    {CALL_E_MSG_END_CALL, end_call},
    {CALL_E_MSG_END_CALL_REASON, answer<for_call<set_end_reason>>},
    {CALL_E_MSG_CTD_DESTROY_CALL, answer<for_call<destroy_call>>},
    {CALL_E_MSG_HOLD_CALL, hold<hold_ordinary>},
    {CALL_E_MSG_PRIVATE_HOLD_CALL, hold<hold_private>},
    {CALL_E_MSG_PNOTIFICATIONHOLD_CALL, hold<hold_private_notified>},
    {CALL_E_MSG_UNHOLD_CALL, unhold<unhold_ordinary>},
    {CALL_E_MSG_PNOTIFICATIONUNHOLD_CALL, unhold<unhold_private_notified>},
    {CALL_E_MSG_REINVITE_CALL, answer<for_call<services::on_modify_request>>},
    {CALL_E_MSG_BLD_TRANSFER, transfer},
    {CALL_E_MSG_ATD_TRANSFER, answer<for_call<services::attended_transfer>>},
    {CALL_E_MSG_SEND_DTMF, answer<for_call<send_dtmf>>},
    {CALL_E_MSG_VVM_REWIND, press<1>},
    {CALL_E_MSG_VVM_PLAY_PAUSAL, press<2>},
    {CALL_E_MSG_VVM_FASTFORWARD, press<3>},
    {CALL_E_MSG_GET_CHANNEL_INFO, answer_record<get_streams, CALL_S_STREAM_INFO>},
    {CALL_E_MSG_GET_DATA_MAX_FRAME_SIZE, get_data_frame_size_limit},
    {CALL_E_MSG_PLAY_SIGNAL_TONE, answer<for_call<start_call_tone>>},
    {CALL_E_MSG_STOP_TONE, answer<for_call<stop_call_tone>>},
    {CALL_E_MSG_END_ALL_CALL, answer<end_services_and_calls>},
    {CALL_E_MSG_ALERTING_CALL, answer<for_call<alert_caller>>},
    {CALL_E_MSG_MOBILE_EXTEND, answer<for_call<services::extend_to_mobile>>},
    {CALL_E_MSG_GET_CALL_INFO, get_call_info},
    {CALL_E_MSG_EMERGENCY_CALL, answer<for_call<services::call_for_help>>},
    {CALL_E_MSG_ANONYMOUS_CALL, start_special_call<ServiceAim::anonymous>},
    {CALL_E_MSG_INTERCOM_CALL, start_special_call<ServiceAim::intercom>},
    {CALL_E_MSG_PICKUP_INTERCOM_CALL, answer<for_call<services::pick_up_intercom>>},
    {CALL_E_MSG_VVM_LISTEN_MESSAGE, start_special_call<ServiceAim::listen_to_message>},
    {CALL_E_MSG_ABBRDIAL_CALL, answer<for_call<services::dial_abbreviation>>},
    {CALL_E_MSG_SET_CALL_CAP, set_capability},
    {CALL_E_MSG_MEDIA_DELAY_PKTMODE, answer<set_delayed_packet_mode>},
    {CALL_E_MSG_MEDIA_REDEC_MODE, answer<set_repeated_decoding>},
    {CALL_E_MSG_MEDIA_H263PLUS_ENC_FMT, answer<set_h263_plus_presentation>},
    {CALL_E_MSG_ATTENDCONF_BY_ONEKEY, answer<for_call<services::enter_conference_by_one_key>>},
    {CALL_E_MSG_ATTENDCONF_BY_ONEKEY_EX, join_conference},
    {CALL_E_MSG_START_CALL_BACK, answer<for_call<services::call_back>>},
    {CALL_E_MSG_GET_ACCOUNTID, get_account},
    {CALL_E_MSG_GET_CALLACCOUNT_ISIDLE, is_account_idle},
    {CALL_E_MSG_GET_CALLABASIC_ISIDLE, is_everything_idle},
};

}  // namespace

constinit const std::span<const RequestRow> call_requests(rows);

}  // namespace zan
