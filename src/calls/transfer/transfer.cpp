#include "calls/transfer/transfer.h"

#include "absent/linkage.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "calls/transfer/transfer_call.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr size_t longest_number = 255;

uint32_t refuse_number(const char* number) {
    if (number && *number && std::string_view(number).size() <= longest_number) return 0;
    LOG_ERROR("no number to transfer to, or one that is too long");
    return CALL_E_ERR_PARAM_ERROR;
}

}  // namespace

uint32_t services::blind_transfer(CALL_S_BASIC_CALL& call, const char* number, bool to_voicemail) {
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    call.service.one_key_to_voicemail = to_voicemail;
    const ServiceTarget target{.ulMainCallID = call.ulCallID, .acServiceNumber = number};
    // The paired phone holds its calls itself.
    if (CallLinkageIsJointCall(call.ulCallID) || !call.needs_hold)
        return service_kinds[CALL_E_SERVICE_BLD_TRANSFER].step(target);
    return run_service(CALL_E_SERVICE_BLD_TRANSFER, target);
}

uint32_t services::attended_transfer(CALL_S_BASIC_CALL& call, uint32_t target_call) {
    if (const uint32_t refused = refuse_missing_call(target_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    return run_service(CALL_E_SERVICE_ATD_TRANSFER, {.ulMainCallID = call.ulCallID, .ulSecondCallID = target_call});
}

uint32_t services::extend_to_mobile(CALL_S_BASIC_CALL& call, const char* number) {
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (!call.connected()) return CALL_E_ERR_CALL_STATE_ERROR;
    return run_service(CALL_E_SERVICE_MOBILE_EXTEND, {.ulMainCallID = call.ulCallID, .acServiceNumber = number});
}

uint32_t services::transfer_to_conference(CALL_S_BASIC_CALL& call, uint32_t conference_call) {
    if (const uint32_t refused = refuse_missing_call(conference_call)) return refused;
    return CallBasicTransferToConf(call, *find_call(conference_call));
}

}  // namespace zan
