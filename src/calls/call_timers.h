// The clocks of a call: how long it may ring, when silence is worth a word.
#pragma once

#include "calls/call_record.h"

namespace zan {

// A ringing call that nobody answers ends by itself.
void limit_ringing(Call& call);
// Until then somebody has to answer: an offered picture, for instance.
void set_deadline(Call& call, call_thread::milliseconds time);
void clear_deadline(Call& call);

void limit_remote_control(Call& call);
void stop_limiting_remote_control(Call& call);

void watch_for_silence(Call& call);
void stop_watching_for_silence(Call& call);

// Once, a while after the call was answered.
void judge_sound_later(Call& call);

void stop_clocks(CallTimers& timers);

}  // namespace zan
