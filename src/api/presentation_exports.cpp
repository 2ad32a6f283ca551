// The presentation: a second picture stream, also over wireless links.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/video.h"

using namespace zan;
using namespace std::chrono_literals;

uint32_t zan_call_start_data(uint32_t callid) { return post(CALL_E_MSG_CALL_START_DATA, {callid}); }
uint32_t zan_call_stop_data(uint32_t callid) { return post(CALL_E_MSG_CALL_STOP_DATA, {callid}); }

uint32_t zan_call_data_control(const CALL_S_VIDEO_CONTROL* control) {
    return ask(CALL_E_MSG_MPROC_DATA_CONTROL, {}, control ? *control : CALL_S_VIDEO_CONTROL{});
}

uint32_t zan_call_get_data_maxframesize(uint32_t callid, uint32_t* max_frame_size) {
    return ask_for(max_frame_size, CALL_E_MSG_GET_DATA_MAX_FRAME_SIZE, {callid});
}

uint32_t zan_call_get_aux_tokenstate(uint32_t callid, uint32_t* state) {
    if (!state) {
        LOG_ERROR("Invalid param, pTokenState NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_GET_AUX_TOKENSTATE, {callid}, {}, 6000ms);
    if (answer.came()) *state = answer.message.p1();
    return answer.call_result();
}

uint32_t zan_call_enable_vyre_data(uint32_t enable) { return ask(CALL_E_MSG_ENABLE_VYRE_DATA, {enable}); }

uint32_t zan_call_set_vyre_codec(uint32_t codec_type, const call_s_codec_info* codec) {
    return post(CALL_E_MSG_SET_VYRE_CODEC, {codec_type}, {codec, 1});
}

uint32_t zan_call_start_local_vyreaux() { return post(CALL_E_MSG_START_LOCAL_VYREAUX); }
uint32_t zan_call_stop_local_vyreaux() { return post(CALL_E_MSG_STOP_LOCAL_VYREAUX); }
uint32_t zan_call_init_vyre_audio(const vyre_audio_param* param) { return ask(CALL_E_MSG_INIT_VYRE_AUDIO, {}, param); }
uint32_t zan_call_uinit_vyre_audio() { return ask(CALL_E_MSG_UINIT_VYRE_AUDIO); }

uint32_t zan_call_send_call_audio(uint32_t callid, uint32_t is_send, uint32_t processid) {
    return post(CALL_E_MSG_SEND_CALL_AUDIO, {callid, is_send}, &processid);
}

uint32_t zan_call_media_audio_op(uint32_t processid, const audio_op* operation) {
    return post(CALL_E_MSG_SUBPROCESS_AUDIO_DEV_OP, {processid}, operation);
}

uint32_t zan_call_audio_gain_op(uint32_t callid, const audio_gain_op* operation) {
    return post(CALL_E_MSG_CALL_AUDIO_GAIN_OP, {callid}, operation);
}
