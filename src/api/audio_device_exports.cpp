// Which microphone, loudspeaker and camera a client uses.

#include "api/device_requests.h"
#include "common/log.h"
#include "zan_call/media.h"

using namespace zan;

uint32_t zan_call_media_get_devices(uint32_t* count, CALL_S_DEVICE_INFO* devices, uint32_t device_type) {
    return zan_call_media_get_account_devices(0, count, devices, device_type);
}

uint32_t zan_call_media_get_account_devices(uint32_t accountid, uint32_t* count, CALL_S_DEVICE_INFO* devices,
                                            uint32_t device_type) {
    if (!count || !devices || device_type >= CALL_E_CALL_DEVICE_BUTT) {
        LOG_ERROR("Invalid param, puiNum:%p, deviceinfo:%p, devicetype:%u", static_cast<void*>(count),
                  static_cast<void*>(devices), device_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_MPROC_GET_DEVICES, {device_type, accountid});
    if (answer.came()) {
        answer.copy_to(devices, *count);
        *count = answer.message.p1();
    }
    return answer.result;
}

uint32_t zan_call_media_set_mic_index(uint32_t index) { return zan_call_media_set_account_mic_index(0, index); }
uint32_t zan_call_media_set_speak_index(uint32_t index) { return zan_call_media_set_account_speak_index(0, index); }
uint32_t zan_call_media_set_video_index(uint32_t index) { return zan_call_media_set_account_video_index(0, index); }

uint32_t zan_call_media_set_account_mic_index(uint32_t accountid, uint32_t index) {
    return checked_result(request(CALL_E_MSG_MPROC_SET_AUDIO_INPUT_INDEX, {index, accountid}));
}

uint32_t zan_call_media_set_account_speak_index(uint32_t accountid, uint32_t index) {
    return checked_result(request(CALL_E_MSG_MPROC_SET_AUDIO_OUTPUT_INDEX, {index, accountid}));
}

uint32_t zan_call_media_set_account_video_index(uint32_t accountid, uint32_t index) {
    return checked_result(request(CALL_E_MSG_MPROC_SET_VIDEO_INDEX, {index, accountid}));
}

uint32_t zan_call_media_get_mic_index(uint32_t* index) { return zan_call_media_get_account_mic_index(0, index); }
uint32_t zan_call_media_get_speak_index(uint32_t* index) { return zan_call_media_get_account_speak_index(0, index); }
uint32_t zan_call_media_get_video_index(uint32_t* index) { return zan_call_media_get_account_video_index(0, index); }

uint32_t zan_call_media_get_account_mic_index(uint32_t accountid, uint32_t* index) {
    return ask_for(index, CALL_E_MSG_MPROC_GET_MIC_INDEX, {accountid});
}

uint32_t zan_call_media_get_account_speak_index(uint32_t accountid, uint32_t* index) {
    return ask_for(index, CALL_E_MSG_MPROC_GET_SEPAK_INDEX, {accountid});
}

uint32_t zan_call_media_get_account_video_index(uint32_t accountid, uint32_t* index) {
    return ask_for(index, CALL_E_MSG_MPROC_GET_VIDEO_INDEX, {accountid});
}

uint32_t zan_call_media_set_audio_indev(uint32_t route) {
    return ask(CALL_E_MSG_MPROC_SET_AUDIO_IN_DIRECTION, {route});
}

uint32_t zan_call_media_set_audio_outdev(uint32_t route) {
    return ask(CALL_E_MSG_MPROC_SET_AUDIO_OUT_DIRECTION, {route});
}

uint32_t zan_call_set_mobile_audio_route(uint32_t route) { return zan_call_set_account_mobile_audio_route(0, route); }

uint32_t zan_call_set_account_mobile_audio_route(uint32_t accountid, uint32_t route) {
    return ask(CALL_E_MSG_MPROC_SET_MOBILE_AUDIO_ROUTE, {route, accountid});
}

uint32_t zan_call_get_mobile_audio_route(uint32_t* route) {
    return ask_for(route, CALL_E_MSG_MPROC_GET_MOBILE_AUDIO_ROUTE);
}

uint32_t zan_call_get_audio_mode(uint32_t* mode) {
    if (!mode) {
        LOG_ERROR("Invalid param, puiAuidoMode NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_MPROC_GET_AUDIO_MODE);
    answer.copy_to(mode);
    return answer.call_result();
}

uint32_t zan_call_media_enable_audioengine(uint32_t enable) {
    return ask(CALL_E_MSG_MPROC_ENABLE_AUDIOENGINE, {enable});
}
