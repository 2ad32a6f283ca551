// The call service from its start to its stop.
#pragma once

#include "common/result.h"
#include "zan_call/notifications.h"

namespace zan {

// What a client may switch off before the start; it holds until the next one.
CALL_S_FEATURE& features();

// 0: requests are taken from now on; event 279 tells later whether everything has started. `at_exit` has to stop the
// service when the process ends while it runs.
Result start_service(void (*at_exit)());

// Returns when all threads of the service have ended.
void stop_service();
// True in a function of the client that one of those threads runs: it would wait for itself.
bool on_thread_of_service();
// The same as a stop, on whatever thread the process ends: for one of its own the service doesn't wait.
void stop_service_with_process();

// Waits while the service starts. Answers whether it runs.
bool service_has_started();

}  // namespace zan
