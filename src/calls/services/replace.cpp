#include "calls/services/replace.h"

#include "calls/basic/answer_call.h"
#include "calls/basic/end_call.h"
#include "calls/basic/hold_call.h"
#include "calls/call_media.h"
#include "calls/engine/refusals.h"
#include "calls/engine/service_kinds.h"
#include "calls/local_conference/local_conference.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

namespace {

uint32_t hold_others_and_go_on(CALL_S_CALL_SERVICE* service) {
    if (const uint32_t result = CallBasicHoldAllActiveCallExclude(service->ulMainCallID, &service->stHoldingList)) {
        LOG_ERROR("Hold Other Call Error=0x%x", result);
        CallServiceDestroyService(service);
        return result;
    }
    return act_after_holds(service);
}

}  // namespace

uint32_t CallServiceStartReplaceCall(uint32_t refer_call, uint32_t replacing_call) {
    // With automatic BYE the transferred call may have gone already.
    if (!CallConfigGetIsReferAutoBye(0))
        if (const uint32_t refused = refuse_missing_call(refer_call)) return refused;
    if (const uint32_t refused = refuse_missing_call(replacing_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCallExclude(replacing_call);
    CallBasicEndAllAswInStateCall();
    CallBasicEndOutgoingCalls();

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_START_REPLACES_CALL, &service)) return result;
    service->ulMainCallID = refer_call;
    service->ulSecondCallID = replacing_call;
    service->replaces_conferee = CallBasicCallIsInLConf(refer_call) != 0;
    constexpr uint8_t cover_picture = 10;
    CallBasicForceCtrlVideo(refer_call, cover_picture);
    if (!service->replaces_conferee) return hold_others_and_go_on(service);
    CallBasicLocalConfPendingReplace(refer_call, replacing_call);
    return act_after_holds(service);
}

uint32_t CallServiceAcceptReplaceCall(uint32_t replaced_call, uint32_t replacing_call) {
    if (const uint32_t refused = refuse_missing_call(replaced_call)) return refused;
    if (const uint32_t refused = refuse_missing_call(replacing_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCall();
    CallBasicEndAllAswInStateCallExclude(replacing_call);
    CallBasicEndOutgoingCalls();
    const CALL_S_BASIC_CALL* replaced = find_call(replaced_call);
    if (!replaced) return refuse_missing_call(replaced_call);
    // It is answered as the call was that it replaces.
    CallBasicSaveCallAcceptInfo(replacing_call, replaced->line.ulSCALineID, replaced->is_video());

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_ASW_REPLACES_CALL, &service)) return result;
    service->ulMainCallID = replaced_call;
    service->ulSecondCallID = replacing_call;
    return hold_others_and_go_on(service);
}

}  // namespace zan
