/*
 * Looks up a call by its id and hands out copies of what is known of it, so that the receiver
 * needs no access to the call itself. An id without a call is allowed in both functions.
 */
#include "events/call_facts.h"
#include "calls/call_media.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "common/log.h"

#include <algorithm>

namespace zan {

CallFacts facts_of_call(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return {};
    constexpr uint32_t data = 4;
    CallFacts facts{.account = call->account,
                    .media_session = call->ulMediassd,
                    .is_video = call->is_video(),
                    .has_data_conference = (call->service.conference_media & data) != 0,
                    .is_svc = call->media.uses_svc,
                    .exists = true};
    std::ranges::copy(call->media.svc_labels, facts.svc_labels.begin());
    // Without an orientation the other facts still hold, so a failure only sets this one to 0.
    if (for_call<CallBasicGetVideoOrientType>(call_id, &facts.orientation) != 0) facts.orientation = 0;
    return facts;
}

uint32_t account_of(uint32_t call_id) {
    if (const CALL_S_BASIC_CALL* call = find_call(call_id)) return call->account;
    LOG_WARNING("Get account id failed!");
    // 0 is also a valid account, so the caller can't tell from the result that the call is gone.
    return 0;
}

}  // namespace zan
