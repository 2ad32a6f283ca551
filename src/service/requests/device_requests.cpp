// A client chooses its microphone and loudspeaker, and sets how they sound.

#include <bit>

#include "adapters/media/media_adapter.h"
#include "calls/find_call.h"
#include "calls/media/device_notices.h"
#include "calls/media/devices.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"
#include "zan_call/media.h"

namespace zan {
namespace {

// A question that takes nothing and gives one value.
template <auto question>
void answer_value(Request& request) {
    [&]<typename T>(Result (*ask)(T*)) {
        T value{};
        const uint32_t result = ask(&value);
        request.reply_record(result, value);
    }(question);
}

// What an account uses.
template <auto question>
void answer_setting(Request& request) {
    [&]<typename T>(void (*ask)(uint32_t, T*)) {
        T value{};
        ask(request.p1(), &value);
        request.reply_record(0, value);
    }(question);
}

// Kept for the account, and used at once when its settings are the ones in use.
template <auto keep, auto use>
void choose(Request& request) {
    keep(request.p2(), request.p1());
    request.reply(config::can_be_set_now(request.p2()) ? use(request.p1()) : 0);
}

void look_for_new_devices() {
    if (!terminal_devices_changed()) return;
    constexpr uint32_t accounts = 24;
    for (uint32_t account = 0; account < accounts; ++account)
        if (account == 0 || (config::has_several_users() && config::is_account_enabled(account, 0)))
            logged(config::take_over_media_abilities(account));
    set_terminal_devices_changed(0);
}

void get_devices(Request& request) {
    using List = void (*)(uint32_t, uint32_t*, CALL_S_DEVICE_INFO*);
    constexpr List lists[] = {config::get_microphones, config::get_loudspeakers, config::get_cameras};
    look_for_new_devices();

    std::array<CALL_S_DEVICE_INFO, 8> devices{};
    uint32_t count = 0;
    const uint32_t kind = request.p1();
    if (kind < std::size(lists)) lists[kind](request.p2(), &count, devices.data());
    request.reply(0, count, 0, 0, bytes_of(devices));
    constexpr uint32_t cameras = 2;
    if (kind < cameras && config::audio_scheme_changed()) on_audio_scheme_changed();
}

void set_in_gain(Request& request) { request.reply(engine::set_input_gain(std::bit_cast<float>(request.p1()))); }
void set_out_gain(Request& request) { request.reply(engine::set_output_gain(std::bit_cast<float>(request.p1()))); }

void set_processing(Request& request) {
    const auto level = static_cast<uint16_t>(request.p1());
    const media::ProcessingCommand noise_reduction{3, level, level};
    logged(engine::set_anr_aec_agc(request.p1(), request.p2(), request.p3()));
    request.reply(media::run_command(media::processing_command, &noise_reduction));
}

void set_echo_canceller(Request& request) {
    const auto* params = request.record<call_s_audio_aec_params>();
    if (!params) return request.reply(CALL_E_ERR_PARAM_ERROR);
    const auto echo = std::bit_cast<media::EchoCancellerParams>(*params);
    request.reply(media::set_echo_canceller(&echo));
}

void set_equalizer_record(Request& request) {
    const auto* equalizer = request.record<call_s_audio_eq_config>();
    request.reply(equalizer ? engine::set_equalizer(request.p2(), *equalizer) : Result{CALL_E_ERR_PARAM_ERROR});
}

void get_equalizer_record(Request& request) {
    call_s_audio_eq_config equalizer;
    const uint32_t result = engine::get_equalizer(request.p2(), request.p1(), &equalizer);
    request.reply_record(result, equalizer);
}

void hear_own_microphone(Request& request) {
    uint32_t microphone = 0;
    uint32_t loudspeaker = 0;
    config::get_microphone(0, &microphone);
    config::get_loudspeaker(0, &loudspeaker);
    request.reply(engine::start_audio_preview(microphone, loudspeaker));
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_MPROC_GET_DEVICES, get_devices},
    {CALL_E_MSG_MPROC_SET_AUDIO_INPUT_INDEX, choose<config::set_microphone, engine::choose_microphone>},
    {CALL_E_MSG_MPROC_SET_AUDIO_OUTPUT_INDEX, choose<config::set_loudspeaker, engine::choose_loudspeaker>},
    {CALL_E_MSG_MPROC_SET_MOBILE_AUDIO_ROUTE, choose<config::set_audio_route, engine::set_audio_route>},
    {CALL_E_MSG_MPROC_GET_MOBILE_AUDIO_ROUTE, answer_value<engine::get_audio_route>},
    {CALL_E_MSG_MPROC_GET_MIC_INDEX, answer_setting<config::get_microphone>},
    {CALL_E_MSG_MPROC_GET_SEPAK_INDEX, answer_setting<config::get_loudspeaker>},
    {CALL_E_MSG_MPROC_SET_AUDIO_OUT_DIRECTION, answer<engine::set_output_direction>},
    {CALL_E_MSG_MPROC_SET_AUDIO_IN_DIRECTION, answer<engine::set_input_direction>},

    {CALL_E_MSG_MPROC_SET_AUDIO_VOLUME, answer<engine::set_volume>},
    {CALL_E_MSG_MPROC_SET_AUDIO_IN_VOLUME, answer<engine::set_input_volume>},
    {CALL_E_MSG_MPROC_SET_AUDIODEVICE_INGAIN, set_in_gain},
    {CALL_E_MSG_MPROC_GET_AUDIODEVICE_INGAIN, answer_value<engine::get_input_gain>},
    {CALL_E_MSG_MPROC_SET_AUDIODEVICE_OUTGAIN, set_out_gain},
    {CALL_E_MSG_MPROC_GET_AUDIODEVICE_OUTGAIN, answer_value<engine::get_output_gain>},
    {CALL_E_MSG_MPROC_GET_MICINPUT_LEVEL, answer_value<engine::get_microphone_level>},
    {CALL_E_MSG_MPROC_GET_SPEAKOUTPUT_LEVEL, answer_value<engine::get_speaker_level>},
    {CALL_E_MSG_MPROC_GET_MICINPUT_VOLUME, answer_value<engine::get_microphone_volume>},
    {CALL_E_MSG_MPROC_GET_SPEAKOUTPUT_VOLUME, answer_value<engine::get_speaker_volume>},

    {CALL_E_MSG_MPROC_SET_MUTE_SPEAK, answer<for_call<mute_loudspeaker>>},
    {CALL_E_MSG_MPROC_SET_MUTE_MIC, answer<for_call<mute_microphone>>},
    {CALL_E_MSG_MIC_MUTE_INDICATE, answer<for_call<send_microphone_mute_state>>},
    {CALL_E_MSG_MPROC_SET_MICDEV_MUTE, answer<engine::set_microphone_device_mute>},
    {CALL_E_MSG_MPROC_SET_SPKDEV_MUTE, answer<engine::set_speaker_device_mute>},
    {CALL_E_MSG_MPROC_SET_WAVEOUT_MUTE, answer<engine::set_wave_out_mute>},
    {CALL_E_MSG_MPROC_GET_SYS_MIC_MUTE, answer_value<engine::get_microphone_device_mute>},
    {CALL_E_MSG_MPROC_GET_SYS_SPK_MUTE, answer_value<engine::get_speaker_device_mute>},
    {CALL_E_MSG_MPROC_GET_WAVEOUT_MUTE, answer_value<engine::get_wave_out_mute>},

    {CALL_E_MSG_SET_AUDIODEVICE_OPTION, set_processing},
    {CALL_E_MSG_SET_AEC_PARAMS, set_echo_canceller},
    {CALL_E_MSG_SET_EQ_PARAMS, set_equalizer_record},
    {CALL_E_MSG_GET_EQ_PARAMS, get_equalizer_record},
    {CALL_E_MSG_SET_PRESET_EQ_PARAMS, answer<engine::set_preset_equalizer>},
    {CALL_E_MSG_MPROC_GET_AUDIO_MODE, answer_value<engine::get_audio_mode>},
    {CALL_E_MSG_MPROC_ENABLE_AUDIOENGINE, answer<engine::enable_audio_engine>},

    {CALL_E_MSG_MPROC_OPEN_AUDIO_PREVIEW, hear_own_microphone},
    {CALL_E_MSG_MPROC_CLOSE_AUDIO_PREVIEW, answer<engine::stop_audio_preview>},
    {CALL_E_MSG_MPROC_TEST_STARTRECORD, answer<engine::start_recording_test>},
    {CALL_E_MSG_MPROC_TEST_STOPRECORD, answer<engine::stop_recording_test>},
    {CALL_E_MSG_MPROC_TEST_STARTPLAY, answer<engine::start_playing_test>},
    {CALL_E_MSG_MPROC_TEST_STOPPLAY, answer<engine::stop_playing_test>},
    {CALL_E_MSG_MPROC_GET_TC_IPADDR, answer_value<engine::get_terminal_address>},
    {CALL_E_MSG_MPROC_GET_TC_LOG, answer<engine::get_terminal_log>},
};

}  // namespace

constinit const std::span<const RequestRow> device_requests(rows);

}  // namespace zan
