#include "events/call_facts.h"

#include "calls/call_media.h"
#include "calls/call_record.h"
#include "common/log.h"

namespace zan {

CallFacts facts_of_call(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return {};
    CallFacts facts{.account = call->account, .media_session = call->ulMediassd, .exists = true};
    if (CallBasicGetVideoOrientType(call_id, &facts.orientation) != 0) facts.orientation = 0;
    return facts;
}

uint32_t account_of(uint32_t call_id) {
    if (const CALL_S_BASIC_CALL* call = find_call(call_id)) return call->account;
    LOG_WARNING("Get account id failed!");
    return 0;
}

}  // namespace zan
