// Trying devices out, and asking whether anybody uses them.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/media.h"

using namespace zan;

constexpr uint32_t last_device = 8;

static bool is_device(uint32_t device) {
    if (device > last_device)
        LOG_ERROR("Invalid param, audiodev(%u) > CALL_E_AUD_DEV_ROUTE_MAX(%u)", device, last_device);
    return device <= last_device;
}

uint32_t zan_call_eqpt_test_start_record(uint32_t input_device, uint32_t, uint32_t sample_freq) {
    if (!is_device(input_device)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_MPROC_TEST_STARTRECORD, {input_device, sample_freq});
}

uint32_t zan_call_eqpt_test_stop_record() { return ask(CALL_E_MSG_MPROC_TEST_STOPRECORD); }

uint32_t zan_call_eqpt_test_start_play(uint32_t output_device, uint32_t volume, uint32_t sample_freq,
                                       uint32_t bit_width, uint32_t amplifier_type) {
    if (!is_device(output_device)) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t sound[] = {volume, sample_freq, bit_width, amplifier_type};
    return ask(CALL_E_MSG_MPROC_TEST_STARTPLAY, {output_device}, rows(sound, 4));
}

uint32_t zan_call_eqpt_test_stop_play() { return ask(CALL_E_MSG_MPROC_TEST_STOPPLAY); }
uint32_t zan_call_open_audio_preview() { return ask(CALL_E_MSG_MPROC_OPEN_AUDIO_PREVIEW); }
uint32_t zan_call_close_audio_preview() { return ask(CALL_E_MSG_MPROC_CLOSE_AUDIO_PREVIEW); }

uint32_t zan_call_loopback_request(const CALL_S_LOOPBACK_REQUEST* request) {
    return ask(CALL_E_MSG_MEDIA_LOOPBACK_REQ, {}, request);
}

uint32_t zan_call_loopback_answer(const CALL_S_LOOPBACK_ANSWER* answer) {
    return ask(CALL_E_MSG_MEDIA_LOOPBACK_RSP, {}, answer);
}

uint32_t zan_call_media_get_call_basic_isIdle() { return ask(CALL_E_MSG_GET_CALLABASIC_ISIDLE); }

uint32_t zan_call_media_get_call_account_isIdle(uint32_t accountid) {
    return ask(CALL_E_MSG_GET_CALLACCOUNT_ISIDLE, {accountid});
}

uint32_t zan_call_send_diaglog_info(uint32_t callid, const CALL_S_DIALOG_INFO* info) {
    return post(CALL_E_MSG_SEND_DIALOG_INFO, {callid}, info);
}
