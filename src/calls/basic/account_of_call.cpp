/*
 * Gives the account of a call, or 0 and a warning if there is none.
 */
#include "calls/call_record.h"
#include "common/log.h"
#include "events/event_of_call.h"

namespace zan {

uint32_t account_of(uint32_t call_id) {
    if (const CALL_S_BASIC_CALL* call = find_call(call_id)) return call->account;
    LOG_WARNING("Get account id failed!");
    return 0;
}

}  // namespace zan
