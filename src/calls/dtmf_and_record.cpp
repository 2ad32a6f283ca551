/*
 * Sends pressed keys and asks the network to start or stop recording a call. A key is checked,
 * then passes through the dtmf stage to CallBasicSendDtmfOnCall, which uses media or signalling.
 * Recording skips the stages: both directions share ask_for_recording, which notes the request in
 * the call as pending.
 */
#include "calls/dtmf_and_record.h"

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_refusals.h"
#include "calls/policy/call_policy.h"
#include "calls/stage_rows.h"
#include "calls/stages.h"
#include "config/config_readers.h"

namespace zan {
namespace {

// A key number is a position in this text, so 12 to 15 are the letters A to D.
constexpr std::string_view keys = "0123456789*#ABCD/";
constexpr uint32_t first_tone = 9;
constexpr uint32_t not_a_key = 17;

uint32_t dtmf_method(const CALL_S_USER_CAP_SET& negotiated) {
    constexpr uint32_t equal[3] = {};
    const uint32_t agreed[3] = {negotiated.inband, negotiated.rfc2833, negotiated.H245};
    return zan_call_get_dtmf_cap(equal, agreed);
}

// Outside a live call there is nothing to stop, so switching off counts as done and returns 0,
// while switching on fails with 1.
uint32_t ask_for_recording(CALL_S_BASIC_CALL& call, PendingRequest request, uint32_t stop) {
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return stop ? 0 : 1;
    // The call has room for one pending request; a second would overwrite the first.
    if (call.enPendingReqType != pending_none) return refuse_while_waiting(call);
    const uint32_t result = PA_CallRecord(call.ulConnectionId, call.enProtocol, stop);
    // The request is noted only once it was accepted, so a failed one doesn't block the next
    // attempt.
    if (result)
        LOG_ERROR("Record %s Fail, protocol:%u, callID:0x%x, ret:0x%x!", stop ? "off" : "on", call.enProtocol,
                  call.ulCallID, result);
    else
        call.enPendingReqType = request;
    return result;
}

}  // namespace

uint32_t CallBasicSendDtmf(CALL_S_BASIC_CALL& call, uint32_t key) {
    if (!call.busy()) return refuse_in_state(call);
    // Must precede the lookup in keys: 16 is the last valid number.
    if (key >= keys.size()) {
        LOG_ERROR("The envt type unknown!!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const DtmfParameters parameters{keys[key], key + first_tone};
    return run_stage(call, CallStage::dtmf, &parameters);
}

static uint32_t CallBasicSendDtmfOnCall(CALL_S_BASIC_CALL& call, const DtmfParameters* parameters) {
    if (!parameters) {
        LOG_ERROR("Invalid param, pstDtmfParm NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const MediaSettings* media = CallConfigGetMediaCfg(call.account);
    if (!media) {
        LOG_ERROR("Global config null, Call ID(0x%x)", call.ulCallID);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t method = dtmf_method(call.media.negotiated);
    const bool by_signalling =
        method == dtmf_signalling || (call.enProtocol == protocol_h323 && media->dtmf_signal_input);
    // The media side gets the tone number, 9 for '0', and the chosen method; signalling below gets
    // the character code, 48 for '0'.
    if (!by_signalling) return mprocSendDtmfSignal(call.ulMediassd, parameters->tone, method);
    if (parameters->key == '/') {
        // Signalling has no way for '/', so the key fails with 1 and nothing is sent.
        LOG_ERROR("unsupport dtmf: %u", parameters->tone);
        return 1;
    }
    return PA_SendDTMFNumber(call.ulConnectionId, static_cast<uint32_t>(parameters->key));
}

uint32_t CallBasicRecordOn(CALL_S_BASIC_CALL& call) { return ask_for_recording(call, pending_record_on, 0); }
uint32_t CallBasicRecordOff(CALL_S_BASIC_CALL& call) { return ask_for_recording(call, pending_record_off, 1); }

using namespace stage_rows;
// This row is what leads from run_stage in CallBasicSendDtmf to the handler above.
static const TakesPart in_stages{
    {CallStage::dtmf, always, in_stage<CallBasicSendDtmfOnCall>, nothing, stop},
};

}  // namespace zan
