// Commands for sound: microphone and loudspeaker, volumes, tones, files, tests and the equalizer.

#include "json/cmd/command_rows.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

namespace {

// ---- Devices

constexpr Member device_members[] = {
    MEMBER("index", CALL_S_DEVICE_INFO, index),
    MEMBER("name", CALL_S_DEVICE_INFO, name),
    MEMBER("camera_orient", CALL_S_DEVICE_INFO, camera_orient),
};

void get_devices(const Command& command) {
    std::array<CALL_S_DEVICE_INFO, 8> devices{};
    uint32_t count = devices.size();
    const uint32_t type = U<"device_type">::read(command.param());
    const uint32_t result = zan_call_media_get_devices(&count, devices.data(), type);
    count = std::min<uint32_t>(count, devices.size());
    Json::Value param;
    param["device_num"] = count;
    param["array"] = Json::Value();
    for (uint32_t i = 0; i < count; ++i)
        write_members(param["array"].append(Json::Value()), device_members, &devices[i]);
    command.reply_data(result, std::move(param));
}

// Anything but a number is the first device.
struct DeviceIfAny {
    static constexpr Parameter reads{"device"};
    static uint32_t read(const Json::Value& param) {
        const Json::Value& device = member_of(param, "device");
        return device.isUInt() ? device.asUInt() : 0;
    }
};

constexpr Member hardware_members[] = {
    MEMBER("bright", call_s_hardware_params, bright),
    MEMBER("contrast", call_s_hardware_params, contrast),
    MEMBER("digitalzoom", call_s_hardware_params, digitalzoom),
};

constexpr Member acceleration_members[] = {
    MEMBER("hdencoder", CALL_S_HDACCELERATE, hdencoder),
    MEMBER("hddecoder", CALL_S_HDACCELERATE, hddecoder),
};

constexpr Member operation_members[] = {
    MEMBER("dev_name", audio_op, dev_name), MEMBER("audio_op_type", audio_op, audio_op_type),
    MEMBER("val.is_mute", audio_op, val),   MEMBER("val.volume", audio_op, val),
    MEMBER("val.gain", audio_op, val),
};

// ---- Tests: what the service doesn't need is read and dropped.

uint32_t start_record_test(uint32_t device, uint32_t volume, uint32_t frequency, uint32_t, uint32_t, uint32_t) {
    return zan_call_eqpt_test_start_record(device, volume, frequency);
}
uint32_t stop_record_test(uint32_t) { return zan_call_eqpt_test_stop_record(); }
uint32_t stop_play_test(uint32_t) { return zan_call_eqpt_test_stop_play(); }

// ---- Tuning

constexpr Member echo_members[] = {
    MEMBER("cngmode", call_s_audio_aec_params, cngmode),
    MEMBER("puredelay", call_s_audio_aec_params, puredelay),
    MEMBER("nearallpassenergy", call_s_audio_aec_params, nearallpassenergy),
    MEMBER("nearcleansupenergy", call_s_audio_aec_params, nearcleansupenergy),
    MEMBER("mode", call_s_audio_aec_params, mode),
    MEMBER("damplerate", call_s_audio_aec_params, damplerate),
};

// Clients know two objects for 16 kHz: numbers stand in one and texts in the other.
#define EQUALIZER_BAND(numbers, texts, band)                                              \
    MEMBER(numbers ".samplerate", call_s_audio_eq_config, band.samplerate),               \
        MEMBER_AS(texts ".band_q", call_s_audio_eq_config, band.band_q, listed_uint32),   \
        MEMBER_AS(texts ".band_fo", call_s_audio_eq_config, band.band_fo, listed_uint16), \
        MEMBER_AS(texts ".dbgain", call_s_audio_eq_config, band.dbgain, listed_int16),    \
        MEMBER(numbers ".nband", call_s_audio_eq_config, band.nband),                     \
        MEMBER(numbers ".iACLPenabled", call_s_audio_eq_config, band.iACLPenabled)

constexpr Member equalizer_members[] = {
    MEMBER("paramsdirection", call_s_audio_eq_config, paramsdirection),
    MEMBER("mode", call_s_audio_eq_config, mode),
    EQUALIZER_BAND("eqcfg_8k", "eqcfg_8k", band_8k),
    EQUALIZER_BAND("eqcfg_16K", "eqcfg_16k", band_16k),
    EQUALIZER_BAND("eqcfg_48k", "eqcfg_48k", band_48k),
    MEMBER("volmap", call_s_audio_eq_config, volmap),
    MEMBER("micvolume", call_s_audio_eq_config, micvolume),
};

using Volume = Out<"volume">;
using Index = Out<"index">;
using Level = Out<"level">;
using IsMute = Out<"is_mute">;
using PlayHandle = InOut<"play_handle", int32_t>;

constexpr JsonCmdEntry rows[] = {
    {8, "zan_call_media_mute_mic", swapped<zan_call_media_mute_mic, B<"is_on">, U<"call_id">>},
    {9, "zan_call_set_mobile_audio_route", plain<zan_call_set_mobile_audio_route, U<"device">>},
    {10, "zan_call_media_get_mic_volume", telling<zan_call_media_get_mic_volume, Volume>},
    {11, "zan_call_media_set_mic_volume", plain<zan_call_media_set_mic_volume, U<"device">, U<"volume">>},
    {12, "zan_call_media_get_speak_volume", telling<zan_call_media_get_speak_volume, Volume>},
    {13, "zan_call_media_set_speak_volume", plain<zan_call_media_set_speak_volume, DeviceIfAny, U<"volume">>},
    {39, "zan_call_media_stopplay", plain<zan_call_media_stopplay, I<"play_handle">>},
    {40, "zan_call_media_set_mic_index", plain<zan_call_media_set_mic_index, U<"index">>},
    {41, "zan_call_media_set_speak_index", plain<zan_call_media_set_speak_index, U<"index">>},
    {42, "zan_call_media_set_video_index", plain<zan_call_media_set_video_index, U<"index">>},
    {43, "zan_call_media_get_mic_index", telling<zan_call_media_get_mic_index, Index>},
    {44, "zan_call_media_get_speak_index", telling<zan_call_media_get_speak_index, Index>},
    {45, "zan_call_media_get_video_index", telling<zan_call_media_get_video_index, Index>},
    {46, "zan_call_media_set_audio_ingain", plain<zan_call_media_set_audio_ingain, F<"in_gain">>},
    {47, "zan_call_media_get_audio_ingain", telling<zan_call_media_get_audio_ingain, Out<"in_gain", float>>},
    {48, "zan_call_media_set_audio_outgain", plain<zan_call_media_set_audio_outgain, F<"out_gain">>},
    {49, "zan_call_media_get_audio_outgain", telling<zan_call_media_get_audio_outgain, Out<"out_gain", float>>},
    {50,
     "zan_call_media_get_devices",
     {get_devices, names<U<"device_type">>, answers<Out<"device_num">, List<"array", device_members>>}},
    {85, "zan_call_get_mobile_audio_route", telling<zan_call_get_mobile_audio_route, Out<"route", uint32_t, int32_t>>},
    {98, "zan_call_get_audio_mode", telling<zan_call_get_audio_mode, Out<"audio_mode">>},
    {100, "zan_call_set_micdev_mute", plain<zan_call_set_micdev_mute, U<"is_mute">>},
    {101, "zan_call_set_spkdev_mute", plain<zan_call_set_spkdev_mute, U<"is_mute">>},

    {235, "zan_call_media_startTcplay", telling<zan_call_media_startTcplay, U<"tc_file_value">, PlayHandle>,
     not_served},
    {236, "zan_call_media_startLocalplay",
     telling<zan_call_media_startLocalplay, U<"tc_file_value">, S<"play_file">, PlayHandle>},
    {237, "zan_call_media_stop_signal_tone", plain<zan_call_media_stop_signal_tone, U<"sender_handle">>},
    {238, "zan_call_media_play_signal_tone",
     plain<zan_call_media_play_signal_tone, U<"toneid">, U<"is_cycle">, U<"sender_handle">>},
    {239, "zan_call_media_play_signal_tone_to_conf",
     plain<zan_call_media_play_signal_tone_to_conf, U<"toneid">, U<"is_cycle">, U<"sender_handle">>},
    {240, "zan_call_media_stop_signal_tone_to_conf", plain<zan_call_media_stop_signal_tone_to_conf, U<"senderhandle">>},
    {241, "zan_call_media_get_speak_volume", telling<zan_call_media_get_speak_volume, Volume>},
    {242, "zan_call_media_get_speak_level", telling<zan_call_media_get_speak_level, Level>},
    {243, "zan_call_media_set_mic_volume", swapped<zan_call_media_set_mic_volume, U<"volume">, U<"aud_direction">>},
    {244, "zan_call_media_get_mic_volume", telling<zan_call_media_get_mic_volume, Volume>},
    {245, "zan_call_media_get_mic_level", telling<zan_call_media_get_mic_level, Level>},
    {246, "zan_call_media_get_sys_spk_mute", telling<zan_call_media_get_sys_spk_mute, IsMute>},
    {247, "zan_call_media_get_sys_mic_mute", telling<zan_call_media_get_sys_mic_mute, IsMute>},
    {248, "zan_call_media_get_hdaccelerate",
     telling<zan_call_media_get_hdaccelerate, OutR<"hd_accelerate", CALL_S_HDACCELERATE, acceleration_members>>},
    {249, "zan_call_media_play_ring_tone", plain<zan_call_media_play_ring_tone, S<"ringfile">, U<"senderhandler">>},
    {250, "zan_call_media_stop_ring_tone", plain<zan_call_media_stop_ring_tone, U<"senderhandler">>},

    {251, "zan_call_set_hardware_params",
     plain<zan_call_set_hardware_params, R<"call_s_hardware_params", call_s_hardware_params, hardware_members>>},
    {252, "zan_call_get_hardware_params",
     rereading<zan_call_get_hardware_params,
               InOutR<"call_s_hardware_params", call_s_hardware_params, hardware_members>>},
    {276, "zan_call_eqpt_test_start_record",
     plain<start_record_test, U<"audioinputdev">, U<"volume">, U<"samplefreq">, U<"bitwide">, U<"recordtime">,
           U<"audiotype">>},
    {277, "zan_call_eqpt_test_stop_record", plain<stop_record_test, U<"audioinputdev">>},
    {278, "zan_call_eqpt_test_start_play",
     plain<zan_call_eqpt_test_start_play, U<"audioinputdev">, U<"volume">, U<"samplefreq">, U<"bitwide">,
           U<"AMPtype">>},
    {279, "zan_call_eqpt_test_stop_play", plain<stop_play_test, U<"audiooutputdev">>},
    {281, "zan_call_set_audio_dev_options", plain<zan_call_set_audio_dev_options, U<"anc">, U<"aec">, U<"agc">>},
    {282, "zan_call_set_AEC_params",
     plain<zan_call_set_AEC_params, R<"call_s_audio_aec_params", call_s_audio_aec_params, echo_members>>},
    {283, "zan_call_set_EQ_param",
     plain<zan_call_set_EQ_param, R<"call_s_audio_eq_config", call_s_audio_eq_config, equalizer_members>,
           U<"auddirection">>},
    {284, "zan_call_get_EQ_param",
     rereading<zan_call_get_EQ_param, InOutR<"call_s_audio_eq_config", call_s_audio_eq_config, equalizer_members>,
               U<"auddirection">>},
    {285, "zan_call_set_preset_EQ_param", plain<zan_call_set_preset_EQ_param, U<"preseteqtype">>},
    {325, "zan_call_media_audio_op",
     swapped<zan_call_media_audio_op, R<"audio_op", audio_op, operation_members>, U<"subprocess_id">>, not_served},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> device_commands = rows;

}  // namespace zan
