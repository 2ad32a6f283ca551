// The far end hands this side to somebody else.
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/call_table.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "calls/outgoing/call_setup.h"
#include "calls/outgoing/start_call.h"
#include "calls/stage_rows.h"
#include "calls/stage_tables.h"
#include "calls/stages.h"
#include "calls/steps/operations.h"
#include "calls/transfer/replace.h"
#include "calls/transfer/transfer_call.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/calls.h"

namespace zan {

namespace {

Result refuse(uint32_t connection, Protocol protocol, uint32_t error) {
    logged(signalling::reject_transfer(connection, protocol));
    return error;
}

CallAim aim_of(TransferType type) {
    switch (type) {
        case TransferType::blind:
            return CallAim::blind_transfer;
        case TransferType::attended:
            return CallAim::attended_transfer;
        default:
            return CallAim::normal;
    }
}

// A call for help stays where it is. Elsewhere only whom the user talks with may take him along.
Result agree_to_transfer(const Call& call) {
    if (call.state != CallState::live || call.emergency || !is_talked_in(call)) return refuse_in_state(call);
    if (running_operation()) {
        LOG_ERROR("Call Service Running!");
        return CALL_E_ERR_OPERATION_ERROR;
    }
    if (!can_be_sent_on(call)) return refuse_while_waiting(call);
    if (const uint32_t result = signalling::accept_transfer(call.connection, call.protocol)) {
        LOG_ERROR("PA_CallTransferAccept Error=0x%x!", result);
        return CALL_E_ERR_OPERATION_ERROR;
    }
    return 0;
}

// The call that the far end asks for, ready to be placed.
FoundCall prepare_call(const Call& call, const TransferInfo& request) {
    if (const uint32_t refused = refuse_second_call(call.account)) return {nullptr, refused};
    const FoundCall next = open_call(call.account);
    if (!next) {
        LOG_ERROR("CallServiceCreateCallID Error=0x%x", next.error);
        return next;
    }
    next->line.id = call.line.id;
    next->client_is_unaware = true;
    next->joins_local_conference = is_in_local_conference(call);
    logged(run_stage(*next, CallStage::created));
    next->sent_to = text_of(request.destination.number);
    const CallType type = call.belongs_with_pictures() ? CallType::video : CallType::audio;
    const uint32_t result = remember_callee(*next, type, aim_of(request.type), request.party);
    next->media.capabilities = call.media.capabilities;
    take_over_mutes(call, *next);
    if (result == 0) return next;
    destroy_call(*next);
    return {nullptr, result};
}

}  // namespace

Result on_transfer_request(Call& call, const TransferInfo& request) {
    const uint32_t call_id = call.id;
    const uint32_t connection = call.connection;
    const Protocol protocol = call.protocol;
    if (const Result refused = agree_to_transfer(call)) return refuse(connection, protocol, refused);
    const FoundCall next = prepare_call(call, request);
    if (!next) return refuse(connection, protocol, next.error);
    const uint32_t new_call = next->id;
    if (config::refer_ends_call(main_account)) {
        LOG_INFO("Begin send refer msg");
        tell(events::refer_notify, call_id);
        logged(end_call(call));
    }
    // Not before: it isn't the user who has hung up.
    if (request.type == TransferType::blind || request.type == TransferType::attended) {
        next->is_replacing = true;
        next->replaced_call = call_id;
    }
    if (const uint32_t result = for_call<call_out>(new_call)) {
        LOG_ERROR("CallServiceStartReplaceCall Error=0x%x!", result);
        if (find_call(new_call)) logged(end_call(*next));
        return result;
    }
    // The line now belongs to the new call.
    if (find_call(call_id)) call.line.id = no_id;
    return 0;
}

// Its place has been taken by another call.
void on_replaced_by_other(Call& call) { hang_up_later(call.id); }

// Whoever asked for a call that never went out still waits for news of it.
static void refuse_unplaced_call(Call& call) {
    if (const Call* referrer = call.client_is_unaware ? find_call(call.replaced_call) : nullptr)
        logged(signalling::reject_transfer(referrer->connection, referrer->protocol));
}

// Whoever hangs up has had enough of the call, and of the one that its far end has asked for. Whom the far end takes
// back stays with it, though somebody may answer there after all.
static void end_unanswered_successor(Call& call) {
    const Call* next = first_call([&](const Call& other) {
        return other.is_replacing && !other.is_incoming && other.replaced_call == call.id && !other.connected();
    });
    if (next) hang_up_later(next->id);
}

using namespace stage_rows;
constexpr StageRow rows[] = {
    {CallStage::end, always, in_stage<end_unanswered_successor>, next},
    {CallStage::end, always, in_stage<refuse_unplaced_call>, next},
    {CallStage::resumed_by_peer, always, in_stage<end_unanswered_successor>, next},
};

constinit const StageTable peer_transfer_stages = rows;

}  // namespace zan
