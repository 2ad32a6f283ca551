#include "calls/presentation/conference_control_relay.h"

#include "calls/call_record.h"
#include "common/log.h"
#include "events/conference_control.h"
#include "events/presentation.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

using conference_control::hand_on, conference_control::Relayed;

Result send_conference_control(Call& call, std::span<const std::byte> message) {
    if (call.protocol != protocol_sip) return CALL_E_ERR_PARAM_ERROR;
    return logged("ZAN_BFCP_SendConfCtrlMsg", sip::send_conference_control(call.connection, message))
               ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR}
               : 0;
}

uint32_t on_conference_control_data(uint32_t call_id, std::span<const std::byte> message) {
    return logged("CallBasicOnConfCtrlDataRecving", hand_on(Relayed::over_bfcp, {call_id}, message));
}

uint32_t on_conference_control_possible(Call& call, uint32_t possible) {
    return tell(events::conference_control_possible, call.id, possible && call.is_video());
}

uint32_t on_floor_control_restarted(uint32_t call_id, uint32_t restarted) {
    LOG_INFO("CALL_BFCPReinitNotify:ulCallID[%u], bIsBFCPReinited:[%u]", call_id, restarted);
    return tell(events::floor_control_restarted, call_id);
}

uint32_t on_conference_file_wanted(std::span<const std::byte> information) {
    return logged("CALL_NotifyConfCtrlGetFtpInfo", hand_on(Relayed::file_wanted, {}, information));
}

uint32_t on_conference_command(std::span<const std::byte> command) {
    return logged("CallBasicOnConfCtrlNsH245Command", hand_on(Relayed::command, {}, command));
}

uint32_t on_conference_indication(uint32_t first, uint32_t second, uint32_t third) {
    return logged("CallBasicOnConfCtrlH245Indication", hand_on(Relayed::indication, {first, second, third}));
}

uint32_t on_conference_request(uint32_t first, uint32_t second, uint32_t third) {
    return logged("CallBasicOnConfCtrlRequest", hand_on(Relayed::request, {first, second, third}));
}

uint32_t on_conference_response(uint32_t first, uint32_t second, uint32_t third) {
    return logged("CallBasicOnConfCtrlResponse", hand_on(Relayed::response, {first, second, third}));
}

}  // namespace zan
