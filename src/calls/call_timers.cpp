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
void carry_call_info_timer(Call& call) {
    bool wanted = false;
    uint32_t period = 10;
    logged(config::get_call_info_report(call.account, &wanted));
    if (!wanted) return;
    logged(config::get_call_info_period(call.account, &period));
    call.timers.call_info =
        call_thread::every(seconds(period), [account = call.account] { on_call_info_due(account); });
    LOG_INFO("CallInfoTimer START: period=%u, ret=%d", period, 0);
}

}  // namespace

void set_deadline(Call& call, milliseconds time) {
    call_thread::cancel(call.timers.call_io);
    call.timers.call_io = call_thread::after(time, [call_id = call.id] { for_call<on_call_deadline>(call_id); });
}

void clear_deadline(Call& call) { call_thread::stop(call.timers.call_io); }

void report_figures(Call& call) {
    for (const Call& other : all_calls())
        if (other.account == call.account && other.timers.call_info) return;
    carry_call_info_timer(call);
}

void stop_reporting_figures(Call& call) {
    if (!call.timers.call_info) return;
    call_thread::stop(call.timers.call_info);
    for (Call& other : all_calls())
        if (&other != &call && other.account == call.account && other.state == CallState::live)
            return carry_call_info_timer(other);
}

void limit_remote_control(Call& call) {
    if (!call.remote_control) return;
    call_thread::cancel(call.timers.remote_control);
    call.timers.remote_control =
        call_thread::after(seconds(210), [call_id = call.id] { for_call<on_remote_control_deadline>(call_id); });
}

void stop_limiting_remote_control(Call& call) { call_thread::stop(call.timers.remote_control); }

void judge_sound_later(Call& call) {
    bool wanted = false;
    uint32_t period = 0;
    config::get_mos_report(call.account, &wanted, &period);
    if (!wanted) return;
    call_thread::cancel(call.timers.qos_report);
    call.timers.qos_report =
        call_thread::after(milliseconds(period), [call_id = call.id] { for_call<on_qos_report_due>(call_id); });
}

void watch_for_silence(Call& call) {
    const auto* media = config::media_settings_of(call.account);
    if (!media) {
        LOG_ERROR("Get local media config failed!");
        return;
    }
    if (!media->no_stream_detection) return;
    call_thread::cancel(call.timers.no_stream);
    call.timers.no_stream =
        call_thread::every(seconds(1), [call_id = call.id] { for_call<on_silence_check>(call_id); });
}

void stop_watching_for_silence(Call& call) {
    call_thread::stop(call.timers.no_stream);
    call.timers.silent_seconds = 0;
}

void stop_clocks(CallTimers& timers) {
    for (call_thread::TimerId* timer :
         {&timers.call_io, &timers.call_info, &timers.remote_control, &timers.no_stream, &timers.aux_token,
          &timers.qos_report, &timers.tell_rates, &timers.phone_answer})
        call_thread::stop(*timer);
}

}  // namespace zan
