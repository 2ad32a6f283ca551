// The signalling asks for a call's channels as a whole: open them now that media may flow, close them before it ends.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/figures.h"
#include "calls/media/media_notices.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Sound that comes before its picture is held back.
void delay_sound_for_picture(const CALL_S_BASIC_CALL& call) {
    const MediaSettings* settings = CallConfigGetMediaCfg(call.account);
    const uint32_t delay = settings && settings->sync_delay && call.is_video() ? settings->sync_delay_time : 0;
    if (const uint32_t result = MEDIA_SetAudioPlayDelay(delay))
        LOG_WARNING("MEDIA_SetAudioPlayDelay(%u) 0x%x", delay, result);
}

void report_quality(CALL_S_BASIC_CALL& call, uint32_t session) {
    media::QosFigures figures;
    uint32_t is_due = 0;
    if (CallBasicCheckNeedToNotifyLastQosInfo(call, &figures, &is_due) == 0 && is_due)
        CallServiceQosNotify(session, figures);

    media::QosFigures last;
    if (CallBasicGetQosInfo(call, &last) == 0 && last.samples) {
        last.call_ended = 1;
        CallServiceQosNotify(session, last);
    }
}

}  // namespace

uint32_t CallBasicOnOpenChannel(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    stop_call_tone(call);
    if (!call.is_conversation()) return 0;
    if (call.enCallState == CALL_E_CALL_STATE_HOLD && call.enPendingReqType != pending_unhold) return 0;
    call.media.channels_open = 1;
    delay_sound_for_picture(call);
    uint32_t result = 0;
    if (const uint32_t refused = PA_OpenLogicChannel(call.ulConnectionId, call.enProtocol)) {
        LOG_ERROR("PA_OpenLogicChannel failed[0x%x], callID:0x%x", refused, call_id);
        result = CALL_E_ERR_MEDIA_ERROR;
    } else {
        tell(events::rtp_created, call.ulCallID, call.account);
    }

    // Early media is a sign of life: the far end may ring as long as it likes.
    if (find_call(call_id) && call.enCallState == CALL_E_CALL_STATE_OUT) clear_deadline(call);
    return result;
}

uint32_t CallBasicOnCloseChannel(CALL_S_BASIC_CALL& call) {
    if (call.media.recording) {
        call.media.recording = 0;
        MprocStopRecord(call.ulMediassd);
    }
    report_quality(call, call.ulMediassd);
    PA_CloseLogicChannel(call.ulConnectionId, call.enProtocol);
    call.media.channels_open = 0;
    return 0;
}

// Only a call that owns the presentation has something to open, and presentations aren't built yet.

}  // namespace zan
