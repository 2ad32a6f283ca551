// What a client can learn about a call, and set for it beforehand.

#include <iterator>

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/calls.h"

using namespace zan;

// As long as the record of each information id
constexpr size_t info_sizes[] = {
    sizeof(CALL_S_CALL_INFO),        sizeof(CALL_S_SESSION_CAP_INFO), sizeof(CALL_S_MEDIA_CHAN_INFO),
    sizeof(CALL_S_ACTUAL_CHAN_INFO), sizeof(CALL_S_MEDIA_QOS_INFO),   sizeof(CALL_S_CURRENT_STATE_INFO),
};

uint32_t zan_call_get_call_info(uint32_t callid, uint32_t infoid, void* val) {
    if (!val) {
        LOG_ERROR("Invalid param, val NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_GET_CALL_INFO, {callid, infoid});
    if (infoid < std::size(info_sizes)) answer.copy_to(static_cast<std::byte*>(val), info_sizes[infoid]);
    return answer.result;
}

uint32_t zan_call_get_channelinfo(uint32_t callid, CALL_S_STREAM_INFO* info) {
    return ask_for(info, CALL_E_MSG_GET_CHANNEL_INFO, {callid});
}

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
    return ask(CALL_E_MSG_SET_CALL_CAP, {callid, protocol, capability}, bytes_at(val, sizes[capability]));
}
