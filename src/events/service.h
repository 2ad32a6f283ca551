// The service itself: its start, its ports and its settings.
#pragma once

#include "events/event.h"

namespace zan::events {

inline constexpr Event<Result> call_init_finish{CALL_E_EVT_CALL_INIT_FINISH};
inline constexpr Event<> service_stopped{CALL_E_EVT_EXIT_UI_MSGQUEUE};  // the last one
inline constexpr Event<Result> start_h323_stack_result{CALL_E_EVT_START_H323_STACK_RESULT};
inline constexpr Event<Value> sip_port_changed{CALL_E_EVT_SIPPORT_CHANGE};
inline constexpr Event<AccountId, Kind, std::span<const std::byte>> new_config{CALL_E_EVT_NEW_CONFIG};
// What a debug command found out; the two numbers name who asked
inline constexpr Event<Value, Value, const char*> debug_text{CALL_E_EVT_DEBUG_SEND_TO_CLIENT};

}  // namespace zan::events
