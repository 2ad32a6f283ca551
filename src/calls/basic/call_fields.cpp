// What the stages of a call ask about it.
#include "calls/basic_calls.h"
#include "calls/click_to_dial.h"

namespace zan {

// Six service types count as a conversation; one not listed, such as 1, does not.
bool CALL_S_BASIC_CALL::is_conversation() const {
    switch (enServiceCallType) {
        case 0:
        case 13:
        case 37:
        case 38:
        case 39:
        case 47:
            return true;
        default:
            return false;
    }
}

// A missing call gives 0, the same as a call that is no conversation, so callers can't tell the
// two apart.
uint32_t CallBasicJudgeNeedOpenChn(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call && call->is_conversation();
}

uint32_t CallBasicIsVirtualIn(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    return call && call->virtual_incoming;
}

uint32_t CallBasicJudgeCtdCall(uint32_t call_id) { return CallPcCtdIsCtdCall(call_id); }

}  // namespace zan
