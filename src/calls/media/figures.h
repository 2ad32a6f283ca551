// How a call sounds and looks, for those who ask.
#pragma once

#include "calls/call_record.h"
#include "platform/media/media_api.h"

namespace zan {

uint32_t CallBasicGetSessionCapInfo(CALL_S_BASIC_CALL& call, CALL_S_SESSION_CAP_INFO* info);
uint32_t CallBasicGetAllMediaChanInfo(const CALL_S_BASIC_CALL& call, CALL_S_MEDIA_CHAN_INFO* info);
uint32_t CallBasicGetActualChanInfo(const CALL_S_BASIC_CALL& call, CALL_S_ACTUAL_CHAN_INFO* info);
uint32_t CallBasicGetAllMediaQosInfo(const CALL_S_BASIC_CALL& call, CALL_S_MEDIA_QOS_INFO* info);
uint32_t CallBasicGetCurrentStateInfo(const CALL_S_BASIC_CALL& call, CALL_S_CURRENT_STATE_INFO* info);
uint32_t CallBasicGetChannelInfo(uint32_t account, CALL_S_STREAM_INFO* info);  // of the account's current call
uint32_t CallBasicGetQosInfo(const CALL_S_BASIC_CALL& call, media::QosFigures* qos);
uint32_t CallBasicCheckNeedToNotifyLastQosInfo(const CALL_S_BASIC_CALL& call, media::QosFigures* qos,
                                               uint32_t* is_needed);
CALL_S_STATISTIC_QOS quality_report(uint32_t call_id, const media::QosFigures& figures);  // as the client gets them
uint32_t CallBasicGetVideoOrientType(const CALL_S_BASIC_CALL& call, uint32_t* orient);

}  // namespace zan
