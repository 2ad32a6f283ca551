/*
 * Sends each call operation to the SIP or the H.323 stack, as the protocol argument says. Two
 * helpers make most of the choices: by_protocol for what both stacks can do, sip_only for what
 * only SIP can. Where the stacks want different arguments or opposite flags, the method picks the
 * H.323 way itself and leaves the rest to sip_only. A protocol that is neither is refused, except
 * where a method answers 0 because nothing needs doing.
 */
#include "adapters/protocol/protocol_adapter.h"

#include "platform/h323/h323_api.h"

namespace zan::signalling {

namespace {

// Both operations are compiled with the same arguments in the same order, so a pair whose
// parameters differ can't go through here. The H.323 operation is taken by reference and called
// only for H.323.
template <typename H323Operation, typename SipOperation, typename... Arguments>
Result by_protocol(Protocol protocol, const H323Operation& h323_operation, const SipOperation& sip_operation,
                   const Arguments&... arguments) {
    if (protocol == Protocol::sip) return sip_operation(arguments...);
    return protocol == Protocol::h323 ? h323_operation(arguments...) : refused;
}

// H.323 has nothing of the kind.
template <typename SipOperation, typename... Arguments>
Result sip_only(Protocol protocol, SipOperation sip_operation, const Arguments&... arguments) {
    // H.323 and unknown protocols both end in a refusal. A method that has an H.323 way must
    // therefore take it before it gets here.
    return protocol == Protocol::sip ? sip_operation(arguments...) : refused;
}

}  // namespace

Result register_line(uint32_t account, Protocol protocol, uint32_t type) {
    // The type matters to H.323 alone; SIP registers by account.
    if (protocol == Protocol::h323) return h323::stack.H323C_Register(account, type);
    return sip_only(protocol, sip::register_line, account);
}

Result unregister_line(uint32_t account, Protocol protocol, bool force) {
    return by_protocol(protocol, h323::stack.H323C_UnRegister, sip::unregister_line, account, force);
}

Result get_registration_state(uint32_t account, Protocol protocol, RegistrationState* state, uint32_t* sub_state) {
    if (protocol == Protocol::h323) return h323::get_registration_state(account, state, sub_state);
    // SIP gets null in place of the sub-state, so the caller's variable keeps its old value. Set
    // it beforehand if it is read afterwards.
    return sip_only(protocol, sip::get_registration_state, account, state, nullptr);
}

Result get_addresses(uint32_t account, Protocol protocol, IpAddress* addresses, uint32_t* count) {
    // Both pointers are needed. The count is then set to 0 before a stack is asked, so a refused
    // protocol leaves an empty list.
    if (!addresses || !count) return refused;
    *count = 0;
    if (protocol == Protocol::h323) return h323::stack.H323C_GetRegServerAddress(addresses, count);
    return sip_only(protocol, sip::get_server_addresses, account, addresses, count);
}

Result create_connection(uint32_t call, uint32_t account, Protocol protocol, uint32_t* connection) {
    // The call comes first and the connection is an output, unlike most methods here, which take
    // the connection first.
    return by_protocol(protocol, h323::create_connection, sip::create_connection, call, account, connection);
}

void set_call_of_connection(Protocol protocol, uint32_t connection, uint32_t call) {
    // There is no result to return, so the outcome goes to logged() instead.
    logged(by_protocol(protocol, h323::set_call_of_connection, sip::set_call_of_connection, connection, call));
}

Result set_offered_capabilities(uint32_t connection, Protocol protocol, const MediaOffer& offer, bool new_srtp_key) {
    // For H.323 the offer set here also decides how a later modification is answered, so it has to
    // come before accept_modification or reject_modification.
    return by_protocol(protocol, h323::set_offered_capabilities, sip::set_offered_capabilities, connection, offer,
                       new_srtp_key);
}

Result start_connection(uint32_t connection, Protocol protocol, const CallDestination* destination) {
    return by_protocol(protocol, h323::start_connection, sip::start_connection, connection, destination);
}

Result end_connection(uint32_t connection, Protocol protocol, const Refusal& refusal) {
    return by_protocol(protocol, h323::hang_up, sip::hang_up, connection, refusal);
}

Result alert_connection(uint32_t connection, Protocol protocol, uint32_t call, bool queued, const char* text) {
    // Alerting is left out for anything but SIP and counts as done, so a caller that checks the
    // result goes on with the call.
    return protocol == Protocol::sip ? sip::alert_connection(connection, call, queued, text) : 0;
}

Result answer_connection(uint32_t connection, Protocol protocol, uint32_t call) {
    // The connection goes first here, although alert_connection and this method both take the call
    // after the protocol.
    return by_protocol(protocol, h323::answer_connection, sip::answer_connection, connection, call);
}

Result divert_connection(uint32_t connection, Protocol protocol, const char* number, DivertReason why) {
    return sip_only(protocol, sip::divert_connection, connection, number, why);
}

Result modify_connection(uint32_t connection, Protocol protocol, CallChange change) {
    return by_protocol(protocol, h323::modify_connection, sip::modify_connection, connection, change);
}

Result accept_modification(uint32_t connection, Protocol protocol) {
    // H.323 has one answer for yes and no; the capabilities offered before make the difference.
    return by_protocol(protocol, h323::answer_modification, sip::accept_modification, connection);
}

Result reject_modification(uint32_t connection, Protocol protocol, uint32_t reason) {
    // What this side offers by now says no.
    if (protocol == Protocol::h323) return h323::answer_modification(connection);
    return sip_only(protocol, sip::reject_modification, connection, reason);
}

Result transfer_connection(uint32_t connection, Protocol protocol, const TransferInfo* transfer) {
    return sip_only(protocol, sip::transfer_connection, connection, transfer);
}

Result accept_transfer(uint32_t connection, Protocol protocol) {
    return sip_only(protocol, sip::accept_transfer, connection);
}

Result reject_transfer(uint32_t connection, Protocol protocol) {
    return sip_only(protocol, sip::reject_transfer, connection);
}

Result record_connection(uint32_t connection, Protocol protocol, bool stop) {
    return sip_only(protocol, sip::record_connection, connection, stop);
}

Result open_channels(uint32_t connection, Protocol protocol) {
    // Protocols beyond H.323 have no channels to open here and answer 0. Without this line
    // by_protocol would refuse them.
    if (protocol > Protocol::h323) return 0;
    return by_protocol(protocol, h323::stack.H323C_OpenChan, sip::open_channels, connection);
}

void close_channels(uint32_t connection, Protocol protocol) {
    // Nothing is done for H.323, and the caller gets no result either way.
    if (protocol == Protocol::sip) sip::close_channels(connection);
}

Result request_key_frame(uint32_t connection, Protocol protocol, media::MediaType media_type) {
    return by_protocol(protocol, h323::request_key_frame, sip::request_key_frame, connection, media_type);
}

Result tell_sound_channel_active(uint32_t connection, Protocol protocol, bool microphone_on) {
    // Answers 0 for the same protocols as open_channels, before by_protocol could refuse them.
    if (protocol > Protocol::h323) return 0;
    return by_protocol(protocol, h323::stack.H323C_SendAudioChanActiveInd, sip::send_microphone_mute_state, connection,
                       microphone_on);
}

Result answer_presentation_request(uint32_t connection, Protocol protocol, bool granted) {
    // The H.323 entry takes a flag for refusal, so the sense is turned round: granted true is sent
    // as false. SIP takes it as it is.
    if (protocol == Protocol::h323) return h323::stack.H323C_SendAuxVideoTokenRsp(connection, !granted);
    return sip_only(protocol, sip::answer_presentation_request, connection, granted);
}

Result tell_presentation_owner(uint32_t connection, Protocol protocol, uint8_t m, uint8_t t) {
    // Only H.323 sends this; for every other protocol it counts as done. m and t go to the stack
    // unchanged.
    return protocol == Protocol::h323 ? h323::stack.H323C_SendAuxVideoTokenInd(connection, m, t) : 0;
}

Result open_presentation_channel(uint32_t connection, Protocol protocol, uint32_t bandwidth) {
    return by_protocol(protocol, h323::open_presentation_channel, sip::open_presentation_channel, connection,
                       bandwidth);
}

Result close_presentation_channel(uint32_t connection, Protocol protocol) {
    return by_protocol(protocol, h323::stack.H323C_CloseAuxChan, sip::close_presentation_channel, connection);
}

Result request_presentation_token(uint32_t connection, Protocol protocol, uint32_t request) {
    if (protocol == Protocol::h323) return h323::stack.H323C_SendAuxVideoTokenReq(connection, request);
    // SIP has two operations where H.323 has one with a number: non-zero asks for the token, zero
    // gives it back. Both must have the same signature for this choice to compile.
    return sip_only(protocol, request ? sip::request_presentation_token : sip::release_presentation_token, connection);
}

Result get_non_standard_capabilities(uint32_t connection, Protocol protocol, NonStandardCapabilities* capabilities) {
    // Null is refused first; then the record is cleared, so old contents don't outlive a refusal.
    if (!capabilities) return refused;
    *capabilities = {};
    if (protocol == Protocol::h323) return h323::stack.H323C_GetCommNonStdCap(connection, capabilities);
    // Despite the different name, the SIP side fills the same record as the H.323 entry above.
    return sip_only(protocol, sip::get_repairs, connection, capabilities);
}

void get_failed_negotiation_reason(uint32_t error, CallEndInfo* reason) {
    if (!reason) return;
    // Two outcomes only: no common media gives 823 with detail 5, and any other error, 0 included,
    // gives 488 with detail 0. Other fields of the record aren't touched.
    const bool no_common_media = error == sip::no_common_media;
    reason->reason = no_common_media ? 823 : 488;
    reason->detail = no_common_media ? 5 : 0;
}

}  // namespace zan::signalling
