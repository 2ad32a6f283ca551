// H.323: a library of somebody else's speaks it, where it is installed. Without one, all this answers an error.
//
// For the call thread. A result is 0, 1 without a stack, or the stack's own code. What a peer or gatekeeper answers
// arrives later as one of the SignallingEvents. Rates are kbit/s.
#pragma once

#include <span>

#include "common/result.h"
#include "common/stream_offer.h"
#include "platform/h323/stack.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

class TextPage;

namespace h323 {

// ---- Start and stop
Result start();  // loads the library
void stop();

// The stack's own commands, for whoever looks for a fault; what it says goes onto the page.
Result run_debug_command(uint32_t command, std::span<const char* const> arguments, TextPage& page);

// Either may be null.
Result get_registration_state(uint32_t account, RegistrationState* state, uint32_t* sub_state);

// ---- Calls
Result create_connection(uint32_t call, uint32_t account, uint32_t* connection);
Result set_call_of_connection(uint32_t connection, uint32_t call);
Result set_offered_capabilities(uint32_t connection, const MediaOffer& offer, bool new_srtp_key);
Result start_connection(uint32_t connection, const CallDestination* destination);
Result answer_connection(uint32_t connection, uint32_t call);
Result hang_up(uint32_t connection, const Refusal& refusal);

Result modify_connection(uint32_t connection, CallChange change);
Result answer_modification(uint32_t connection);  // with what this side offers by now
Result request_key_frame(uint32_t connection, uint32_t media_type);
Result open_presentation_channel(uint32_t connection, uint32_t bandwidth);

}  // namespace h323

}  // namespace zan
