/*
 * Turns the notices of the media engine into notices for the client or work on the call.
 * CallServiceOnMediaNotice visits the variant, and overload resolution picks the take that fits
 * its type; types without their own overload go on to on_device_notice. A session is first
 * resolved to its call, and tell_of and the null checks quietly drop a notice that has none. What
 * must be remembered between notices, such as the told MOS level or a postponed view refresh, is
 * kept in the call record.
 */
#include "calls/reactions/media_notices.h"

#include <algorithm>

#include "calls/basic/call_table.h"
#include "calls/basic/far_end.h"
#include "calls/call_media.h"
#include "calls/local_conference/local_conference.h"
#include "calls/reactions/device_notices.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using namespace media;

// Serves both as the level a call starts from and as the cap for the video quality that is told.
constexpr uint32_t best_quality = 5;

// Null: the session belongs to no call (any more).
CALL_S_BASIC_CALL* call_of(uint32_t session) {
    // Either step may come up empty: the session may have no call id, or the id may no longer lead
    // to a call.
    uint32_t call_id = 0;
    return CallBasicGetCallIDBySession(session, &call_id) == 0 ? find_call(call_id) : nullptr;
}

// Null covers both a missing call and one that isn't live; whoever has to tell these apart asks
// call_of first, as CallServiceQosNotify does.
CALL_S_BASIC_CALL* live_call_of(uint32_t session) {
    CALL_S_BASIC_CALL* call = call_of(session);
    return call && call->enCallState == CALL_E_CALL_STATE_LIVE ? call : nullptr;
}

// Fits any function that takes the call id first. A null call makes it do nothing, so a lookup can
// be passed in unchecked.
template <typename Tell, typename... Arguments>
void tell_of(const CALL_S_BASIC_CALL* call, Tell tell, const Arguments&... arguments) {
    if (call) tell(call->ulCallID, arguments...);
}

// Stands in for the session lookup with notices that carry no session.
const CALL_S_BASIC_CALL* current_call() {
    CALL_S_BASIC_CALL* call = nullptr;
    return callbasicGetCurrentActiveCall(&call) == 0 ? call : nullptr;
}

// ---- How good it sounds and looks

uint32_t level_of(uint32_t mos) { return mos < 1600 ? 1 : mos < 2000 ? 2 : mos < 2400 ? 3 : mos < 2800 ? 4 : 5; }

// The shown level follows by one step a time, so that a short disturbance doesn't frighten anyone.
void tell_mos_level(CALL_S_BASIC_CALL& call, uint32_t mos) {
    uint32_t& told = call.service.mos_level;
    // Zero means no level has been told yet. Starting from 5, a first MOS of 1500 (level 1) tells
    // 4 and a second one 3, while a first MOS of 3000 tells nothing.
    if (told == 0) told = best_quality;
    const uint32_t level = level_of(mos);
    if (level == told) return;
    // Adding -1 to the unsigned level wraps round to one less. As level lies between 1 and 5 and
    // told moves towards it, told stays in that range too.
    told += level > told ? 1 : -1;
    CALL_NotifyStatisticMos(call.ulCallID, told);
}

void keep_mos(CALL_S_BASIC_CALL& call, float mos) {
    // There is one figure for everything: both directions and their average, highest, lowest and
    // current values all take the latest MOS, with no history behind them.
    CALL_S_STREAM_MOS& kept = call.media.mos;
    kept.ucSendMOSValidFlag = kept.ucRecvMOSValidFlag = 1;
    for (float* figure : {&kept.fSendAverageMosQ, &kept.fSendMaxMosQ, &kept.fSendMinMosQ, &kept.fSendCurMosQ,
                          &kept.fRecvAverageMosQ, &kept.fRecvMaxMosQ, &kept.fRecvMinMosQ, &kept.fRecvCurMosQ})
        *figure = mos;
}

void take(const MosValue& n) {
    CALL_S_BASIC_CALL* call = live_call_of(n.session);
    if (!call) return;
    constexpr float highest = 5000;
    // The clamp has to come before the cast, because converting a negative float to an unsigned
    // type is undefined. 6200 becomes 5000 and is kept as 5.0.
    const auto mos = static_cast<uint32_t>(std::clamp(n.mos, 0.0F, highest));
    keep_mos(*call, static_cast<float>(mos) / 1000);
    constexpr uint32_t as_value = 0, as_level = 1;
    // The figure has been kept by now, so a form that is neither value nor level only silences the
    // notice.
    const uint32_t form = CallConfigGetMosNtfType(call->account);
    if (form == as_value) CALL_NotifyStatisticMos(call->ulCallID, mos);
    if (form == as_level) tell_mos_level(*call, mos);
}

void take(const QosReport& n) { CallServiceQosNotify(n.session, n.figures); }

void take(const LocalQosReport& n) {
    const CALL_S_BASIC_CALL* call = live_call_of(n.session);
    if (!call) return;
    // Cuts the fraction off, so 2.9 is reported as 2; the two MOS figures stay floats.
    const auto whole = [](float value) { return static_cast<uint32_t>(value); };
    const QosFigures& figures = n.figures;
    CALL_S_LOCAL_QOS_INFO report{};
    report.ulCallID = call->ulCallID;
    report.fRecvMos = figures.mos;
    report.ulRecvJBLost = whole(figures.jitter_buffer_loss);
    report.ulRecvNetLost = whole(figures.net_loss);
    report.ulRecvJitter = whole(figures.jitter);
    report.ulRecvDelay = whole(figures.delay);
    report.ulRecvRtpLost = whole(figures.rtp_loss);
    report.fSendMos = figures.send_mos;
    report.ulSendJBLost = whole(figures.send_loss);
    report.ulSendJitter = whole(figures.send_jitter);
    // The codec name isn't part of the figures and is asked for by session; the text is empty from
    // the braces until then.
    MEDIA_GetAudioCodec(n.session, sizeof(report.acCodec), report.acCodec);
    CALL_NotifyStatisticLocalQos(call->ulCallID, &report);
}

void take(const VideoQuality& n) {
    CALL_S_BASIC_CALL* call = call_of(n.session);
    // The level is compared as it came, before the cap: a change from 6 to 7 is told again, both
    // times as 5.
    if (!call || (call->service.video_quality == n.level && call->service.video_error == n.error)) return;
    call->service.video_quality = n.level;
    call->service.video_error = n.error;
    CALL_NotifyVideQuality(call->ulCallID, std::min(n.level, best_quality), n.error);
}

void take(const NetQuality& n) { tell_of(call_of(n.session), CALL_NotifyNetQualityChange, n.error, n.level); }
void take(const AudioNetwork& n) {
    tell_of(call_of(n.session), CALL_NotifyStatisticNetInfo, n.lost, n.delay, n.jitter);
}

void take(const VideoNetwork& n) {
    const CALL_S_BASIC_CALL* call = call_of(n.session);
    if (!call) return;
    const CALL_S_NET_INFO info{call->ulCallID, n.lost, n.delay, n.jitter, n.send_lost, n.send_delay, n.send_jitter};
    CALL_NotifyVideoStatisticNetInfo(call->ulCallID, &info);
}

void take(const ServerAudioNetwork& n) {
    CALL_S_SERVER_AUDIO_NETINFO info{n.lost, n.delay, n.jitter, ""};
    copy_text(info.acText, n.text);
    tell_of(call_of(n.session), Call_NotifyReportServerAudioNetInfo, &info);
}

void take(const VqmDiagnosis& n) { tell_of(current_call(), CALL_NotifyVqmDiagnosesReport, n.first, n.second); }
void take(const VolumeScaleChanged& n) { tell_of(current_call(), CALL_NotifyVolumeScaleNotify, n.direction, n.scale); }

// ---- What is heard and seen

void take(const SessionCodec& n) {
    tell_of(call_of(n.session), CALL_NotifySessionCodec, static_cast<uint8_t>(n.media_type),
            static_cast<uint8_t>(n.coder_type), n.name.c_str());
}

void take(const RefreshView& n) {
    CALL_S_BASIC_CALL* call = call_of(n.session);
    if (!call) return;
    constexpr uint32_t preview = 4, video = 1;
    // A preview is shown whatever the state of the call and goes out as type 1. Other views go out
    // only on a live call; before that the request is put in the call record, where a newer one
    // replaces it.
    if (n.media_type == preview)
        CALL_NotifyRereshView(call->ulCallID, video, n.view);
    else if (call->enCallState == CALL_E_CALL_STATE_LIVE)
        CALL_NotifyRereshView(call->ulCallID, n.media_type, n.view);
    else
        call->service.view_refresh = {true, n.media_type, n.view};
}

void take(const VideoDecoded& n) { tell_of(call_of(n.session), CALL_NotifyDecodeSuccess, 2U); }
void take(const DataDecoded& n) {
    const CALL_S_BASIC_CALL* call = call_of(n.session);
    // Told only while the presentation stream is open for receiving. The 3 marks data, as the 2
    // above marks video.
    if (call && call->media.is_open(presentation, receive)) CALL_NotifyDecodeSuccess(call->ulCallID, 3);
}

void take(const VideoOperation& n) {
    tell_of(call_of(n.session), CALL_NotifyVideoOperation, n.operation, n.render, n.window_type);
}

template <uint32_t is_data>
void tell_frame_size(uint32_t session, uint32_t width, uint32_t height) {
    // tell_of can't be used here, since the data mark comes before the call id in this notice.
    if (const CALL_S_BASIC_CALL* call = call_of(session))
        CALL_NotifyVideoFramesizeChange(is_data, call->ulCallID, width, height);
}
void take(const VideoFrameSize& n) { tell_frame_size<0>(n.session, n.width, n.height); }
void take(const DataFrameSize& n) { tell_frame_size<1>(n.session, n.width, n.height); }

void take(const AttenderStatus& n) { CallServiceSetConfreeState(n.session, n.status); }

// ---- Work for the call itself; what changes its session waits for the message being handled

void take(const KeyFrameRequest& n) {
    // The work runs later, so it takes the call id and not the pointer, which may be stale by
    // then. The notice is copied as well, because the reference ends with this visit; the
    // operation's address points into that copy.
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        call_thread::post([call_id = call->ulCallID, n] { CallBasicIdrRequest(call_id, n.media_type, &n.operation); });
}
void take(const ReinviteRequested& n) {
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        call_thread::post([call_id = call->ulCallID] { CallBasicOnReinviteReqNotify(call_id); });
}
void take(const FlowControlRequested& n) {
    // Handled at once, unlike the key frame and reinvite requests, which are posted.
    tell_of(call_of(n.session), CallBasicOnFlowCtrlReqNotify, n.channel_type, n.rate);
}
void take(const FlowControlIndicated& n) {
    tell_of(call_of(n.session), CallBasicOnFlowCtrlIndNotify, n.channel_type, n.rate);
}
void take(const FlowControlToSend& n) {
    if (CALL_S_BASIC_CALL* call = call_of(n.session)) CallBasicSendFlowCtrlReq(call, n.channel_type, n.rate);
}
void take(const DecodeBandwidthChanged& n) {
    tell_of(call_of(n.session), CallBasicOnDecodeBandwidthChange, 0U, n.bandwidth);
}

// The overloads for a named type are more specialised and win over this one. A new kind of notice
// without its own take lands here, so on_device_notice must accept it or the visit won't compile.
void take(const auto& notice) { on_device_notice(notice); }

}  // namespace

uint32_t CallServiceQosNotify(uint32_t session, const media::QosFigures& figures) {
    // Two lookups keep two cases apart: no call for the session is an error, while a call that
    // isn't live gives 0 and no report.
    if (!call_of(session)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const CALL_S_BASIC_CALL* call = live_call_of(session);
    if (!call) return 0;
    const CALL_S_STATISTIC_QOS report = quality_report(call->ulCallID, figures);
    return CALL_NotifyStatisticQos(call->ulCallID, &report);
}

void CallServiceOnMediaNotice(const media::Notice& notice) {
    std::visit([](const auto& one) { take(one); }, notice);
}

}  // namespace zan
