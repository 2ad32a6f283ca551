#include "calls/transfer/replace.h"
#include "calls/find_call.h"

#include "calls/call_media.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/incoming/answer_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "config/config_readers.h"

namespace zan {

uint32_t services::place_replacing_call(uint32_t replaced_call, uint32_t replacing_call) {
    // With automatic BYE the transferred call has gone already.
    if (!CallConfigGetIsReferAutoBye(0))
        if (const uint32_t refused = refuse_missing_call(replaced_call)) return refused;
    if (const uint32_t refused = refuse_missing_call(replacing_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCallExclude(replacing_call);
    CallBasicEndAllAswInStateCall();
    CallBasicEndOutgoingCalls();

    constexpr uint8_t cover_picture = 10;
    CallBasicForceCtrlVideo(replaced_call, cover_picture);
    const bool in_conference = CallBasicCallIsInLConf(replaced_call) != 0;
    if (in_conference) CallBasicLocalConfPendingReplace(replaced_call, replacing_call);
    return run_service(CALL_E_SERVICE_START_REPLACES_CALL, {.ulMainCallID = replaced_call,
                                                            .ulSecondCallID = replacing_call,
                                                            .holds_nobody = in_conference,
                                                            .replaces_conferee = in_conference});
}

uint32_t services::accept_replacing_call(uint32_t replaced_call, uint32_t replacing_call) {
    if (const uint32_t refused = refuse_missing_call(replaced_call)) return refused;
    if (const uint32_t refused = refuse_missing_call(replacing_call)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCall();
    CallBasicEndAllAswInStateCallExclude(replacing_call);
    CallBasicEndOutgoingCalls();
    const CALL_S_BASIC_CALL* replaced = find_call(replaced_call);
    if (!replaced) return refuse_missing_call(replaced_call);
    for_call<CallBasicSaveCallAcceptInfo>(replacing_call, replaced->line.ulSCALineID, replaced->is_video());
    return run_service(CALL_E_SERVICE_ASW_REPLACES_CALL,
                       {.ulMainCallID = replaced_call, .ulSecondCallID = replacing_call});
}

}  // namespace zan
