// Who may present in a call, and what a presenting device has to know.
#pragma once

#include "events/event_of_call.h"
#include "zan_call/video.h"

namespace zan::events {

inline constexpr Event<CallId, Result, CALL_S_TERMINAL_LABEL> token_result{CALL_E_EVT_AUXVIDEO_TOKEN_RESULT};
inline constexpr Event<CallId, CALL_S_TERMINAL_LABEL> token_requested{CALL_E_EVT_AUXVIDEO_TOKEN_REQUEST};
inline constexpr Event<CallId, CALL_S_TERMINAL_LABEL> token_released{CALL_E_EVT_AUXVIDEO_TOKEN_RELEASE};
inline constexpr Event<CallId, CALL_S_TERMINAL_LABEL> token_owner{CALL_E_EVT_AUXVIDEO_TOKEN_OWNER_IND};
inline constexpr EventOfCall<CALL_S_DATA_START_ERROR> presentation_failed{CALL_E_EVT_DATA_START_ERR};

inline constexpr EventOfCall<Flag> conference_control_possible{CALL_E_EVT_IDO_OVER_BFCP};
inline constexpr EventOfCall<> floor_control_restarted{CALL_E_EVT_BFCP_REINITED};

inline constexpr EventOfCall<> wireless_key_frame_wanted{CALL_E_EVT_I_FRAME};
inline constexpr Event<CallId, call_s_codec_info> wireless_codec{CALL_E_EVT_VYRE_DATA_CODEC};

}  // namespace zan::events
