// The one way by which events leave the service.
#pragma once

#include <string_view>

#include "messages/message_data.h"
#include "zan_call/event_ids.h"

namespace zan {

// To the client that calls are shown to.
uint32_t post_event(uint32_t event, Parameters parameters = {}, MessageData data = {},
                    const char* sender = __builtin_FUNCTION());

// To a client by its name. Of its parts, number 1 follows call-backs on busy.
uint32_t post_event_to(std::string_view client, uint32_t event, Parameters parameters = {}, MessageData data = {},
                       uint32_t part = 0, const char* sender = __builtin_FUNCTION());

}  // namespace zan
