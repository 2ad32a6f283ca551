#include "calls/call_timers.h"

#include "calls/call_timer_work.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

using std::chrono::milliseconds;
using std::chrono::minutes;
using std::chrono::seconds;

namespace {

// One call of an account carries this clock for all of them.
void carry_call_info_timer(CALL_S_BASIC_CALL& call) {
    uint32_t wanted = 0, period = 10;
    CallConfigGetCallInfoReportEnable(call.account, &wanted);
    if (!wanted) return;
    CallConfigGetCallInfoReportPeriod(call.account, &period);
    call.timers.call_info =
        call_thread::every(seconds(period), [account = call.account] { CallBasicCallInfoTimeoutFunc(account); });
    LOG_INFO("CallInfoTimer START: period=%u, ret=%d", period, 0);
}

}  // namespace

void set_deadline(CALL_S_BASIC_CALL& call, milliseconds time) {
    call_thread::cancel(call.timers.call_io);
    call.timers.call_io =
        call_thread::after(time, [call_id = call.ulCallID] { for_call<CallBasicProcessCallIOTimeout>(call_id); });
}

void clear_deadline(CALL_S_BASIC_CALL& call) { call_thread::stop(call.timers.call_io); }

void report_figures(CALL_S_BASIC_CALL& call) {
    for (const CALL_S_BASIC_CALL& other : all_calls())
        if (other.account == call.account && other.timers.call_info) return;
    carry_call_info_timer(call);
}

void stop_reporting_figures(CALL_S_BASIC_CALL& call) {
    if (!call.timers.call_info) return;
    call_thread::stop(call.timers.call_info);
    for (CALL_S_BASIC_CALL& other : all_calls())
        if (&other != &call && other.account == call.account && other.enCallState == CALL_E_CALL_STATE_LIVE)
            return carry_call_info_timer(other);
}

void limit_remote_control(CALL_S_BASIC_CALL& call) {
    if (!call.remote_control) return;
    call_thread::cancel(call.timers.remote_control);
    call.timers.remote_control = call_thread::after(
        seconds(210), [call_id = call.ulCallID] { for_call<CallBasicRmtCtrlCallTimeoutFunc>(call_id); });
}

void stop_limiting_remote_control(CALL_S_BASIC_CALL& call) { call_thread::stop(call.timers.remote_control); }

void judge_sound_later(CALL_S_BASIC_CALL& call) {
    uint32_t wanted = 0, period = 0;
    CallConfigGetMosReportCfg(call.account, &wanted, &period);
    if (!wanted) return;
    call_thread::cancel(call.timers.qos_report);
    call.timers.qos_report = call_thread::after(
        milliseconds(period), [call_id = call.ulCallID] { for_call<CallBasicSendQosTimeoutFunc>(call_id); });
}

void watch_for_silence(CALL_S_BASIC_CALL& call) {
    const auto* media = CallConfigGetMediaCfg(call.account);
    if (!media) {
        LOG_ERROR("Get local media config failed!");
        return;
    }
    if (!media->no_stream_detection) return;
    call_thread::cancel(call.timers.no_stream);
    call.timers.no_stream = call_thread::every(
        seconds(1), [call_id = call.ulCallID] { for_call<CallBasicProcessNoStreamTimeout>(call_id); });
}

void stop_watching_for_silence(CALL_S_BASIC_CALL& call) {
    call_thread::stop(call.timers.no_stream);
    call.timers.silent_seconds = 0;
}

void stop_clocks(CallTimers& timers) {
    for (call_thread::TimerId* timer : {&timers.call_io, &timers.call_info, &timers.remote_control, &timers.no_stream,
                                        &timers.aux_token, &timers.qos_report})
        call_thread::stop(*timer);
}

}  // namespace zan
