// The presentation: a second picture stream, also over wireless links.

#include "calls/find_call.h"
#include "calls/presentation/presentation.h"
#include "calls/presentation/wireless.h"
#include "common/log.h"
#include "service/client_work.h"
#include "zan_call/config.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_start_data(uint32_t callid) { return run_later<for_call<start_presenting>>(callid); }
uint32_t zan_call_stop_data(uint32_t callid) { return run_later<for_call<stop_presenting>>(callid); }

uint32_t zan_call_register_capture_screen_func(CALL_FN_CAPTURE_SCREEN function) {
    if (!function) {
        LOG_ERROR("Invalid param, capture_screen_func NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return zan_call_set_cfg(CALL_D_CFG_DATA_CAPTURE_FUNC, &function);
}

uint32_t zan_call_data_control(const CALL_S_VIDEO_CONTROL* control) {
    constexpr CALL_S_VIDEO_CONTROL none{};
    return run<control_presentation>(control ? control : &none);
}

uint32_t zan_call_get_data_maxframesize(uint32_t, uint32_t* max_frame_size) {
    if (!max_frame_size) return CALL_E_ERR_PARAM_ERROR;
    *max_frame_size = 0;  // no limit
    return 0;
}

uint32_t zan_call_get_aux_tokenstate(uint32_t callid, uint32_t* state) {
    constexpr int patience = 6000;  // ms
    return run<get_presentation_token, patience>(callid, state);
}

uint32_t zan_call_enable_vyre_data(uint32_t enable) { return run<enable_wireless_presentation>(enable); }
uint32_t zan_call_set_vyre_codec(uint32_t codec_type, const call_s_codec_info* codec) {
    return codec ? run_later<set_wireless_codec>(codec_type, codec) : 1;
}
uint32_t zan_call_start_local_vyreaux() { return run_later<start_wireless_presentation>(); }
uint32_t zan_call_stop_local_vyreaux() { return run_later<stop_wireless_presentation>(); }

uint32_t zan_call_init_vyre_audio(const vyre_audio_param* param) {
    return param ? not_built() : uint32_t{CALL_E_ERR_PARAM_ERROR};
}
uint32_t zan_call_uinit_vyre_audio() { return not_built(); }

uint32_t zan_call_send_call_audio(uint32_t, uint32_t, uint32_t) { return not_built(); }

uint32_t zan_call_media_audio_op(uint32_t, const audio_op* operation) {
    return operation ? not_built() : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

uint32_t zan_call_audio_gain_op(uint32_t, const audio_gain_op* operation) {
    return operation ? not_built() : uint32_t{CALL_E_ERR_PARAM_ERROR};
}
