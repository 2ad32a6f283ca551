/*
 * Does the work that falls due when a call's clocks run out. call_timers.cpp starts the clocks and
 * names these handlers as their callbacks. The three one-shot handlers first zero their timer's id
 * in call.timers, since it no longer stands for a running clock, and then end the call, settle an
 * open question or send a report. The silence check is repeated instead, and keeps its count in
 * silent_seconds from one tick to the next.
 */
#include "calls/call_timer_work.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "calls/changes/modify_call.h"
#include "calls/ending/end_call.h"
#include "calls/incoming/divert_call.h"
#include "calls/media/channels.h"
#include "calls/media/session.h"
#include "calls/steps/tell_operations.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_api.h"
#include "zan_call/event_ids.h"

namespace zan {

// One clock serves several purposes, so the state at the moment it runs out decides what it meant.
// The id is copied first, so that the notice after end_call needn't read the record again.
void on_call_deadline(Call& call) {
    const uint32_t call_id = call.id;
    LOG_INFO("The Call Time out now, callID:0x%x", call_id);
    call.timers.call_io = 0;
    switch (call.state) {
        case CallState::incoming: {
            // A call that can be forwarded isn't ended here, nor marked as timed out.
            if (forward_locally(call, DivertReason::unanswered)) return;
            call.end.timed_out = true;
            logged(end_call(call));
            return;
        }
        case CallState::outgoing:
            call.end.timed_out = true;
            logged(end_call(call));
            tell_operations(CALL_E_EVT_CALL_CALLOUT_TIMEOUT, call_id);
            return;
        case CallState::live:
        // In a running call the clock belongs to a picture the far end has offered: no answer in
        // time counts as a no.
        case CallState::held:
            return withdraw_video_question(call);
        default:
            return;
    }
}

void on_remote_control_deadline(Call& call) {
    call.timers.remote_control = 0;
    if (const uint32_t result = end_call(call))
        LOG_ERROR("CallBasicEndCallerror,CallID = [0x%x],ret = [0x%x]", call.id, result);
}

// Whether any sound or picture comes in; nothing when the engine can't tell.
static std::optional<bool> receives_media(const Call& call) {
    media::RealTimeInfo now;
    if (const uint32_t result = media::get_real_time_info(call.media_session, &now)) {
        LOG_ERROR("MEDIA_GetRealTimeInfo fail, callID:0x%x, ret:0x%x", call.id, result);
        return std::nullopt;
    }
    // Without SVC one video figure covers the picture. With SVC the figures come as a list, and a
    // single entry with a bit rate is enough.
    if (!call.media.uses_svc) return now.audio_receive.bit_rate || now.video_receive.figures.bit_rate;
    media::VideoStatistics pictures;
    if (const uint32_t result = media::get_video_statistics(call.media_session, &pictures)) {
        LOG_ERROR("MEDIA_GetSessSvcVideoStatistic error %u", result);
        return std::nullopt;
    }
    return now.audio_receive.bit_rate ||
           std::ranges::any_of(pictures, [](const media::VideoStatistic& one) { return one.receive.bit_rate != 0; });
}

void on_silence_check(Call& call) {
    uint32_t& silent = call.timers.silent_seconds;
    const auto* media = config::media_settings_of(call.account);
    // An interval of 0 means not watched. The call then counts as receiving, which resets the
    // count and returns before the modulo below could divide by zero.
    const uint32_t interval = media && media->no_stream_detection ? media->no_stream_interval : 0;
    const bool is_watched = interval && call.state == CallState::live && !call.hold.by_peer && call.is_video();
    const std::optional<bool> receives = is_watched ? receives_media(call) : true;
    // When the engine can't tell, the count stays as it is: this second neither adds to the
    // silence nor ends it.
    if (!receives) return;
    if (*receives) {
        silent = 0;
        return;
    }
    // Told again at each multiple of the interval: with 10, after 10, 20 and 30 silent seconds.
    if (++silent % interval == 0) {
        LOG_WARNING("CallID[0x%x] has not receive media for %us.", call.id, silent);
        tell(events::no_stream_duration, call.id, silent);
    }
}

// A server hears of a call that sounds bad, once.
void on_qos_report_due(Call& call) {
    call.timers.qos_report = 0;
    const CALL_S_STREAM_INFO info = streams_of(call);
    const CALL_S_AUDIO_STREAM_INFO& sound = info.stAudioStreamInfo;
    const double mos = sound.stMos.fRecvCurMosQ;
    // The threshold is a whole number of thousandths. With 3500, a MOS of 3.456 becomes 3456 and
    // is reported, 3.6 becomes 3600 and isn't; exactly 3500 still is. A value that rounds to 0 or
    // less is passed over.
    const long thousandths = std::lround(mos * 1000);
    if (thousandths <= 0 || thousandths > static_cast<long>(config::mos_threshold(call.account))) return;

    char report[512];
    snprintf(report, sizeof report,
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<cmd>key=Qos</cmd>\r\n<IP>%s</IP>\r\n<Codec>%s</Codec>\r\n"
             "<MOS>%s</MOS>\r\n<TimeDelay>%s</TimeDelay>\r\n<Jitter>%s</Jitter>\r\n"
             "<PacketLossRate>%s</PacketLossRate>\r\n",
             addresses_of(call).remote.c_str(), std::string(text_of(info.acAudioCodec)).c_str(),
             decimal(mos, 3).c_str(), decimal(sound.fRecvDelay, 6).c_str(), decimal(sound.fRecvJitter, 6).c_str(),
             decimal(sound.fRecvLossFraction, 6).c_str());
    if (const uint32_t result = sip::send_qos_info(call.connection, report))
        LOG_ERROR("PA_SendQosInfo failed lRet = 0x%x", result);
}

}  // namespace zan
