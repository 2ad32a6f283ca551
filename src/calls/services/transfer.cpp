#include "calls/services/transfer.h"

#include "calls/basic/hold_call.h"
#include "calls/basic/transfer_call.h"
#include "calls/engine/refusals.h"
#include "calls/engine/service_kinds.h"
#include "common/log.h"
#include "linkage/linkage.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr size_t longest_number = 255;

uint32_t refuse_number(const char* number) {
    if (number && *number && std::string_view(number).size() <= longest_number) return 0;
    LOG_ERROR("no number to transfer to, or one that is too long");
    return CALL_E_ERR_PARAM_ERROR;
}

template <auto hold>
uint32_t begin(CALL_S_CALL_SERVICE* service) {
    if (const uint32_t result = hold(*service)) {
        LOG_ERROR("Hold Special Call Error=0x%x", result);
        CallServiceDestroyService(service);
        return result;
    }
    return act_after_holds(service);
}

uint32_t hold_transferred(CALL_S_CALL_SERVICE& service) {
    return CallBasicHoldSpecialLiveCall(service.ulMainCallID, &service.stHoldingList, CALL_E_HOLD_HOLD);
}

uint32_t hold_both(CALL_S_CALL_SERVICE& service) {
    const uint32_t result =
        CallBasicHoldSpecialLiveCall(service.ulMainCallID, &service.stHoldingList, CALL_E_HOLD_HOLD);
    return result ? result
                  : CallBasicHoldSpecialLiveCall(service.ulSecondCallID, &service.stHoldingList, CALL_E_HOLD_HOLD);
}

uint32_t hold_others(CALL_S_CALL_SERVICE& service) {
    return CallBasicHoldAllActiveCallExclude(service.ulMainCallID, &service.stHoldingList);
}

}  // namespace

uint32_t CallServiceBldTransferCall(uint32_t call_id, const char* number, uint32_t to_voicemail) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    find_call(call_id)->service.one_key_to_voicemail = to_voicemail != 0;
    // The paired phone holds its calls itself.
    if (CallLinkageIsJointCall(call_id) || !find_call(call_id)->needs_hold) {
        ServiceTarget target;
        target.ulMainCallID = call_id;
        target.acServiceNumber = number;
        return service_kinds[CALL_E_SERVICE_BLD_TRANSFER].step(target);
    }

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_BLD_TRANSFER, &service)) return result;
    service->ulMainCallID = call_id;
    service->acServiceNumber = number;
    return begin<hold_transferred>(service);
}

uint32_t CallServiceAtdTransferCall(uint32_t call_id, uint32_t target_call) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (const uint32_t refused = refuse_missing_call(target_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_ATD_TRANSFER, &service)) return result;
    service->ulMainCallID = call_id;
    service->ulSecondCallID = target_call;
    return begin<hold_both>(service);
}

uint32_t CallServiceMoblieExtendCall(uint32_t call_id, const char* number) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (const uint32_t refused = refuse_number(number)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (!find_call(call_id)->connected()) return CALL_E_ERR_CALL_STATE_ERROR;
    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_MOBILE_EXTEND, &service)) return result;
    service->ulMainCallID = call_id;
    service->acServiceNumber = number;
    return begin<hold_others>(service);
}

uint32_t CallServiceTransferToConf(uint32_t call_id, uint32_t conference_call) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (const uint32_t refused = refuse_missing_call(conference_call)) return refused;
    return CallBasicTransferToConf(call_id, conference_call);
}

}  // namespace zan
