#include "calls/transfer/transfer_call.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "zan_call/config_ids.h"

namespace zan {
namespace {

// Asks the far end of a call to place another one. A second request of the same kind is the first one.
uint32_t refer(CALL_S_BASIC_CALL& call, PendingRequest kind, SipTransferType type, const std::string& number,
               uint32_t account, uint32_t replaced_connection = no_id) {
    if (call.enPendingReqType == kind) return 0;
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    PA_S_TRANSFER_INFO transfer;
    transfer.enTrsfType = type;
    transfer.ulReplacedId = replaced_connection;
    copy_text(transfer.stDstInfo.aszDstNum, number);
    const uint32_t result = PA_CallTransfer(call.ulConnectionId, call.enProtocol, account, &transfer);
    if (result)
        LOG_ERROR("Transfer Call Failed, type:%u Error=0x%x!", type, result);
    else
        call.enPendingReqType = kind;
    return result;
}

}  // namespace

uint32_t CallBasicBldTransferCall(CALL_S_BASIC_CALL& call, const char* number) {
    if (!number || !*number) {
        LOG_ERROR("Invalid param, pszCallNum not right, callID:0x%x", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!call.connected()) return refuse_in_state(call);
    if (call.enPendingReqType == pending_blind_transfer) return 0;
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    return run_stage(call, CallStage::blind_transfer, number);
}

static uint32_t CallBasicBldTransferInviteCall(CALL_S_BASIC_CALL& call, const char* number) {
    if (!number) {
        LOG_ERROR("Invalid param, pszCallNum NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return refer(call, pending_blind_transfer, transfer_blind, number, call.account);
}

uint32_t CallBasicAtdTransferCall(CALL_S_BASIC_CALL& call, const CALL_S_BASIC_CALL& target) {
    if (call.enCallState != CALL_E_CALL_STATE_HOLD) return refuse_in_state(call);
    if (!target.connected() && target.enCallState != CALL_E_CALL_STATE_OUT) return refuse_in_state(target);
    if (call.enPendingReqType == pending_attended_transfer) return 0;
    const uint32_t result = refer(call, pending_attended_transfer, transfer_attended, target.stCallRecord.number,
                                  target.account, target.ulConnectionId);
    if (!result) run_stage(call, CallStage::attended_transfer, &target);
    return result;
}

uint32_t CallBasicTransferToConf(CALL_S_BASIC_CALL& call, const CALL_S_BASIC_CALL& conference) {
    return refer(call, CALL_E_PENDING_REQ_JOIN_TRIPARTITE_CONF, transfer_from_conference,
                 conference.stCallRecord.number, conference.account, conference.ulConnectionId);
}

uint32_t CallBasicMobileExtendCall(CALL_S_BASIC_CALL& call, const char* number) {
    if (!number || !*number) {
        LOG_ERROR("Mobile Extend Param Error=0x%x!", CALL_E_ERR_PARAM_ERROR);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!call.connected()) return refuse_in_state(call);
    char prefix[32] = "";
    CallConfigGetVal(CALL_D_CFG_REFERTO_EXTENSION_PREFX, prefix, sizeof prefix);
    const std::string target = std::string(text_of(prefix)) + number;
    if (target.size() >= sizeof(PA_S_DST_INFO::aszDstNum)) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t result = refer(call, pending_mobile_extend, transfer_mobile, target, call.account);
    if (result == 0 || result == CALL_E_ERR_OPERATION_ERROR) return result;
    return CALL_E_ERR_SIPC_EXECUTE_ERROR;
}

using namespace stage_rows;
static const TakesPart in_stages{
    {CallStage::blind_transfer, always, in_stage<CallBasicBldTransferInviteCall>, nothing, stop},
};

}  // namespace zan
