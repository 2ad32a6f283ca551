/*
 * Starts and stops the clocks whose ids are kept in CallTimers. The callbacks carry the call's id
 * instead of a reference, because the record may be gone when they fire. A clock that is started
 * anew first cancels its predecessor: once the id was overwritten, nothing could stop the old one.
 */
#include "calls/call_timers.h"

#include "calls/call_timer_work.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

using std::chrono::milliseconds;
using std::chrono::minutes;
using std::chrono::seconds;

void limit_ringing(Call& call) { set_deadline(call, seconds(90)); }

// A call has a single deadline, and the latest one counts: 30 seconds set during the 90 of
// limit_ringing replace them.
void set_deadline(Call& call, milliseconds time) {
    call_thread::cancel(call.timers.call_io);
    call.timers.call_io = call_thread::after(time, [call_id = call.id] { for_call<on_call_deadline>(call_id); });
}

void clear_deadline(Call& call) { call_thread::stop(call.timers.call_io); }

void limit_remote_control(Call& call) {
    if (!call.remote_control) return;
    call_thread::cancel(call.timers.remote_control);
    call.timers.remote_control =
        call_thread::after(seconds(210), [call_id = call.id] { for_call<on_remote_control_deadline>(call_id); });
}

void stop_limiting_remote_control(Call& call) { call_thread::stop(call.timers.remote_control); }

void judge_sound_later(Call& call) {
    const auto time = config::time_to_judge_sound(call.account);
    if (!time) return;
    call_thread::cancel(call.timers.qos_report);
    call.timers.qos_report = call_thread::after(*time, [call_id = call.id] { for_call<on_qos_report_due>(call_id); });
}

void watch_for_silence(Call& call) {
    const auto* media = config::media_settings_of(call.account);
    if (!media) {
        LOG_ERROR("Get local media config failed!");
        return;
    }
    if (!media->no_stream_detection) return;
    call_thread::cancel(call.timers.no_stream);
    // on_silence_check adds one per tick, so the period has to stay one second for silent_seconds
    // to be seconds.
    call.timers.no_stream =
        call_thread::every(seconds(1), [call_id = call.id] { for_call<on_silence_check>(call_id); });
}

void stop_watching_for_silence(Call& call) {
    call_thread::stop(call.timers.no_stream);
    // The next watch starts counting from zero.
    call.timers.silent_seconds = 0;
}

// The list has to name every timer field of CallTimers: one that is left out would run on after
// this.
void stop_clocks(CallTimers& timers) {
    for (call_thread::TimerId* timer : {&timers.call_io, &timers.remote_control, &timers.no_stream, &timers.aux_token,
                                        &timers.qos_report, &timers.tell_rates, &timers.phone_answer})
        call_thread::stop(*timer);
}

}  // namespace zan
