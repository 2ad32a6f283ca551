// How well a call is heard and seen.

#include "common/log.h"
#include "common/text.h"
#include "events/call_facts.h"
#include "events/events.h"
#include "events/post_event.h"
#include "platform/media/media_api.h"

namespace zan {

static CALL_S_ACCOUNT_CALL with_account(uint32_t call_id) { return {account_of(call_id), call_id}; }

uint32_t CALL_NotifySessionCodec(uint32_t call_id, uint8_t media_type, uint8_t codec_type, const char* name) {
    CALL_S_SESSION_CODEC codec{call_id, media_type, codec_type, {}};
    copy_text(codec.acCodecName, sizeof codec.acCodecName - 1, text_or_empty(name));
    return post_event(CALL_E_EVT_SESSION_CODEC, {call_id, account_of(call_id)}, codec);
}

uint32_t CALL_NotifyNetQualityChange(uint32_t call_id, uint32_t error, uint32_t level) {
    return post_event(CALL_E_EVT_NET_QUALITY_CHANGE, {call_id, account_of(call_id)},
                      CALL_S_NET_QUALITY{call_id, error, level, 0});
}

uint32_t CALL_NotifyStatisticNetInfo(uint32_t call_id, uint32_t lost, uint32_t delay, uint32_t jitter) {
    return post_event(CALL_E_EVT_STATISTIC_NETINFO, {call_id, account_of(call_id)},
                      CALL_S_NET_INFO{call_id, lost, delay, jitter, 0, 0, 0});
}

uint32_t CALL_NotifyStatisticMos(uint32_t call_id, uint32_t mos) {
    return post_event(CALL_E_EVT_STATISTIC_MOS, {call_id, mos}, with_account(call_id));
}

uint32_t CALL_NotifyStatisticQos(uint32_t call_id, const CALL_S_STATISTIC_QOS* qos) {
    return post_event(CALL_E_EVT_STATISTIC_QOS, {call_id, account_of(call_id)}, qos);
}

uint32_t CALL_NotifyStatisticLocalQos(uint32_t call_id, const CALL_S_LOCAL_QOS_INFO* qos) {
    return post_event(CALL_E_EVT_STATISTIC_LOCAL_QOS, {call_id, account_of(call_id)}, qos);
}

uint32_t CALL_NotifyQosBaseInfo(uint32_t call_id) {
    const CallFacts call = facts_of_call(call_id);
    if (!call.exists) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    CALL_S_QOS_BASE_INFO info{};
    media::MediaAddress address;
    if (MEDIA_GetCurIPAddr(call.media_session, &address) == 0) {
        copy_text(info.acLocalAddr, address.acAddr.data());
        info.ulAddrType = address.uiFamily;
    }
    MEDIA_GetVersion(info.acVersion, info.acSecondVersion, sizeof info.acVersion);
    return post_event(CALL_E_EVT_QOS_BASE_INFO, {call_id}, info);
}

uint32_t CALL_NotifyVideoStatisticNetInfo(uint32_t call_id, const CALL_S_NET_INFO* info) {
    return post_event(CALL_E_EVT_VIDEO_STATISTIC_NETINFO, {call_id, account_of(call_id)}, info);
}

uint32_t CALL_NotifyVideQuality(uint32_t call_id, uint32_t level, uint32_t error) {
    return post_event(CALL_E_EVT_VIDEO_QUALITY, {call_id, level, error},
                      CALL_S_VIDEO_QUALITY{call_id, error, level, account_of(call_id)});
}

uint32_t CALL_NotifyNoStreamTime(uint32_t call_id, uint32_t seconds) {
    return post_event(CALL_E_EVT_NO_STREAM_DURATION, {call_id, seconds}, with_account(call_id));
}

uint32_t Call_NotifyReportServerAudioNetInfo(uint32_t call_id, const CALL_S_SERVER_AUDIO_NETINFO* info) {
    return post_event(CALL_E_EVT_SERVER_AUDIO_NETINFO_REPORT, {call_id}, info);
}

uint32_t CALL_NotifyVqmDiagnosesReport(uint32_t id, uint32_t a, uint32_t b) {
    return post_event(CALL_E_EVT_VQM_DIAGNOSES_REPORT, {id}, CALL_S_VQM_REPORT{a, b});
}

}  // namespace zan
