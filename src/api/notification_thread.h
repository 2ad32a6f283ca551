// The thread on which a client hears of events: one event at a time, in their order.
#pragma once

#include <cstddef>
#include <cstdint>

#include "zan_call/notifications.h"

namespace zan {

enum class SecondCallback { keeps_the_first, replaces_the_first };

// Opens this client's module for events, when it is the first registration.
uint32_t set_notify_callback(CALL_FN_PROCESS_NOTIFY callback, SecondCallback second);

// Takes one registration back. The last one ends the thread.
uint32_t deregister_one_callback();

// The service stops. The callback gets what waits, as far as that takes no longer than a second, and
// CALL_E_EVT_EXIT_UI_MSGQUEUE as the last event; it hears again from the next start on.
void pause_notify_callback();
void resume_notify_callback();

// The process ends: the callback hears nothing more.
void silence_callback();

// Whoever stands on this thread must not wait for its end.
bool on_notification_thread();

// Of the event that the callback on this thread is handling; 0 elsewhere.
size_t event_data_length();

}  // namespace zan
