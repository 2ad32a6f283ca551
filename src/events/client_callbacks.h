// What the client wants to be asked or shown while a call's media runs. Null: it isn't asked.
#pragma once

#include "zan_call/notifications.h"

namespace zan {

extern CALL_S_CALL_EVENT_PROC CallEventProcs;

}  // namespace zan
