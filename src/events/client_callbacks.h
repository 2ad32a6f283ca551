// What the client wants to be asked or shown while a call's media runs.
#pragma once

#include "zan_call/notifications.h"

namespace zan {

// A null member is not asked. The client may change them at any time: whoever asks looks once.
CALL_S_CALL_EVENT_PROC client_callbacks();

void set_client_callbacks(const CALL_S_CALL_EVENT_PROC& callbacks);

}  // namespace zan
