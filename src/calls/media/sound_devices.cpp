// Muting and recording a call.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Where a telephone has one call at a time, its devices are muted rather than the call.
constexpr uint32_t one_call_environment = 8;

uint32_t mute(uint32_t (*set)(uint32_t, uint32_t), uint32_t on, CALL_S_BASIC_CALL& call) {
    const bool whole_device = CallConfigGetNetworkEnvironment(call.account) == one_call_environment;
    return set(on, whole_device ? 0 : call.ulMediassd);
}

}  // namespace

uint32_t CallBasicSetMuteSpeak(uint32_t on, CALL_S_BASIC_CALL& call) { return mute(MprocSetSpeakMute, on, call); }
uint32_t CallBasicSetMuteMic(uint32_t on, CALL_S_BASIC_CALL& call) { return mute(MprocSetMicMute, on, call); }

uint32_t CallBasicSendMicMuteState(CALL_S_BASIC_CALL& call, uint32_t is_muted) {
    const uint32_t result = PA_SendAudioChanActiveInd(call.ulConnectionId, call.enProtocol, !is_muted);
    if (result) LOG_ERROR("send mic mute state err[0x%x]", result);
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

uint32_t CallBasicStartRecord(uint32_t call_id, const char* file, const CALL_S_CFG_RECORD_FILE* format,
                              uint32_t with_video) {
    if (call_id == 0) return MprocStartRecord(0, file, format, with_video);
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const uint32_t result = MprocStartRecord(call->ulMediassd, file, format, with_video);
    if (result == 0) call->media.recording = 1;
    return result;
}

uint32_t CallBasicStopRecord(uint32_t call_id) {
    if (call_id == 0) return MprocStopRecord(0);
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const uint32_t result = MprocStopRecord(call->ulMediassd);
    if (result == 0) call->media.recording = 0;
    return result;
}

}  // namespace zan
