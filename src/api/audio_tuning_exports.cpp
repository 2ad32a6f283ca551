// Equalizer, echo canceller, camera picture and hardware codecs.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/media.h"

using namespace zan;

uint32_t zan_call_set_EQ_param(const call_s_audio_eq_config* config, uint32_t direction) {
    return ask(CALL_E_MSG_SET_EQ_PARAMS, {0, direction}, config);
}

uint32_t zan_call_get_EQ_param(call_s_audio_eq_config* config, uint32_t direction) {
    constexpr uint32_t both_directions = 2;
    if (!config) {
        LOG_ERROR("Invalid param, pstEqConfig NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t wanted = config->paramsdirection != 0 ? config->paramsdirection : both_directions;
    const Answer answer = request(CALL_E_MSG_GET_EQ_PARAMS, {wanted, direction});
    answer.copy_to(config);
    return answer.call_result();
}

uint32_t zan_call_set_preset_EQ_param(uint32_t preset) { return ask(CALL_E_MSG_SET_PRESET_EQ_PARAMS, {preset}); }

uint32_t zan_call_set_AEC_params(const call_s_audio_aec_params* params) {
    return ask(CALL_E_MSG_SET_AEC_PARAMS, {}, params);
}

uint32_t zan_call_set_audio_dev_options(uint32_t noise_cancelling, uint32_t echo_cancelling, uint32_t gain_control) {
    return ask(CALL_E_MSG_SET_AUDIODEVICE_OPTION, {noise_cancelling, echo_cancelling, gain_control});
}

uint32_t zan_call_set_hardware_params(const call_s_hardware_params* params) {
    return ask(CALL_E_MSG_MPROC_SET_HARDWARE_PARAMS, {}, params);
}

uint32_t zan_call_get_hardware_params(call_s_hardware_params* params) {
    return ask_for(params, CALL_E_MSG_MPROC_GET_HARDWARE_PARAMS, {}, params);
}

uint32_t zan_call_media_get_hdaccelerate(CALL_S_HDACCELERATE* state) {
    return zan_call_media_get_hdaccelerate_for_account(0, state);
}

uint32_t zan_call_media_get_hdaccelerate_for_account(uint32_t accountid, CALL_S_HDACCELERATE* state) {
    return ask_for(state, CALL_E_MSG_MPROC_GET_HDACCELERATE, {accountid});
}
