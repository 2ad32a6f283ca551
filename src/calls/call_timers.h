// The clocks of a call: how long it may ring, when to report, when silence is worth a word.
#pragma once

#include "calls/call_record.h"

namespace zan {

// Until then somebody has to answer: the call, or an offered picture.
void set_deadline(CALL_S_BASIC_CALL& call, call_thread::milliseconds time);
void clear_deadline(CALL_S_BASIC_CALL& call);

// The client gets the figures of an account's streams again and again.
void report_figures(CALL_S_BASIC_CALL& call);
void stop_reporting_figures(CALL_S_BASIC_CALL& call);

void limit_remote_control(CALL_S_BASIC_CALL& call);
void stop_limiting_remote_control(CALL_S_BASIC_CALL& call);

void watch_for_silence(CALL_S_BASIC_CALL& call);
void stop_watching_for_silence(CALL_S_BASIC_CALL& call);

// Once, a while after the call was answered.
void judge_sound_later(CALL_S_BASIC_CALL& call);

void stop_clocks(CallTimers& timers);

}  // namespace zan
