/*
 * Passes conference control messages on in both directions without reading them. Outgoing ones
 * take the SIP or the H.323 way by the call's protocol; incoming data goes to conference_control,
 * and changes of state become events with the call's id.
 */
#include "calls/presentation/conference_control_relay.h"

#include "adapters/protocol/h323_operations.h"
#include "calls/call_record.h"
#include "common/log.h"
#include "events/conference_control.h"
#include "events/presentation.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

Result send_conference_control(Call& call, std::span<const std::byte> message) {
    const Result result = call.protocol == Protocol::sip
                              ? sip::send_conference_control(call.connection, message)
                              : Result(signalling::send_conference_message(call.connection, message));
    // Whatever went wrong, and for H.323 as well, the caller gets this one code; the result itself
    // goes to logged() only.
    return logged("ZAN_BFCP_SendConfCtrlMsg", result) ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

void on_conference_control_data(uint32_t call_id, std::span<const std::byte> message) {
    conference_control::hand_on(conference_control::Relayed::over_bfcp, {call_id}, message);
}

void on_conference_control_possible(Call& call, bool possible) {
    // For a call without video the answer is no, whatever `possible` says.
    tell(events::conference_control_possible, call.id, possible && call.is_video());
}

void on_floor_control_restarted(uint32_t call_id, bool restarted) {
    LOG_INFO("CALL_BFCPReinitNotify:ulCallID[%u], bIsBFCPReinited:[%u]", call_id, restarted);
    tell(events::floor_control_restarted, call_id);
}

}  // namespace zan
