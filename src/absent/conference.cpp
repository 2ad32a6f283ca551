// What is true while no conference server is spoken to: there is no conference, and no call belongs to one.

#include "absent/conference.h"

#include "zan_call/errors.h"

namespace zan {

uint32_t start_server_conferences() { return 0; }
void stop_server_conferences() {}

uint32_t on_incoming_conference(uint32_t, const ConnectionInfo*) { return 0; }
uint32_t on_conference_call_ended(uint32_t, const CallEndInfo*) { return 0; }
uint32_t get_awaited_conference_call(const ConnectionInfo*, uint32_t*) { return CALL_E_ERR_CONFID_NOEXIST; }

uint32_t call_of_conference(uint32_t) { return 0xFFFFFFFF; }
const char* chairman_of_conference(uint32_t) { return ""; }
uint32_t conference_beside_call(uint32_t) { return 0; }
uint32_t on_call_beside_conference_connected(uint32_t) { return CALL_E_ERR_CONFID_NOEXIST; }
uint32_t on_call_beside_conference_ended(uint32_t) { return CALL_E_ERR_CONFID_NOEXIST; }
uint32_t end_server_conferences(uint32_t) { return 0; }

}  // namespace zan
