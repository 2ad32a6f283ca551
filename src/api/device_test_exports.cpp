// Trying devices out, and asking whether anybody uses them.

#include "adapters/media/media_adapter.h"
#include "calls/find_call.h"
#include "calls/media/media_loop.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_api.h"
#include "service/client_work.h"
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
    return run<engine::start_recording_test>(input_device, sample_freq);
}

uint32_t zan_call_eqpt_test_stop_record() { return run<engine::stop_recording_test>(); }

uint32_t zan_call_eqpt_test_start_play(uint32_t output_device, uint32_t volume, uint32_t sample_freq, uint32_t,
                                       uint32_t) {
    if (!is_device(output_device)) return CALL_E_ERR_PARAM_ERROR;
    const engine::DevicePlayTest sound{volume, sample_freq};
    return run<engine::start_playing_test>(output_device, &sound);
}

uint32_t zan_call_eqpt_test_stop_play() { return run<engine::stop_playing_test>(); }

uint32_t zan_call_open_audio_preview() { return run<media::preview_microphone>(true); }
uint32_t zan_call_close_audio_preview() { return run<media::preview_microphone>(false); }

uint32_t zan_call_loopback_request(const CALL_S_LOOPBACK_REQUEST* request) { return run<test_loop>(request); }
uint32_t zan_call_loopback_answer(const CALL_S_LOOPBACK_ANSWER* answer) { return run<answer_loop_request>(answer); }

// These answer yes or no.
uint32_t zan_call_media_get_call_basic_isIdle() { return run<all_calls_free>(); }
uint32_t zan_call_media_get_call_account_isIdle(uint32_t accountid) { return run<account_is_idle>(accountid); }

static uint32_t send_text(const Call& call, const CALL_S_DIALOG_INFO* info) {
    ContentType type;
    copy_text(type.type, text_of(info->media_type));
    copy_text(type.subtype, text_of(info->sub_media_type));
    const std::string text(text_of(info->body));
    return sip::send_text(call.connection, &type, text.c_str());
}

uint32_t zan_call_send_diaglog_info(uint32_t callid, const CALL_S_DIALOG_INFO* info) {
    return run_later<for_call<send_text>>(callid, info);
}
