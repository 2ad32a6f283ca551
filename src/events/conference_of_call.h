// What a call hears of the conference that it leads to.
#pragma once

#include "events/event.h"

namespace zan::events {

inline constexpr Event<CallId, CALL_S_CONF_SPEAKER> speakers_in_call{CALL_E_EVT_CONF_SPEAKER_IND};
inline constexpr Event<CallId, CALL_S_IMS_CONF_INFO> conference_information{CALL_E_EVT_IMS_CONFINFO_NOITFY};

}  // namespace zan::events
