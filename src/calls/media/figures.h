// How a call sounds and looks, for those who ask.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"
#include "platform/media/media_api.h"

namespace zan {

Result get_session_capabilities(Call& call, CALL_S_SESSION_CAP_INFO* info);
Result get_media_channels(const Call& call, CALL_S_MEDIA_CHAN_INFO* info);
Result get_actual_channels(const Call& call, CALL_S_ACTUAL_CHAN_INFO* info);
Result get_media_quality(const Call& call, CALL_S_MEDIA_QOS_INFO* info);
Result get_current_state(const Call& call, CALL_S_CURRENT_STATE_INFO* info);
Result get_streams(uint32_t account, CALL_S_STREAM_INFO* info);  // of the account's current call
CALL_S_STATISTIC_QOS quality_report(const Call& call, const media::QosFigures& figures);  // as the client gets them
Result get_video_orientation(const Call& call, uint32_t* orient);
bool hears_far_end(uint32_t call_id);

}  // namespace zan
