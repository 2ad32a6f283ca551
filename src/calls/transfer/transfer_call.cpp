/*
 * Sends the requests that hand a far end to somebody else. The public functions check the state of
 * the call and choose type, destination and replaced connection; refer then sends the request and
 * notes it in call.pending. That note stays until the result arrives, and it is what makes a
 * repeated request harmless and a different one refused. A blind transfer takes a detour through
 * its stage, whose row here leads back to refer.
 */
#include "calls/transfer/transfer_call.h"

#include <utility>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/ending/end_call.h"
#include "calls/outgoing/call_setup.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

// Asks the far end of a call to place another one. A second request of the same kind is the first one.
Result refer(Call& call, Pending kind, TransferType type, const std::string& number,
             uint32_t replaced_connection = no_id) {
    // Only the kind is compared, not the number: a caller to whom another destination matters has
    // to check that beforehand.
    if (call.pending == kind) return 0;
    if (!can_be_sent_on(call)) return refuse_while_waiting(call);
    TransferInfo transfer;
    transfer.type = type;
    transfer.replaced_connection = replaced_connection;
    copy_text(transfer.destination.number, number);
    transfer.destination.aim = aim_of_text(number.c_str());
    const uint32_t result = signalling::transfer_connection(call.connection, call.protocol, &transfer);
    if (result)
        LOG_ERROR("Transfer Call Failed, type:%u Error=0x%x!", as_number(type), result);
    else
        call.asked_before = std::exchange(call.pending, kind);
    return result;
}

}  // namespace

bool can_be_sent_on(const Call& call) {
    switch (call.pending) {
        case Pending::none:
        case Pending::modify:
        case Pending::add_video:
        case Pending::remove_video:
            return true;
        case Pending::hold:
            return call.state == CallState::held;  // and only has to be told
        default:
            return false;
    }
}

Result blind_transfer_call(Call& call, const char* number) {
    if (!number || !*number) {
        LOG_ERROR("Invalid param, pszCallNum not right, callID:0x%x", call.id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!call.connected()) return refuse_in_state(call);
    if (call.pending == Pending::blind_transfer) return 0;
    if (!can_be_sent_on(call)) return refuse_while_waiting(call);
    // Checked before the stage is run, so that its rows are reached only by a call that can be
    // sent on. The number is passed through to them.
    return run_stage(call, CallStage::blind_transfer, number);
}

static Result blind_transfer_ordinary_call(Call& call, const char* number) {
    if (!number) {
        LOG_ERROR("Invalid param, pszCallNum NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return refer(call, Pending::blind_transfer, TransferType::blind, number);
}

Result attended_transfer_call(Call& call, const Call& target) {
    if (call.state != CallState::held) return refuse_in_state(call);
    if (!target.connected() && target.state != CallState::outgoing) return refuse_in_state(target);
    // A repeated request ends here, before the target could be hung up a second time.
    if (call.pending == Pending::attended_transfer) return 0;
    // Whoever still rings can't be taken over: that call makes room, and the far end calls him itself.
    const bool rings = target.state == CallState::outgoing;
    const uint32_t result = refer(call, Pending::attended_transfer, TransferType::attended, target.remote.number,
                                  rings ? no_id : target.connection);
    if (result) return result;
    // Only after the request has gone out; if it fails, the user keeps the ringing call.
    if (rings) hang_up_later(target.id);
    return 0;
}

Result transfer_call_to_conference(Call& call, const Call& conference) {
    // The connection of the conference travels in the field that an attended transfer uses for the
    // call to be replaced.
    return refer(call, Pending::join_conference, TransferType::from_conference, conference.remote.number,
                 conference.connection);
}

Result transfer_call_to_server_conference(Call& call, const char* conference) {
    if (!call.connected()) return refuse_in_state(call);
    return refer(call, Pending::transfer_to_conference, TransferType::to_conference, conference);
}

Result extend_call_to_mobile(Call& call, const char* number) {
    if (!number || !*number) {
        LOG_ERROR("Mobile Extend Param Error=0x%x!", CALL_E_ERR_PARAM_ERROR);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!call.connected()) return refuse_in_state(call);
    // Starts out empty, and a failure to read the setting is only logged, so the extension can go
    // on without a prefix. With the prefix *12, the number 5550 becomes *125550.
    char prefix[32] = "";
    logged(config::get(CALL_D_CFG_REFERTO_EXTENSION_PREFX, prefix, sizeof prefix));
    const std::string target = std::string(text_of(prefix)) + number;
    // A text as long as the field is refused as well, since the closing zero needs the last place.
    if (target.size() >= sizeof(CallDestination::number)) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t result = refer(call, Pending::mobile_extend, TransferType::mobile, target);
    // Callers see only two failures from the request: an operation error is passed on, and
    // whatever else went wrong, a refusal by refer included, becomes an execute error.
    if (result == 0 || result == CALL_E_ERR_OPERATION_ERROR) return result;
    return CALL_E_ERR_SIPC_EXECUTE_ERROR;
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::blind_transfer, always, in_stage<blind_transfer_ordinary_call>, stop},
};

constinit const StageTable transfer_stages = rows;

}  // namespace zan
