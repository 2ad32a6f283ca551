// Conferences that a server holds.
#pragma once

#include <cstdint>

#include "calls/stage_arguments.h"

namespace zan {

struct CALL_S_CONF_DATA;

// Start and stop of the service.
uint32_t CallConfInitServerConf();
void CallConfUnInitServerConf();

// A call that belongs to a conference, at the stages of its life.
uint32_t CallConfIsIncomingConf(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);
uint32_t CallConfOnEndConfCall(uint32_t call_id, const PA_S_CALL_END_INFO* end);

// 0 with the waiting call's id when an incoming call answers a conference that this client is creating.
uint32_t CallConfGetIncommingConfCallType(const PA_S_CONNECTION_INFO* caller, uint32_t* call_id);

uint32_t CallConfGetCallID(uint32_t conference_id);
const char* CallConfGetChairmanNumber(uint32_t conference_id);  // "": there is none
uint32_t CallConfOfP2PCall(uint32_t call_id);                   // the conference that the call runs beside; 0: none
uint32_t CallConfP2PConnected(uint32_t conference_id);
uint32_t CallConfP2PHangup(uint32_t conference_id);

// Ends the conferences that this client chairs and leaves the others.
uint32_t CallConfEndAllServerConf(uint32_t wait);

}  // namespace zan
