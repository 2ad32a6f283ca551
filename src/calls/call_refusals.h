// Why something can't be done with a call just now.
#pragma once

#include "calls/call_record.h"
#include "common/log.h"
#include "common/result.h"
#include "zan_call/errors.h"

namespace zan {

// Logs the state and hands back the error in one step, so that a caller can refuse with a single
// return.
inline Result refuse_in_state(const Call& call) {
    LOG_ERROR("Call State(%u) Error, callID:0x%x", as_number(call.state), call.id);
    return CALL_E_ERR_CALL_STATE_ERROR;
}

// Writes to the log only when the state doesn't fit.
inline Result refuse_unless(bool state_fits, const Call& call) { return state_fits ? Result() : refuse_in_state(call); }

// For a request that comes while another is unanswered; the log names the one in pending.
inline Result refuse_while_waiting(const Call& call) {
    LOG_ERROR("Request Doing(ReqType=%u) Error, callID:0x%x", as_number(call.pending), call.id);
    return CALL_E_ERR_OPERATION_ERROR;
}

}  // namespace zan
