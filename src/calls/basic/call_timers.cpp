// The clocks of a call: how long it may ring, when to report, when silence is worth a word.
#include "calls/basic/call_lookup.h"
#include "calls/basic/call_timer_work.h"
#include "calls/basic_calls.h"
#include "config/config_readers.h"

namespace zan {

using std::chrono::milliseconds;
using std::chrono::minutes;
using std::chrono::seconds;

namespace {

// One call of an account carries this clock for all of them.
void carry_call_info_timer(CALL_S_BASIC_CALL& call) {
    // Both start with the value that holds if the reader leaves them untouched: no reports, and a
    // period of 10 seconds.
    uint32_t wanted = 0, period = 10;
    CallConfigGetCallInfoReportEnable(call.account, &wanted);
    if (!wanted) return;
    CallConfigGetCallInfoReportPeriod(call.account, &period);
    // The new id overwrites the old one without a cancel, so come here only while the account has
    // no such clock running. The closure keeps the account, not the call, because the report is
    // about all its calls.
    call.timers.call_info =
        call_thread::every(seconds(period), [account = call.account] { CallBasicCallInfoTimeoutFunc(account); });
    LOG_INFO("CallInfoTimer START: period=%u, ret=%d", period, 0);
}

}  // namespace

void CallBasicStartCallIOTimer(uint32_t call_id, milliseconds time) {
    const FoundCall call = look_up(call_id);
    if (!call) return;
    // A second start replaces the first. Started with 30 s and again 20 s later, the clock runs
    // out at 50 s; without the cancel the first would still fire at 30 s.
    call_thread::cancel(call->timers.call_io);
    // The closure holds the id and not the record, which may be emptied and used for another call.
    call->timers.call_io = call_thread::after(time, [call_id] { CallBasicProcessCallIOTimeout(call_id); });
}

void CallBasicStopCallIOTimer(uint32_t call_id) {
    if (const FoundCall call = look_up(call_id)) call_thread::stop(call->timers.call_io);
}

void CallBasicStartCallInfoTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return;
    // The search includes this call itself, so starting twice neither adds a clock nor restarts
    // the period.
    for (const CALL_S_BASIC_CALL& other : all_calls())
        if (other.in_use && other.account == call->account && other.timers.call_info) return;
    carry_call_info_timer(*call);
}

void CallBasicStopCallInfoTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call || !call->timers.call_info) return;
    call_thread::stop(call->timers.call_info);
    // The first live call found takes over and waits a whole new period before its first report.
    // This call is skipped because it may itself still be live. With no live call left, reports
    // cease until the next start.
    for (CALL_S_BASIC_CALL& other : all_calls())
        if (other.in_use && &other != call.call && other.account == call->account &&
            other.enCallState == CALL_E_CALL_STATE_LIVE)
            return carry_call_info_timer(other);
}

void CallBasicStartRmtCtrlCallTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call || !call->remote_control) return;
    call_thread::cancel(call->timers.remote_control);
    call->timers.remote_control =
        call_thread::after(seconds(210), [call_id] { CallBasicRmtCtrlCallTimeoutFunc(call_id); });
}

void CallBasicStopRmtCtrlCallTimer(uint32_t call_id) {
    if (const FoundCall call = look_up(call_id)) call_thread::stop(call->timers.remote_control);
}

void CallBasicStartReportQosTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return;
    // The period is in milliseconds here, unlike the seconds of the call info report.
    uint32_t wanted = 0, period = 0;
    CallConfigGetMosReportCfg(call->account, &wanted, &period);
    if (!wanted) return;
    call_thread::cancel(call->timers.qos_report);
    call->timers.qos_report =
        call_thread::after(milliseconds(period), [call_id] { CallBasicSendQosTimeoutFunc(call_id); });
}

void CallBasicStopReportQosTimer(uint32_t call_id) {
    if (const FoundCall call = look_up(call_id)) call_thread::stop(call->timers.qos_report);
}

void CallBasicStartNoStreamDetectTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return;
    const auto* media = CallConfigGetMediaCfg(call->account);
    // Without a media configuration nobody can tell whether detection is wanted, so no clock is
    // started.
    if (!media) {
        LOG_ERROR("Get local media config failed!");
        return;
    }
    if (!media->no_stream_detection) return;
    call_thread::cancel(call->timers.no_stream);
    call->timers.no_stream = call_thread::every(seconds(1), [call_id] { CallBasicProcessNoStreamTimeout(call_id); });
}

void CallBasicStopNoStreamDetectTimer(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return;
    call_thread::stop(call->timers.no_stream);
    // Starting doesn't reset this count; without the reset here, the next detection would go on
    // from the old silence.
    call->timers.silent_seconds = 0;
}

}  // namespace zan
