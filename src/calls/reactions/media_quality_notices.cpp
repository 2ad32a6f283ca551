// What the media engine notices about the sound and picture of a call.

#include <algorithm>

#include "calls/basic_calls.h"
#include "calls/call_media.h"
#include "calls/call_services.h"
#include "calls/reactions/device_notices.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "messages/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

CALL_S_STATISTIC_QOS quality_report(uint32_t call_id, const media::QosFigures& figures);

namespace {

constexpr uint32_t best_quality = 5;
// What the CallService functions answer when a session leads to no call; the take overloads below
// drop such results.
constexpr uint32_t no_call = CALL_E_ERR_CALLID_NOEXIT_ERROR;

// Null: the session belongs to no call (any more).
CALL_S_BASIC_CALL* call_of(uint32_t session) {
    uint32_t call_id = 0;
    // A session id that still resolves isn't enough, since find_call may also return null for the
    // call it names.
    return CallBasicGetCallIDBySession(session, &call_id) == 0 ? find_call(call_id) : nullptr;
}

// Merges two cases into null: no call, and a call in another state than live. The reports that
// need a live call therefore ask call_of beforehand to choose their return value.
CALL_S_BASIC_CALL* live_call_of(uint32_t session) {
    CALL_S_BASIC_CALL* call = call_of(session);
    return call && call->enCallState == CALL_E_CALL_STATE_LIVE ? call : nullptr;
}

// The MOS is in thousandths and each bound belongs to the level above it: 1599 is level 1, 1600 is
// level 2, 2799 is level 4 and 2800 is level 5.
uint32_t level_of(uint32_t mos) { return mos < 1600 ? 1 : mos < 2000 ? 2 : mos < 2400 ? 3 : mos < 2800 ? 4 : 5; }

// The shown level follows by one step a time, so that a short disturbance doesn't frighten anyone.
uint32_t tell_mos_level(CALL_S_BASIC_CALL& call, uint32_t mos) {
    // A reference into the call record, so the step made below is still there for the next report.
    uint32_t& told = call.service.mos_level;
    // A call that has been told nothing counts as best. Reports of 1700, 1700 and 2900 (levels 2,
    // 2 and 5) then tell 4, 3 and 4.
    if (told == 0) told = best_quality;
    const uint32_t level = level_of(mos);
    // With a steady level the client hears nothing more once the told level has caught up.
    if (level == told) return 0;
    // The -1 wraps in unsigned arithmetic and comes out as one less. The step always goes towards
    // level, so told can't leave the range 1 to 5.
    told += level > told ? 1 : -1;
    return CALL_NotifyStatisticMos(call.ulCallID, told);
}

void keep_mos(CALL_S_BASIC_CALL& call, float mos) {
    CALL_S_STREAM_MOS& kept = call.media.mos;
    // Both directions are marked valid although there is only one figure; the loop below gives it
    // to all eight fields.
    kept.ucSendMOSValidFlag = kept.ucRecvMOSValidFlag = 1;
    for (float* figure : {&kept.fSendAverageMosQ, &kept.fSendMaxMosQ, &kept.fSendMinMosQ, &kept.fSendCurMosQ,
                          &kept.fRecvAverageMosQ, &kept.fRecvMaxMosQ, &kept.fRecvMinMosQ, &kept.fRecvCurMosQ})
        *figure = mos;
}

}  // namespace

// Takes the MOS in thousandths. An unknown session is an error; otherwise the answer is 0, whether
// or not the call is live and whatever the notice to the client returned.
uint32_t CallServiceMosNotify(uint32_t session, uint32_t mos) {
    if (!call_of(session)) return no_call;
    CALL_S_BASIC_CALL* call = live_call_of(session);
    if (!call) return 0;
    constexpr uint32_t highest = 5000;
    // Caps the value before it is both kept and told, so 7000 is kept as 5.0 and told as 5000.
    mos = std::min(mos, highest);
    keep_mos(*call, static_cast<float>(mos) / 1000);
    constexpr uint32_t as_value = 0, as_level = 1;
    const uint32_t form = CallConfigGetMosNtfType(call->account);
    // The two forms exclude each other, and with any other form the client hears nothing, though
    // the figure has been kept.
    if (form == as_value) CALL_NotifyStatisticMos(call->ulCallID, mos);
    if (form == as_level) tell_mos_level(*call, mos);
    return 0;
}

uint32_t CallServiceQosNotify(uint32_t session, const media::QosFigures& figures) {
    // The first lookup only serves the return value: a session without a call is an error, a call
    // that isn't live yet or any more is not.
    if (!call_of(session)) return no_call;
    const CALL_S_BASIC_CALL* call = live_call_of(session);
    if (!call) return 0;
    const CALL_S_STATISTIC_QOS report = quality_report(call->ulCallID, figures);
    return CALL_NotifyStatisticQos(call->ulCallID, &report);
}

uint32_t CallServiceLocalQosNotify(uint32_t session, const media::QosFigures& figures) {
    if (!call_of(session)) return no_call;
    const CALL_S_BASIC_CALL* call = live_call_of(session);
    if (!call) return 0;
    // The whole figures lose their fraction, 7.8 becoming 7, while the MOS of both directions is
    // passed on as a float.
    const auto whole = [](float value) { return static_cast<uint32_t>(value); };
    // Filled by position, so the order has to follow the fields of the struct: the receiving
    // figures, then the sending ones, then the codec text.
    CALL_S_LOCAL_QOS_INFO report{call->ulCallID,
                                 figures.mos,
                                 whole(figures.jitter_buffer_loss),
                                 whole(figures.net_loss),
                                 whole(figures.jitter),
                                 whole(figures.delay),
                                 whole(figures.rtp_loss),
                                 figures.send_mos,
                                 whole(figures.send_loss),
                                 whole(figures.send_jitter),
                                 ""};
    // Writes the codec name over the empty text, limited by the size of the field; it has to
    // happen before the report is handed on.
    MEDIA_GetAudioCodec(session, sizeof(report.acCodec), report.acCodec);
    return CALL_NotifyStatisticLocalQos(call->ulCallID, &report);
}

uint32_t CallServiceNetQualityChange(uint32_t session, uint32_t error, uint32_t level) {
    const CALL_S_BASIC_CALL* call = call_of(session);
    // The result of the notice is the function's own result, so a caller sees a failed notice as
    // well as a missing call.
    return call ? CALL_NotifyNetQualityChange(call->ulCallID, error, level) : no_call;
}

uint32_t CallServiceStatisticNetInfo(uint32_t session, uint32_t lost, uint32_t delay, uint32_t jitter) {
    const CALL_S_BASIC_CALL* call = call_of(session);
    return call ? CALL_NotifyStatisticNetInfo(call->ulCallID, lost, delay, jitter) : no_call;
}

uint32_t CallServiceNotifyVideoQuality(uint32_t session, uint32_t level, uint32_t error) {
    CALL_S_BASIC_CALL* call = call_of(session);
    if (!call) return no_call;
    // The same pair of level and error as last time is success without a notice. A change in
    // either one is told.
    if (call->service.video_quality == level && call->service.video_error == error) return 0;
    call->service.video_quality = level;
    call->service.video_error = error;
    // Only the told level is capped at 5; the record above keeps the level as it came, because
    // that is what the next one is compared with.
    return CALL_NotifyVideQuality(call->ulCallID, std::min(level, best_quality), error);
}

uint32_t CallServiceNotifyVideoOperation(uint32_t session, uint32_t operation, uint32_t render, uint32_t type) {
    const CALL_S_BASIC_CALL* call = call_of(session);
    return call ? CALL_NotifyVideoOperation(call->ulCallID, operation, render, type) : no_call;
}

uint32_t CallServiceRefreshView(uint32_t session, uint32_t media_type, uint32_t view) {
    CALL_S_BASIC_CALL* call = call_of(session);
    if (!call) return no_call;
    constexpr uint32_t preview = 4, video = 1;
    // Comes before the state check, so a preview isn't held back before the call is live. It is
    // told as type 1, not 4.
    if (media_type == preview) return CALL_NotifyRereshView(call->ulCallID, video, view);
    if (call->enCallState == CALL_E_CALL_STATE_LIVE) return CALL_NotifyRereshView(call->ulCallID, media_type, view);
    // Only one refresh is kept: a second request before the call is live replaces the first.
    call->service.view_refresh = {true, media_type, view};
    return 0;
}

uint32_t CallServiceMediaDecodeSuccess(uint32_t session, uint32_t media_type) {
    const CALL_S_BASIC_CALL* call = call_of(session);
    if (!call) return no_call;
    constexpr uint32_t data = 3;
    // Decoded data with no open presentation stream to receive it is refused with 1, which keeps
    // it apart from no_call. Other media types aren't checked.
    if (media_type == data && !call->media.is_open(media::presentation, media::receive)) return 1;
    return CALL_NotifyDecodeSuccess(call->ulCallID, media_type);
}

// ---- Which of them a notice is for

CALL_S_STATISTIC_QOS quality_report(uint32_t call_id, const media::QosFigures& figures);

namespace {

// Works for any function whose first parameter is the call id, and does nothing if the session has
// no call.
template <typename Tell, typename... Arguments>
void tell_call(uint32_t session, Tell tell, const Arguments&... arguments) {
    if (const CALL_S_BASIC_CALL* call = call_of(session)) tell(call->ulCallID, arguments...);
}

// For notices without a session: they go to the current active call, or nowhere if there is none.
template <typename Tell, typename... Arguments>
void tell_current_call(Tell tell, const Arguments&... arguments) {
    CALL_S_BASIC_CALL* call = nullptr;
    if (callbasicGetCurrentActiveCall(&call) == 0) tell(call->ulCallID, arguments...);
}

using namespace media;

void take(const VideoOperation& n) { CallServiceNotifyVideoOperation(n.session, n.operation, n.render, n.window_type); }
void take(const NetQuality& n) { CallServiceNetQualityChange(n.session, n.error, n.level); }
void take(const AudioNetwork& n) { CallServiceStatisticNetInfo(n.session, n.lost, n.delay, n.jitter); }
// Negative values are raised to 0 before the cast, which would be undefined for them; the upper
// limit is left to CallServiceMosNotify.
void take(const MosValue& n) { CallServiceMosNotify(n.session, static_cast<uint32_t>(std::max(n.mos, 0.0F))); }
void take(const VideoQuality& n) { CallServiceNotifyVideoQuality(n.session, n.level, n.error); }
void take(const RefreshView& n) { CallServiceRefreshView(n.session, n.media_type, n.view); }
void take(const VideoDecoded& n) { CallServiceMediaDecodeSuccess(n.session, 2); }
void take(const DataDecoded& n) { CallServiceMediaDecodeSuccess(n.session, 3); }
void take(const QosReport& n) { CallServiceQosNotify(n.session, n.figures); }
void take(const LocalQosReport& n) { CallServiceLocalQosNotify(n.session, n.figures); }
void take(const AttenderStatus& n) { CallServiceSetConfreeState(n.session, n.status); }

void take(const VideoNetwork& n) {
    // The call id is needed twice, inside the record and beside it, which is why tell_call doesn't
    // fit here.
    if (const CALL_S_BASIC_CALL* call = call_of(n.session)) {
        const CALL_S_NET_INFO info{call->ulCallID, n.lost, n.delay, n.jitter, n.send_lost, n.send_delay, n.send_jitter};
        CALL_NotifyVideoStatisticNetInfo(call->ulCallID, &info);
    }
}

void take(const ServerAudioNetwork& n) {
    CALL_S_SERVER_AUDIO_NETINFO info{n.lost, n.delay, n.jitter, ""};
    copy_text(info.acText, n.text);
    tell_call(n.session, Call_NotifyReportServerAudioNetInfo, &info);
}

void take(const SessionCodec& n) {
    tell_call(n.session, CALL_NotifySessionCodec, static_cast<uint8_t>(n.media_type),
              static_cast<uint8_t>(n.coder_type), n.name.c_str());
}

void take(const VideoFrameSize& n) {
    // The mark for video (0) or data (1) comes before the call id, so this can't go through
    // tell_call either.
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        CALL_NotifyVideoFramesizeChange(0, call->ulCallID, n.width, n.height);
}
void take(const DataFrameSize& n) {
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        CALL_NotifyVideoFramesizeChange(1, call->ulCallID, n.width, n.height);
}

void take(const VqmDiagnosis& n) { tell_current_call(CALL_NotifyVqmDiagnosesReport, n.first, n.second); }
void take(const VolumeScaleChanged& n) { tell_current_call(CALL_NotifyVolumeScaleNotify, n.direction, n.scale); }

// Work for the call itself; what changes its session waits for the message being handled.
void take(const KeyFrameRequest& n) {
    // Posted with the id and a copy of the notice, since both the call and the notice may be gone
    // when the work runs.
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        call_thread::post([call_id = call->ulCallID, n] { CallBasicIdrRequest(call_id, n.media_type, &n.operation); });
}
void take(const ReinviteRequested& n) {
    // Only the id is captured, which leaves it to CallBasicOnReinviteReqNotify to find the call
    // when its turn comes.
    if (const CALL_S_BASIC_CALL* call = call_of(n.session))
        call_thread::post([call_id = call->ulCallID] { CallBasicOnReinviteReqNotify(call_id); });
}
void take(const FlowControlRequested& n) { tell_call(n.session, CallBasicOnFlowCtrlReqNotify, n.channel_type, n.rate); }
void take(const FlowControlIndicated& n) { tell_call(n.session, CallBasicOnFlowCtrlIndNotify, n.channel_type, n.rate); }
// Needs the call itself and not its id, and runs at once, so the pointer isn't kept beyond this
// line.
void take(const FlowControlToSend& n) {
    if (CALL_S_BASIC_CALL* call = call_of(n.session)) CallBasicSendFlowCtrlReq(call, n.channel_type, n.rate);
}
void take(const DecodeBandwidthChanged& n) { tell_call(n.session, CallBasicOnDecodeBandwidthChange, 0u, n.bandwidth); }

// Catches the notice types that have no overload of their own above, because an exact,
// non-template match is preferred. Removing one of those overloads would send its notices here.
void take(const auto& notice) { on_device_notice(notice); }

}  // namespace

void CallServiceOnMediaNotice(const media::Notice& notice) {
    // The generic lambda is instantiated for each type in the variant, so the choice of take is
    // made at compile time.
    std::visit([](const auto& one) { take(one); }, notice);
}

}  // namespace zan
