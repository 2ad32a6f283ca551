// What is said and seen in a call goes into a file here.

#include "adapters/media/media_adapter.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "events/telephone_services.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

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
    return call ? end_recording(*call) : Result{CALL_E_ERR_CALLID_NOEXIT_ERROR};
}

Result end_recording(Call& call) {
    call.media.recording = false;
    const uint32_t result = engine::stop_recording(call.media_session);
    if (result != media::incomplete_recording) return result;
    // It has stopped, and its file is there.
    constexpr uint32_t of_call = 0;
    tell(events::record_failed, call.id, of_call);
    return 0;
}

}  // namespace zan
