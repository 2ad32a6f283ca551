// The far end hands this side to somebody else, and tells how this side's own transfers went.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/end_call.h"
#include "calls/ending/hang_up.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/notices/system_notices.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/start_call.h"
#include "calls/request_results.h"
#include "calls/steps/service_blocks.h"
#include "calls/transfer/replace.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"
#include "events/conference_control.h"

namespace zan {

namespace {

Result refuse(uint32_t connection, Protocol protocol, uint32_t error) {
    logged(signalling::reject_transfer(connection, protocol));
    return error;
}

uint32_t aim_of(uint32_t transfer_type) {
    switch (transfer_type) {
        case transfer_blind:
            return aim_blind_transfer;
        case transfer_attended:
            return aim_attended_transfer;
        default:
            return aim_normal;
    }
}

// The call that the far end asks for, ready to be placed.
FoundCall prepare_call(const Call& call, const TransferInfo& request) {
    const FoundCall next = services::create_call(call.account, 0, call.line.id, nullptr);
    if (!next) {
        LOG_ERROR("CallServiceCreateCallID Error=0x%x", next.error);
        return next;
    }
    next->client_is_unaware = true;
    if (request.type == transfer_blind || request.type == transfer_attended) {
        next->is_replacing = true;
        next->replaced_call = call.id;
    }
    const std::string number(text_of(request.destination.number));
    const uint32_t result = remember_callee(*next, call.type, aim_of(request.type), number.c_str());
    next->media.capabilities = call.media.capabilities;
    if (result == 0) return next;
    destroy_call(*next);
    return {nullptr, result};
}

struct TransferAnswer {
    PendingRequest request;
    uint32_t (*take)(Call& call, uint32_t result);
};
constexpr TransferAnswer answers[] = {
    {pending_blind_transfer, services::on_blind_transfer_result},
    {pending_attended_transfer, services::on_attended_transfer_result},
    {pending_mobile_extend, services::on_mobile_extend_result},
    {pending_transfer_to_conference, services::on_transfer_to_conference_result},
    {pending_join_conference,
     [](Call& call, uint32_t result) { return services::tell_transferred_to_conference(0, call.id, result); }},
};

}  // namespace

uint32_t on_transfer_request(Call& call, const TransferInfo* request) {
    const uint32_t call_id = call.id;
    if (!request) {
        LOG_ERROR("Transfer req param invalid!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t connection = call.connection;
    const Protocol protocol = call.protocol;
    if (call.state != CALL_E_CALL_STATE_LIVE) return refuse(connection, protocol, refuse_in_state(call));
    CallService* running = nullptr;
    if (service_is_running(&running)) {
        LOG_ERROR("Call Service Running!");
        return refuse(connection, protocol, CALL_E_ERR_OPERATION_ERROR);
    }
    if (call.pending != pending_none) return refuse(connection, protocol, refuse_while_waiting(call));
    if (const uint32_t result = signalling::accept_transfer(connection, protocol)) {
        LOG_ERROR("PA_CallTransferAccept Error=0x%x!", result);
        return refuse(connection, protocol, CALL_E_ERR_OPERATION_ERROR);
    }
    const FoundCall next = prepare_call(call, *request);
    if (!next) return refuse(connection, protocol, next.error);
    const uint32_t new_call = next->id;
    if (config::refer_ends_call(0) == 1) {
        LOG_INFO("Begin send refer msg");
        tell(events::refer_notify, call_id);
        logged(end_call(call));
    }
    if (const uint32_t result = services::place_replacing_call(call_id, new_call)) {
        LOG_ERROR("CallServiceStartReplaceCall Error=0x%x!", result);
        if (find_call(new_call)) logged(end_call(*next));
        return find_call(call_id) ? refuse(connection, protocol, result) : Result{result};
    }
    // The line now belongs to the new call.
    if (find_call(call_id)) call.line.id = no_id;
    return 0;
}

uint32_t on_transfer_result(Call& call, uint32_t, uint32_t result) {
    if (!call.connected()) return refuse_in_state(call);
    const uint32_t call_id = call.id;
    const bool parked = call.parked;
    uint32_t answer = 0;
    for (const TransferAnswer& one : answers) {
        if (one.request != call.pending) continue;
        call.pending = pending_none;
        answer = one.take(call, result);
        break;
    }
    if (!parked) return answer;
    if (find_call(call_id)) call.parked = false;
    if (!result) logged(services::on_parked(call));
    return answer;
}

uint32_t on_transfer_accepted(Call& call) {
    if (!call.connected()) return refuse_in_state(call);
    if (call.pending != pending_blind_transfer) return 0;
    if (conference_control_is_on() && is_call_to_conference(call.id))
        return conference_control::tell(conference_control::Notice::transfer_result, call.id);
    return services::on_blind_transfer_accepted(call);
}

// Its place has been taken by another call.
uint32_t on_replaced_by_other(Call& call) { return hang_up_later(call.id); }

uint32_t on_replaced(Call& call) { return on_replaced_by_other(call); }

}  // namespace zan
