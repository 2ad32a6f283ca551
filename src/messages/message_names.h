// The names of events and requests, as log lines show them.
#pragma once

#include <cstdint>

#include "zan_call/export.h"

// The text of an unknown id stays valid until the same thread asks again.
ZAN_CALL_API const char* CALLMPROC_MSG_GetString(uint32_t id);

// Kept for clients that call it before anything else: the names are always there.
ZAN_CALL_API uint32_t CALLMPROC_MSG_Init();
