// Key frames and the other small things that the two sides of a picture ask of each other.

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/media/picture_requests.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s fail, ret:0x%x", what, result);
    return result;
}

bool runs(const CALL_S_BASIC_CALL& call, uint32_t media_type) {
    return call.media.is_started(media_type, media::send) || call.media.is_started(media_type, media::receive);
}

uint32_t media_error_if(uint32_t refused) { return refused ? uint32_t{CALL_E_ERR_MEDIA_ERROR} : 0; }

}  // namespace

uint32_t CallBasicIdrRequest(CALL_S_BASIC_CALL& call, uint32_t media_type, const uint32_t* operation) {
    enum Operation : uint32_t { open = 0, close = 1, send = 2 };
    if (!operation || (media_type != media::main_video && media_type != media::presentation))
        return CALL_E_ERR_PARAM_ERROR;

    bool& may_ask =
        media_type == media::main_video ? call.media.ask_for_video_key_frames : call.media.ask_for_data_key_frames;
    if (*operation == open) may_ask = true;
    if (*operation == close) may_ask = false;
    if (*operation != send || !may_ask) return 0;
    return logged("PA_SendIdrReqInfo", PA_SendIdrReqInfo(call.ulConnectionId, call.enProtocol, media_type));
}

uint32_t CallBasicOnRecvIdrReq(CALL_S_BASIC_CALL& call, uint32_t channel_type) {
    constexpr uint32_t both = 3;
    if (channel_type != both) return CallBasicSendVideoIdr(call, channel_type);
    const uint32_t result = CallBasicSendVideoIdr(call, media::main_video);
    return result ? result : CallBasicSendVideoIdr(call, media::presentation);
}

uint32_t CallBasicSendVideoIdr(CALL_S_BASIC_CALL& call, uint32_t media_type) {
    if ((media_type != media::main_video && media_type != media::presentation) || !runs(call, media_type)) return 0;
    return logged("MEDIA_SendIdr", MEDIA_SendIdr(call.ulMediassd, media_type));
}

uint32_t CallBasicOnVideoFreezeReqNotify(CALL_S_BASIC_CALL& call) {
    return logged("MEDIA_FreezeDecoder", MEDIA_FreezeDecoder(call.ulMediassd, 1));
}

uint32_t CallBasicForceCtrlVideo(const CALL_S_BASIC_CALL& call, uint8_t code) {
    constexpr uint8_t all = 0x1F;
    if (!runs(call, media::main_video)) return 0;
    const media::VideoControl control{call.ulMediassd, code, all, 0};
    return logged("MEDIA_VideoControl", MEDIA_VideoControl(&control));
}

uint32_t CallBasicOnChanRxParamInd(CALL_S_BASIC_CALL& call, uint32_t word, const void* data) {
    return media_error_if(logged("MEDIA_SetAllDecParams", MEDIA_SetAllDecParams(call.ulMediassd, data, word)));
}

uint32_t CallBasicOnAntilossCapNotify(CALL_S_BASIC_CALL& call, uint32_t stream_type, uint32_t direction,
                                      uint32_t method) {
    return media_error_if(
        logged("MEDIA_StartAntiLossCaps", MEDIA_StartAntiLossCaps(call.ulMediassd, method, stream_type, direction)));
}

// The rate of sound is fixed, and there is no picture yet whose rate could follow.
uint32_t CallBasicOnFlowCtrlReqNotify(uint32_t, uint32_t, uint32_t) { return CALL_E_ERR_OPERATION_ERROR; }
uint32_t CallBasicOnFlowCtrlIndNotify(uint32_t, uint32_t, uint32_t) { return CALL_E_ERR_OPERATION_ERROR; }

uint32_t CallBasicSendFlowCtrlReq(CALL_S_BASIC_CALL& call, uint32_t channel_type, uint32_t rate) {
    return call.enProtocol == protocol_h323
               ? logged("PA_RequestFlowCtrl", PA_RequestFlowCtrl(call.ulConnectionId, channel_type, rate))
               : logged("MEDIA_SendFlowCtrlReq", MEDIA_SendFlowCtrlReq(call.ulMediassd, channel_type, rate));
}

uint32_t CallBasicOnDecodeBandwidthChange(CALL_S_BASIC_CALL& call, uint32_t channel_type, uint32_t bandwidth) {
    if (channel_type == media::audio) call.media.rates.audio_receive = bandwidth;
    return 0;
}

}  // namespace zan
