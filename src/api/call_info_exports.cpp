// What a client can learn about a call, and set for it beforehand.

#include "calls/call_info.h"
#include "calls/find_call.h"
#include "calls/media/figures.h"
#include "calls/media/offered_media.h"
#include "common/log.h"
#include "service/client_work.h"
#include "zan_call/calls.h"

using namespace zan;

static void get_info(const Call& call, CALL_S_CALL_INFO* info) { *info = info_of(call); }

uint32_t zan_call_get_call_info(uint32_t callid, uint32_t infoid, void* val) {
    switch (infoid) {
        case 0:
            return run<for_call<get_info>>(callid, static_cast<CALL_S_CALL_INFO*>(val));
        case 1:
            return run<for_call<get_session_capabilities>>(callid, static_cast<CALL_S_SESSION_CAP_INFO*>(val));
        case 2:
            return run<for_call<get_media_channels>>(callid, static_cast<CALL_S_MEDIA_CHAN_INFO*>(val));
        case 3:
            return run<for_call<get_actual_channels>>(callid, static_cast<CALL_S_ACTUAL_CHAN_INFO*>(val));
        case 4:
            return run<for_call<get_media_quality>>(callid, static_cast<CALL_S_MEDIA_QOS_INFO*>(val));
        case 5:
            return run<for_call<get_current_state>>(callid, static_cast<CALL_S_CURRENT_STATE_INFO*>(val));
        default:
            LOG_ERROR("No support, info id = %u", infoid);
            return val ? 1 : uint32_t{CALL_E_ERR_PARAM_ERROR};
    }
}

uint32_t zan_call_get_channelinfo(uint32_t callid, CALL_S_STREAM_INFO* info) { return run<get_streams>(callid, info); }
uint32_t zan_call_get_callstatics(CALL_S_STREAM_INFO* info) { return zan_call_get_channelinfo(0, info); }

uint32_t zan_call_set_call_capability(uint32_t callid, uint32_t protocol, uint32_t capability, const void* val) {
    constexpr size_t sizes[] = {
        sizeof(CALL_S_AUX_PRIORITY_SETTING::aulPriority),
        sizeof(CALL_S_VIDEO_SETTING),
        sizeof(CALL_S_AUX_PRIORITY_SETTING),
        sizeof(CALL_S_AUX_VIDEO_SETTING),
        80,
        sizeof(CALL_S_AUDIO_SETTING),
        12,
        sizeof(CALL_S_OTHER_SETTING),
        sizeof(CALL_S_BFCP_SETTING),
        sizeof(CALL_S_DIRECTION_SETTING),
    };
    static_assert(sizes[0] == 88);
    if (!val || protocol > CALL_E_PROTOCOL_H323 || capability >= std::size(sizes)) {
        LOG_ERROR("Invalid param, val:%p, protocol:%u, cap_id:%u", val, protocol, capability);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const std::span value(static_cast<const std::byte*>(val), sizes[capability]);
    return run<for_call<set_capability_of_call>>(callid, Protocol{protocol}, capability, value);
}
