#include "calls/feature_codes/code_reactions.h"

#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "calls/feature_codes/codes.h"
#include "calls/find_call.h"
#include "calls/steps/tell_operations.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/telephone_services.h"
#include "service_rights/service_rights.h"
#include "zan_call/event_ids.h"

namespace zan {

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
const Call* untold_call(uint32_t call_id) {
    Call* call = find_call(call_id);
    if (!call || call->feature_result_told) return nullptr;
    call->feature_result_told = true;
    return call;
}

void tell_result(const Call& call, const FeatureCode& feature, uint32_t failed) {
    CALL_S_IPT_RESULT result{};
    // Where a number would stand, barring has its password.
    if (call.ipt_data && !is_barring(feature.feature))
        copy_text(result.acNumber, text_of(call.ipt_data->data.callback.number));
    result.enServiceRightType = as_number(feature.right);
    result.bIsActive = feature.switches_on;
    tell(failed ? events::ipt_service_failed : events::ipt_service_success, as_number(feature.feature), call.account,
         result);
}

// The account's rights show from now on what is switched on. Announcements, and calls that this telephone forwards by
// itself, follow that.
void remember(const Call& call, const FeatureCode& feature) {
    if (!is_forwarding(feature.feature) && feature.right != ServiceRight::do_not_disturb) return;
    const char* target = is_forwarding_to_number(feature.feature) ? call.ipt_data->data.forward.number : "";
    logged(remember_feature_state(call.account, feature.right, feature.switches_on, target));
}

}  // namespace

void feature_accepted(uint32_t call_id, const FeatureCode& feature) {
    const Call* call = untold_call(call_id);
    if (!call) return;
    const uint32_t account = call->account;
    tell_result(*call, feature, 0);
    remember(*call, feature);
    if (feature.feature == Feature::call_waiting_on) config::set_call_waiting(account, true);
    if (feature.feature == Feature::call_waiting_off) config::set_call_waiting(account, false);
    tell_operations(CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, call_id);
    hang_up_later(call_id);
}

void feature_refused(uint32_t call_id, const FeatureCode& feature) {
    const Call* call = untold_call(call_id);
    if (!call) return;
    tell_result(*call, feature, 1);
    tell_operations(CALL_E_EVT_SET_IPT_SERVICE_FAILED, call_id);
}

}  // namespace zan
