// Conferences that a server holds.
#pragma once

#include <cstdint>

#include "calls/stage_arguments.h"

namespace zan {

struct ConferenceData;

// Start and stop of the service.
uint32_t start_server_conferences();
void stop_server_conferences();

// A call that belongs to a conference, at the stages of its life.
uint32_t on_incoming_conference(uint32_t call_id, const ConnectionInfo* caller);
uint32_t on_conference_call_ended(uint32_t call_id, const CallEndInfo* end);

// 0 with the waiting call's id when an incoming call answers a conference that this client is creating.
uint32_t get_awaited_conference_call(const ConnectionInfo* caller, uint32_t* call_id);

uint32_t call_of_conference(uint32_t conference_id);
const char* chairman_of_conference(uint32_t conference_id);  // "": there is none
uint32_t conference_beside_call(uint32_t call_id);           // the conference that the call runs beside; 0: none
uint32_t on_call_beside_conference_connected(uint32_t conference_id);
uint32_t on_call_beside_conference_ended(uint32_t conference_id);

// Ends the conferences that this client chairs and leaves the others.
uint32_t end_server_conferences(uint32_t wait);

}  // namespace zan
