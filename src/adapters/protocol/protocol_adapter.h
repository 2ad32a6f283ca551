// Where a call or an account may belong to either signalling stack: the caller names its protocol. What only SIP knows
// stands in platform/sip/sip_api.h.
//
// For the call thread. A result is 0, the stack's own code, or 1 for a protocol or stack that can't do it. What a peer
// or server answers comes later, through platform/signalling/signalling_events.h.
#pragma once

#include "adapters/protocol/h323_operations.h"
#include "common/result.h"
#include "platform/sip/sip_api.h"

namespace zan {

constexpr Result refused = 1;

namespace signalling {

// ---- Accounts

// Type, H.323 only: 0 automatic, 1 by the user.
Result register_line(uint32_t account, Protocol protocol, uint32_t type);
Result unregister_line(uint32_t account, Protocol protocol, bool force);

// The sub-state is the H.323 stack's; either output may be null.
Result get_registration_state(uint32_t account, Protocol protocol, RegistrationState* state, uint32_t* sub_state);
// Room for 10 addresses.
Result get_addresses(uint32_t account, Protocol protocol, IpAddress* addresses, uint32_t* count);

// ---- A call, from its connection to its end

Result create_connection(uint32_t call, uint32_t account, Protocol protocol, uint32_t* connection);
void set_call_of_connection(Protocol protocol, uint32_t connection, uint32_t call);
// `new_srtp_key`: whatever is encrypted from now on has another key.
Result set_offered_capabilities(uint32_t connection, Protocol protocol, const MediaOffer& offer, bool new_srtp_key);
Result start_connection(uint32_t connection, Protocol protocol, const CallDestination* destination);

Result alert_connection(uint32_t connection, Protocol protocol, uint32_t call, bool queued, const char* text);
Result answer_connection(uint32_t connection, Protocol protocol, uint32_t call);
Result divert_connection(uint32_t connection, Protocol protocol, const char* number, DivertReason why);

Result modify_connection(uint32_t connection, Protocol protocol, CallChange change);
Result accept_modification(uint32_t connection, Protocol protocol);
Result reject_modification(uint32_t connection, Protocol protocol, uint32_t reason);
Result transfer_connection(uint32_t connection, Protocol protocol, const TransferInfo* transfer);
Result accept_transfer(uint32_t connection, Protocol protocol);
Result reject_transfer(uint32_t connection, Protocol protocol);
Result record_connection(uint32_t connection, Protocol protocol, bool stop);
// In whatever state the call is. A caller who still waits for an answer gets `refusal`.
Result end_connection(uint32_t connection, Protocol protocol, const Refusal& refusal = {});

Result open_channels(uint32_t connection, Protocol protocol);
void close_channels(uint32_t connection, Protocol protocol);
Result request_key_frame(uint32_t connection, Protocol protocol, media::MediaType media_type);
Result tell_sound_channel_active(uint32_t connection, Protocol protocol, bool microphone_on);

Result get_non_standard_capabilities(uint32_t connection, Protocol protocol, NonStandardCapabilities* capabilities);
// Why a call without common media ended.
void get_failed_negotiation_reason(uint32_t error, CallEndInfo* reason);

// ---- The right to present

Result request_presentation_token(uint32_t connection, Protocol protocol, uint32_t request);  // 0 gives it back
Result answer_presentation_request(uint32_t connection, Protocol protocol, bool granted);
Result tell_presentation_owner(uint32_t connection, Protocol protocol, uint8_t m, uint8_t t);  // SIP tells it by itself
Result open_presentation_channel(uint32_t connection, Protocol protocol, uint32_t bandwidth);  // to send, kbit/s
Result close_presentation_channel(uint32_t connection, Protocol protocol);

}  // namespace signalling

}  // namespace zan
