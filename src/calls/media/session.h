// A call's session in the media engine, and where its streams go.
#pragma once

#include "calls/call_record.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_records.h"

namespace zan {

uint32_t CallBasicCreateMediaSession(CALL_S_BASIC_CALL& call);
void CallBasicDeleteMediaSession(CALL_S_BASIC_CALL& call);
void close_session(CALL_S_BASIC_CALL& call);  // undoes its creation

// Address type: 0 IPv4, 1 IPv6.
uint32_t CallBasicGetLocalMediaAddr(uint32_t address_type, uint32_t media_type, media::MediaAddress* address);
// In: the address' type; out: the address and the ports to offer. Untouched when there is none.
uint32_t CallBasicGetRTPRecvPort(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction, uint32_t converged,
                                 PA_S_IP_ADDR* address, uint16_t* rtp_port, uint16_t* rtcp_port);
uint32_t CallBasicGetRTCPSendPort(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t direction, uint32_t converged,
                                  uint32_t address_type, uint16_t* rtcp_port);
// Where the sound goes; "" while it isn't known.
struct SoundAddresses {
    std::string local, remote;
};
SoundAddresses addresses_of(const CALL_S_BASIC_CALL& call);
void tell_media_address(const CALL_S_BASIC_CALL& call);  // to the client, with the engine's version
uint32_t CallBasicUpdateLocalSrtpKey(CALL_S_BASIC_CALL& call);
uint32_t CallBasicGetMultiSliceMode(const CALL_S_BASIC_CALL& call);

}  // namespace zan
