// The media engine as a whole: its start, its stop, and what settings and requests switch.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicMediaInit(uint32_t video_enabled);
uint32_t CallBasicMediaUninit();
uint32_t CallBasicConfigMedia(uint32_t account);  // hands the account's settings over; always 0
uint32_t CallBasicLoadAudioExCap(uint32_t account);
uint32_t CallBasicLoadVideoExCap(uint32_t account);
uint32_t CallBasicSetMOSTime(uint32_t account);
uint32_t CallBasicSetQosInfo(uint32_t account);
uint32_t CallBasicSetIPCHandle(uint32_t handle);

// What single settings and requests switch.
uint32_t CallBasicSetUsePacketMode(uint32_t mode);
uint32_t CallBasicSetAudioIsToUseRedPt(uint32_t on);
uint32_t CallBasicSetToUseRedPtSwitch(uint32_t account);
uint32_t CallBasicSetDelayedPktMode(uint32_t on);
uint32_t CallBasicSetReDecMode(uint32_t on);
uint32_t CallBasicSetH263PlusAuxEncFmt(uint32_t on);
uint32_t CallBasicSetVideoResizeMode(CALL_S_BASIC_CALL& call, uint32_t mode);
uint32_t CallBasicSetIFrameMethod(uint32_t method);
uint32_t CallBasicSetFluidControl(uint32_t on);
uint32_t CallBasicSetH460Type(uint32_t type);
uint32_t CallBasicSetKeepAliveParamOfH460Client(uint32_t call_id, uint32_t media_type, uint32_t direction,
                                                uint32_t time, uint32_t payload_type, const void* address);
uint32_t CallBasicSetReceiveMultiplexModeOfSendRtpEntry(uint32_t call_id, uint32_t media_type, uint32_t mode,
                                                        uint32_t id);

}  // namespace zan
