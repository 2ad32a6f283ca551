// Muting and recording a call.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "common/log.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

Result mute(Result (*set)(bool, uint32_t), bool on, Call& call) {
    const bool whole_device = config::telephone_system(call.account).has_one_call;
    return set(on, whole_device ? 0 : call.media_session);
}

}  // namespace

Result mute_loudspeaker(bool on, Call& call) { return mute(engine::mute_speaker, on, call); }
Result mute_microphone(bool on, Call& call) { return mute(engine::mute_microphone, on, call); }

Result send_microphone_mute_state(Call& call, bool is_muted) {
    const uint32_t result = signalling::tell_sound_channel_active(call.connection, call.protocol, !is_muted);
    if (result) LOG_ERROR("send mic mute state err[0x%x]", result);
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

Result start_recording(uint32_t call_id, const char* file, const CALL_S_CFG_RECORD_FILE* format, bool with_video) {
    if (call_id == 0) return engine::start_recording(0, file, format, with_video);
    Call* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const uint32_t result = engine::start_recording(call->media_session, file, format, with_video);
    if (result == 0) call->media.recording = true;
    return result;
}

Result stop_recording(uint32_t call_id) {
    if (call_id == 0) return engine::stop_recording(0);
    Call* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const uint32_t result = engine::stop_recording(call->media_session);
    if (result == 0) call->media.recording = false;
    return result;
}

}  // namespace zan
