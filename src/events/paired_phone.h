// What a desk phone does that shares an account with this PC.
#pragma once

#include "events/event.h"

namespace zan::events {

using PairedPhone = Event<AccountId, Value, CALL_S_JOINT_CMD_INFO>;

inline constexpr PairedPhone pairing_closed{CALL_E_EVT_TO_UI_JOINT_CLOSE};

}  // namespace zan::events
