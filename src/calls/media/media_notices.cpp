/*
 * Turns what the media engine reports into events for the client and into changes of the call
 * concerned. on_media_notice receives each notice and picks a take overload by its type; types
 * without one go on to the device notices. Most overloads find the call by its session and drop
 * the notice if there is none. Scores and video quality are also kept in the call, so that later
 * notices can be compared with them and queries can read them. A key frame request is posted to
 * the call thread instead of being handled on the spot.
 */
#include "calls/media/media_notices.h"

#include <algorithm>

#include "calls/call_table.h"
#include "calls/conference/local_conference.h"
#include "calls/far_end.h"
#include "calls/media/announcements.h"
#include "calls/media/channels.h"
#include "calls/media/device_notices.h"
#include "calls/media/figures.h"
#include "calls/media/flow_control.h"
#include "calls/media/picture_requests.h"
#include "calls/presentation/wireless.h"
#include "calls/windows/windows.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "platform/call_thread/call_thread.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using namespace media;

constexpr uint32_t best_quality = 5;

// Stricter than the plain lookup: a call that is held or still being set up gives null as well, so
// its scores and quality reports are dropped.
Call* live_call_of(uint32_t session) {
    Call* call = find_call_of_session(session);
    return call && call->state == CallState::live ? call : nullptr;
}

// tell may be an event or a plain function that takes a call id first; without a call nothing
// happens.
template <typename Tell, typename... Arguments>
void tell_of(const Call* call, Tell tell, const Arguments&... arguments) {
    if (call) tell(call->id, arguments...);
}

// Scores are in thousandths, and each limit belongs to the level above it: 1999 is level 2, 2000
// is level 3, and 2800 or more is level 5.
uint32_t level_of(uint32_t mos) { return mos < 1600 ? 1 : mos < 2000 ? 2 : mos < 2400 ? 3 : mos < 2800 ? 4 : 5; }

// The shown level follows by one step a time, so that a short disturbance doesn't frighten anyone.
void tell_mos_level(Call& call, uint32_t mos) {
    uint32_t& told = call.mos_level;
    // 0 means that no level has been told yet. The count starts from the best, so a good first
    // score causes no event.
    if (told == 0) told = best_quality;
    const uint32_t level = level_of(mos);
    if (level == told) return;
    // A first score of 1500 is level 1, but 4 is told; three more such notices are needed to get
    // down to 1. Adding -1 to the unsigned number wraps round to one less, and told stays within 1
    // to 5.
    told += level > told ? 1 : -1;
    tell(events::mean_opinion_score, call.id, told);
}

// The engine gives one score, so it stands for both directions and for average, highest, lowest
// and current alike. No history is gathered here.
void keep_mos(Call& call, float mos) {
    CALL_S_STREAM_MOS& kept = call.media.mos;
    kept.ucSendMOSValidFlag = kept.ucRecvMOSValidFlag = 1;
    for (float* figure : {&kept.fSendAverageMosQ, &kept.fSendMaxMosQ, &kept.fSendMinMosQ, &kept.fSendCurMosQ,
                          &kept.fRecvAverageMosQ, &kept.fRecvMaxMosQ, &kept.fRecvMinMosQ, &kept.fRecvCurMosQ})
        *figure = mos;
}

void take(const MosValue& n) {
    Call* call = live_call_of(n.session);
    if (!call) return;
    if (n.mos == 0) {  // nothing was heard
        // This also clears the valid flags, so that a query doesn't show an old score. The level
        // last told stays, and no event goes out.
        call->media.mos = {};
        return;
    }
    constexpr float highest = 5000;
    // Limited to 0 to 5000 and cut to a whole number: 3850.7 becomes 3850, which is kept as 3.85.
    const auto mos = static_cast<uint32_t>(std::clamp(n.mos, 0.0F, highest));
    keep_mos(*call, static_cast<float>(mos) / 1000);
    constexpr uint32_t as_value = 0, as_level = 1;
    // The score is kept before this choice, so queries see it even when the setting is neither of
    // the two forms and no event is sent.
    const uint32_t form = config::mos_notice_type(call->account);
    if (form == as_value) tell(events::mean_opinion_score, call->id, mos);
    if (form == as_level) tell_mos_level(*call, mos);
}

void take(const QosReport& n) {
    if (const Call* call = live_call_of(n.session))
        tell(events::quality_report, call->id, quality_report(*call, n.figures));
}

void take(const LocalQosReport& n) {
    const Call* call = live_call_of(n.session);
    if (!call) return;
    // Fractions are cut off, not rounded: 2.9 is reported as 2.
    const auto whole = [](float value) { return static_cast<uint32_t>(value); };
    const QosFigures& figures = n.figures;
    CALL_S_LOCAL_QOS_INFO report{};
    report.ulCallID = call->id;
    report.fRecvMos = figures.mos;
    report.ulRecvJBLost = whole(figures.jitter_buffer_loss);
    report.ulRecvNetLost = whole(figures.net_loss);
    report.ulRecvJitter = whole(figures.jitter);
    report.ulRecvDelay = whole(figures.delay);
    report.ulRecvRtpLost = whole(figures.rtp_loss);
    report.fSendMos = figures.send_mos;
    report.ulSendJBLost = whole(figures.send_loss);
    report.ulSendJitter = whole(figures.send_jitter);
    // Without a codec name the report still goes out; the failure is only logged.
    logged(media::get_audio_codec(n.session, sizeof(report.acCodec), report.acCodec));
    tell(events::local_quality_report, call->id, report);
}

void take(const VideoQuality& n) {
    Call* call = find_call_of_session(n.session);
    // Only a change of level or error is worth an event, so a repeated notice ends here.
    if (!call || (call->video_quality == n.level && call->video_error == n.error)) return;
    // The level is kept as the engine gave it, and the limit of 5 is applied only to what the
    // client is told. The comparison above therefore works on the engine's own values.
    call->video_quality = n.level;
    call->video_error = n.error;
    const uint32_t level = std::min(n.level, best_quality);
    tell(events::video_quality, call->id, level, n.error, {call->id, n.error, level, call->account});
}

void take(const NetQuality& n) {
    if (const Call* call = find_call_of_session(n.session))
        tell(events::net_quality_changed, call->id, {call->id, n.error, n.level, 0});
}
void take(const AudioNetwork& n) {
    // Sound has no figures for the sending side here, so the last three fields are 0.
    if (const Call* call = find_call_of_session(n.session))
        tell(events::audio_net_info, call->id, {call->id, n.lost, n.delay, n.jitter, 0, 0, 0});
}

void take(const VideoNetwork& n) {
    if (const Call* call = find_call_of_session(n.session))
        tell(events::video_net_info, call->id,
             {call->id, n.lost, n.delay, n.jitter, n.send_lost, n.send_delay, n.send_jitter});
}

void take(const VolumeScaleChanged& n) {
    // The notice isn't looked up by session as the others are, so the current call is taken;
    // without one nobody is told.
    if (const Call* call = current_call()) tell(events::volume_scale_changed, call->id, {n.direction, n.scale});
}

void take(const SessionCodec& n) {
    const Call* call = find_call_of_session(n.session);
    if (!call) return;
    CALL_S_SESSION_CODEC codec{call->id, n.media_type & 0xFF, n.coder_type & 0xFF, {}};
    // One byte less than the buffer is offered, so the zero that the initialisation put at the end
    // remains.
    copy_text(codec.acCodecName, sizeof codec.acCodecName - 1, n.name);
    tell(events::session_codec, call->id, codec);
}

void take(const VideoDecoded& n) {
    const Call* call = find_call_of_session(n.session);
    if (!call) return;
    look_at(*call);
    tell_decoded(*call, main_video, n.width, n.height);
}
void take(const DataDecoded& n) {
    Call* call = find_call_of_session(n.session);
    // A picture that was decoded just before the slides were closed may still be reported; it must
    // not count as slides being seen.
    if (!call || !call->media.is_open(presentation, receive)) return;
    // The call takes note of the slides before the client is told their size.
    on_slides_seen(*call);
    tell_decoded(*call, presentation, n.width, n.height);
}

void tell_frame_size(EventOfCall<CALL_S_FRAME_SIZE> event, uint32_t session, uint32_t width, uint32_t height) {
    if (const Call* call = find_call_of_session(session)) tell(event, call->id, {call->id, width, height});
}
void take(const VideoFrameSize& n) { tell_frame_size(events::video_frame_size_changed, n.session, n.width, n.height); }
void take(const DataFrameSize& n) { tell_frame_size(events::data_frame_size_changed, n.session, n.width, n.height); }

void take(const AnnouncementChanged& n) { on_announcement(n.group, n.is_on_air); }

// The session is passed on as it is, without looking up a call here.
void take(const AttenderStatus& n) { set_conferee_talks(n.session, n.status); }

// Work for the call itself: what changes its session waits for the message being handled

void take(const KeyFrameRequest& n) {
    const Call* call = find_call_of_session(n.session);
    // No call owns this session, so the request is handed to the device side.
    if (!call) return ask_device_for_key_frame(n.session);
    // The id is captured rather than the pointer, since the call may be gone by the time the
    // message is handled. The notice is copied for the same reason.
    call_thread::post([call_id = call->id, n] { logged(for_call<request_key_frame>(call_id, n.media_type)); });
}
void take(const FlowControlRequested& n) {
    // Here tell_of calls an ordinary function with the call's id instead of sending an event.
    tell_of(find_call_of_session(n.session), on_flow_control_request, n.channel_type, n.rate);
}
void take(const FlowControlIndicated& n) {
    tell_of(find_call_of_session(n.session), on_flow_control, n.channel_type, n.rate);
}

}  // namespace

void on_media_notice(const media::Notice& notice) {
    std::visit(
        [&](const auto& one) {
            // Decided at compile time for each notice type. A type whose take overload is missing
            // or misspelt still compiles and silently goes to on_device_notice, so a new notice
            // needs its overload above this function.
            if constexpr (requires { take(one); })
                take(one);
            else
                on_device_notice(notice);
        },
        notice);
}

}  // namespace zan
