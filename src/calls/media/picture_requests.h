// Key frames and rates: what the two sides of a picture ask of each other.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicIdrRequest(CALL_S_BASIC_CALL& call, uint32_t media_type, const uint32_t* operation);
uint32_t CallBasicOnRecvIdrReq(CALL_S_BASIC_CALL& call, uint32_t channel_type);
uint32_t CallBasicSendVideoIdr(CALL_S_BASIC_CALL& call, uint32_t media_type);
uint32_t CallBasicOnVideoFreezeReqNotify(CALL_S_BASIC_CALL& call);
uint32_t CallBasicForceCtrlVideo(const CALL_S_BASIC_CALL& call, uint8_t code);
uint32_t CallBasicOnFlowCtrlReqNotify(uint32_t call_id, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicOnFlowCtrlIndNotify(uint32_t call_id, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicSendFlowCtrlReq(CALL_S_BASIC_CALL& call, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicOnDecodeBandwidthChange(CALL_S_BASIC_CALL& call, uint32_t channel_type, uint32_t bandwidth);

}  // namespace zan
