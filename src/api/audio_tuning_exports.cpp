// Equalizer, echo canceller, camera picture and hardware codecs.

#include <bit>

#include "adapters/media/media_adapter.h"
#include "calls/media/engine.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "service/client_work.h"
#include "zan_call/media.h"

using namespace zan;

namespace {

uint32_t set_echo_canceller(const call_s_audio_aec_params* params) {
    const auto echo = std::bit_cast<media::EchoCancellerParams>(*params);
    return media::set_echo_canceller(echo);
}

}  // namespace

uint32_t zan_call_set_EQ_param(const call_s_audio_eq_config* config, uint32_t direction) {
    return run<engine::set_equalizer>(direction, config);
}

uint32_t zan_call_get_EQ_param(call_s_audio_eq_config* config, uint32_t direction) {
    constexpr uint32_t both_directions = 2;
    if (!config) {
        LOG_ERROR("Invalid param, pstEqConfig NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t wanted = config->paramsdirection != 0 ? config->paramsdirection : both_directions;
    return with_call_codes(run<engine::get_equalizer>(direction, wanted, config));
}

uint32_t zan_call_set_preset_EQ_param(uint32_t preset) { return run<engine::set_preset_equalizer>(preset); }
uint32_t zan_call_set_AEC_params(const call_s_audio_aec_params* params) { return run<set_echo_canceller>(params); }

uint32_t zan_call_set_audio_dev_options(uint32_t noise_cancelling, uint32_t echo_cancelling, uint32_t gain_control) {
    return run<process_voice>(noise_cancelling, echo_cancelling, gain_control);
}

static uint32_t tune_camera(const call_s_hardware_params* params) {
    constexpr uint32_t brightest = 100, strongest = 100, farthest = 100, nearest = 400;
    const auto& [brightness, contrast, zoom] = *params;
    if (brightness > brightest || contrast > strongest || zoom < farthest || zoom > nearest)
        return CALL_E_ERR_PARAM_ERROR;
    return media::set_camera_tuning(
        {static_cast<uint8_t>(brightness), static_cast<uint8_t>(contrast), static_cast<uint16_t>(zoom)});
}

static void tell_camera_tuning(call_s_hardware_params* params) {
    const auto [brightness, contrast, zoom] = media::camera_tuning();
    *params = {brightness, contrast, zoom};
}

uint32_t zan_call_set_hardware_params(const call_s_hardware_params* params) { return run<tune_camera>(params); }
uint32_t zan_call_get_hardware_params(call_s_hardware_params* params) { return run<tell_camera_tuning>(params); }

static void get_acceleration(uint32_t account, CALL_S_HDACCELERATE* state) {
    const CALL_S_CFG_HD_ACCELERATE switches = config::hd_acceleration(account);
    static_assert(sizeof *state == sizeof switches);
    *state = std::bit_cast<CALL_S_HDACCELERATE>(switches);
}

uint32_t zan_call_media_get_hdaccelerate(CALL_S_HDACCELERATE* state) {
    return zan_call_media_get_hdaccelerate_for_account(0, state);
}

uint32_t zan_call_media_get_hdaccelerate_for_account(uint32_t accountid, CALL_S_HDACCELERATE* state) {
    return run<get_acceleration>(accountid, state);
}
