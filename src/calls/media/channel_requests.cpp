// The signalling asks for a call's channels as a whole: open them now that media may flow, close them before it ends.

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_timers.h"
#include "calls/call_tone.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/devices.h"
#include "calls/media/figures.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/call_media.h"

namespace zan {

namespace {

// Sound that comes before its picture is held back.
void delay_sound_for_picture(const Call& call) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    const uint32_t delay = settings && settings->sync_delay && call.is_video() ? settings->sync_delay_time : 0;
    if (const uint32_t result = media::set_audio_play_delay(call.media_session, delay))
        LOG_WARNING("MEDIA_SetAudioPlayDelay(%u) 0x%x", delay, result);
}

void report_quality_at_end(const Call& call) {
    media::QosFigures last;
    if (media::get_quality_figures(call.media_session, &last) != 0 || last.samples == 0) return;
    last.call_ended = true;
    tell(events::quality_report, call.id, quality_report(call, last));
}

}  // namespace

void on_open_channels(Call& call) {
    const uint32_t call_id = call.id;
    stop_call_tone(call);
    if (!call.is_conversation()) return;
    if (call.state == CallState::held && call.pending != Pending::resume) return;
    call.media.channels_open = true;
    delay_sound_for_picture(call);
    if (const uint32_t refused = signalling::open_channels(call.connection, call.protocol))
        LOG_ERROR("PA_OpenLogicChannel failed[0x%x], callID:0x%x", refused, call_id);
    else
        tell(events::rtp_created, call.id, call.account);

    // Early media is a sign of life: the far end may ring as long as it likes.
    if (find_call(call_id) && call.state == CallState::outgoing) clear_deadline(call);
}

void on_close_channels(Call& call) {
    if (call.media.recording) logged(end_recording(call));
    report_quality_at_end(call);
    signalling::close_channels(call.connection, call.protocol);
    call.media.channels_open = false;
}

}  // namespace zan
