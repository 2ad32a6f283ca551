// Adding the picture to a running call and taking it away, from either side.

#include "calls/basic_calls.h"
#include "calls/call_services.h"
#include "calls/engine/refusals.h"
#include "common/log.h"
#include "events/events.h"

namespace zan {

namespace {

// Clients know one failure here; the log knows more.
uint32_t plain_result(uint32_t result) {
    if (result) LOG_ERROR("Accept or rej video add error %d!", result);
    return result != 0;
}

}  // namespace

uint32_t CallServiceAddVideoReqProc(uint32_t call_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return plain_result(CallBasicAddVideoReq(call_id));
}

uint32_t CallServiceDelVideoReqProc(uint32_t call_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return plain_result(CallBasicDelVideoReq(call_id));
}

uint32_t CallServiceAddVideoRspProc(uint32_t call_id, uint32_t accept) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return plain_result(CallBasicAddVideoRsp(call_id, accept));
}

uint32_t CallServiceModifyCallPreview(uint32_t call_id, uint32_t message_id) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    return CallBasicModifyCallPreview(call_id, message_id);
}

// The client was told when the far end asked.
uint32_t CallServiceOnBeAddVideoCallResult(uint32_t call_id) { return find_call(call_id) ? 0 : 1; }

}  // namespace zan
