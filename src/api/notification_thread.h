// The thread on which a client hears of events: one event at a time, in their order.
#pragma once

#include <cstddef>
#include <cstdint>

#include "zan_call/notifications.h"

namespace zan {

enum class SecondCallback { keeps_the_first, replaces_the_first };

// Opens this client's module for events, when it is the first registration.
uint32_t set_notify_callback(CALL_FN_PROCESS_NOTIFY callback, SecondCallback second);

// The callback gets what waits, as far as that takes no longer than a second, and CALL_E_EVT_EXIT_UI_MSGQUEUE as the
// last event. One that ends it itself hears nothing more; one that doesn't return within five seconds is left behind.
void end_notify_callback(bool until_next_start = false);

// The service starts again: the callback of its last run hears of that, unless the client registers another one.
void resume_notify_callback();

// The process ends: the callback hears nothing more.
void silence_callback();

// Whoever stands on this thread must not wait for its end.
bool on_notification_thread();

// Of the event that the callback on this thread is handling; 0 elsewhere.
size_t event_data_length();

}  // namespace zan
