// What the telephone system tells beside the calls, handed on to the client.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_MSG_SUMMARY;
struct PA_S_RECORD_INFO;

uint32_t CallServiceOnWMINotify(uint32_t account, uint32_t count, const PA_S_MSG_SUMMARY* summaries);
uint32_t CallServiceUMMsgNotify(uint32_t account, const char* sender, const char* body);
uint32_t CallServiceOnServerLinkOk(uint32_t value);
uint32_t CallServiceOn183Busy(uint32_t call_id, uint32_t value);
uint32_t CallServiceOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate);
uint32_t CallServiceRecordInfoNotification(uint32_t account, uint32_t id, const PA_S_RECORD_INFO* record);
uint32_t CallBasicOnHeadImgUpdateNotify(uint32_t id, const char* text);

uint32_t CallServiceOnACBCallRequest(uint32_t account, const char* number);
uint32_t CallServiceOnACBCallTimeout(uint32_t account, const char* number);
uint32_t CallServiceOnCallParkSuccess(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnCallParkInvalid(uint32_t id);

}  // namespace zan
