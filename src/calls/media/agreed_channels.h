// The signalling opens and closes the channels that carry a call.
#pragma once

#include "calls/call_record.h"
#include "platform/media/media_api.h"

namespace zan {

// The signalling wants them opened or closed as a whole ...
uint32_t CallBasicOnOpenChannel(CALL_S_BASIC_CALL& call);
uint32_t CallBasicOnCloseChannel(CALL_S_BASIC_CALL& call);
// ... and then reports each one. Media types and directions are those of media::ChannelRecord.
uint32_t CallBasicOnLogicChanOpened(CALL_S_BASIC_CALL& call, const media::ChannelRecord* channel);
uint32_t CallBasicOnLogicChanUpdated(CALL_S_BASIC_CALL& call, const media::ChannelRecord* channel);
uint32_t CallBasicOnLogicChanClosed(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction,
                                    uint32_t stop_only);
uint32_t CallBasicOnChanActive(uint32_t call_id, uint8_t media_type, uint32_t active);
uint32_t CallBasicCheckMediaChanParamsChange(CALL_S_BASIC_CALL& call,
                                             const media::ChannelRecord* channel);  // 1: reopen it
uint32_t CallBasicOnCryptoUpdated(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction, uint32_t word,
                                  const media::CryptoRecord* crypto);
uint32_t CallBasicOnChanRxParamInd(CALL_S_BASIC_CALL& call, uint32_t word, const void* data);
uint32_t CallBasicOnAntilossCapNotify(CALL_S_BASIC_CALL& call, uint32_t stream_type, uint32_t direction,
                                      uint32_t method);
uint32_t CallBasicOnSetMultiplexMode(uint32_t call_id);

// Sets up a member of the local conference: mixed with the others, muted as it was.
uint32_t CallBasicSetAudioChanMix(CALL_S_BASIC_CALL& call);

}  // namespace zan
