/*
 * Reports the outcome of a feature code that was dialled as a call, once for each call. Both
 * reactions first claim the call through untold_call, which marks it as told, so the first answer
 * wins and a later one is dropped. tell_result then notifies the client and an event is
 * dispatched. Acceptance also brings the call waiting setting into line and hangs up, while a
 * refusal does neither.
 */
#include "calls/reactions/ipt_call_reactions.h"

#include "calls/call_record.h"
#include "calls/engine/services.h"
#include "calls/services/ending.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "zan_call/event_ids.h"

namespace zan {

// Details 2 and 3 become 1 and 2. A detail of 1 isn't listed, so like anything above 3 it is
// logged and gives 1.
uint32_t end_cause_of(uint32_t detail) {
    switch (detail) {
        case 0:
            return 0;
        case 2:
            return 1;
        case 3:
            return 2;
        default:
            LOG_WARNING("Get ulCause Err!");
            return 1;
    }
}

namespace {

// The answer may come twice: with the ringing and with the connection. Null: it has been told.
const CALL_S_BASIC_CALL* untold_call(uint32_t call_id) {
    CALL_S_BASIC_CALL* call = find_call(call_id);
    // The mark is set before the client is told, so a notice that fails isn't tried again with the
    // second answer.
    if (!call || call->service.feature_result_told) return nullptr;
    call->service.feature_result_told = true;
    return call;
}

void tell_result(const CALL_S_BASIC_CALL& call, const IptService& service, uint32_t failed) {
    CALL_S_IPT_RESULT result{};
    // Where a number would stand, barring has its password.
    if (call.service.ipt_data && !is_barring(service.enIPTServiceType))
        copy_text(result.acNumber, text_of(call.service.ipt_data->data.callback.number));
    result.enServiceRightType = service.ulServiceRightType;
    result.bIsActive = service.bIsActiveService;
    if (const uint32_t error = CALL_NotifySetIPTServiceResult(call.account, service.enIPTServiceType, failed, &result))
        LOG_ERROR("Notify IPT service result error: AccountID is %u, service type is %d,result is %d", call.account,
                  service.enIPTServiceType, error);
}

}  // namespace

void ipt_service_accepted(uint32_t call_id, const IptService& service) {
    const CALL_S_BASIC_CALL* call = untold_call(call_id);
    if (!call) return;
    const uint32_t account = call->account;
    tell_result(*call, service, 0);
    if (service.enIPTServiceType == ipt_call_waiting_on) CallConfigSetCallWaitEnable(account, 1);
    if (service.enIPTServiceType == ipt_call_waiting_off) CallConfigSetCallWaitEnable(account, 0);
    CallServiceDispatchCallEvt(CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, call_id);
    // Hanging up comes last, so the result and the event are out before the call begins to end.
    CallServiceInternalHangupCall(call_id);
}

void ipt_service_refused(uint32_t call_id, const IptService& service) {
    const CALL_S_BASIC_CALL* call = untold_call(call_id);
    if (!call) return;
    tell_result(*call, service, 1);
    CallServiceDispatchCallEvt(CALL_E_EVT_SET_IPT_SERVICE_FAILED, call_id);
}

}  // namespace zan
