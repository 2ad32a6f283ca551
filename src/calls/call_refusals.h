// Why something can't be done with a call just now.
#pragma once

#include "calls/call_record.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

inline uint32_t refuse_in_state(const CALL_S_BASIC_CALL& call) {
    LOG_ERROR("Call State(%u) Error, callID:0x%x", call.enCallState, call.ulCallID);
    return CALL_E_ERR_CALL_STATE_ERROR;
}

inline uint32_t refuse_while_waiting(const CALL_S_BASIC_CALL& call) {
    LOG_ERROR("Request Doing(ReqType=%u) Error, callID:0x%x", call.enPendingReqType, call.ulCallID);
    return CALL_E_ERR_OPERATION_ERROR;
}

}  // namespace zan
