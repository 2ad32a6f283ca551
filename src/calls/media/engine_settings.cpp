// What an account's settings mean for the media engine as a whole. Handed over at the start, with every new network
// and whenever the account's settings are loaded again.

#include "adapters/media/media_adapter.h"
#include "calls/media/announcements.h"
#include "calls/media/engine.h"
#include "calls/media/offered_sound.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

// The words carry no names, so their order is all that tells them apart; the picture and the
// presentation both use it.
std::array<uint32_t, 6> ars_words(const CALL_S_CFG_ARS& ars) {
    return {ars.bArs,
            ars.bArsCtrlFec,
            ars.ulMaxFecProFac,
            ars.bArsCtrlBitRate,
            ars.bArsCtrlFrameRate,
            ars.bArsCtrlFrameSize};
}

// Only these words are filled in; the other members keep the defaults of their type.
media::VideoTransport transport_of(const VideoStreamSettings& stream) {
    media::VideoTransport transport;
    transport.ars = ars_words(stream.ars);
    return transport;
}

media::VideoWindow shown_as(uint32_t display_type) {
    media::VideoWindow window;
    window.display_type = static_cast<uint8_t>(display_type);
    return window;
}

}  // namespace

// Only missing settings make this fail. What the engine answers is logged, and a refusal of the
// first call doesn't keep the second from being made.
static Result load_extra_audio_capabilities(uint32_t account) {
    const MediaSettings* settings = config::media_settings_of(account);
    if (!settings) {
        LOG_ERROR("CallConfigGetMediaCfg error");
        return 1;
    }
    media::Config transport;
    // With marking switched off a 0 is handed over, rather than the value that is still in the
    // settings.
    transport.audio.dscp = settings->dscp_enabled ? settings->dscp_audio : 0;
    logged("MEDIA_Config", media::configure(transport));

    media::AudioCaps caps;
    caps.microphone = settings->chosen.microphone;
    caps.loudspeaker = settings->chosen.loudspeaker;
    caps.processing = media::VoiceProcessing{settings->anr, settings->aec, settings->agc};
    caps.sample_rate = sound_rate(*settings);
    logged("MEDIA_SetAudioCaps", media::set_audio_capabilities(caps));
    return 0;
}

// Unlike the sound, a refusal of the capabilities is returned here, and the play delay is then
// left untouched. A refused transport is only logged.
static Result load_extra_video_capabilities(uint32_t account) {
    const MediaSettings* settings = config::media_settings_of(account);
    if (!settings) {
        LOG_ERROR("CallConfigGetMediaCfg error");
        return 1;
    }
    media::Config transport;
    transport.video = transport_of(settings->video);
    transport.presentation = transport_of(settings->data);
    logged("MEDIA_Config", media::configure(transport));

    media::VideoCaps caps;
    // Either the picture file or the camera is filled in, never both; a file that is named in the
    // settings wins over the chosen camera.
    if (const std::string_view image = text_of(settings->default_image); !image.empty())
        caps.capture_file = image;
    else
        caps.camera = settings->chosen.camera;
    caps.capture_rotation = static_cast<uint8_t>(settings->capture_rotation);
    caps.local_window = shown_as(settings->local_display);
    caps.remote_window = shown_as(settings->remote_display);
    if (const uint32_t result = logged("MEDIA_SetVideoCaps", media::set_video_capabilities(caps))) return result;

    // Without the delay for synchronising, both values are set to 0. With it the engine isn't
    // called, so whatever delay it has remains.
    return settings->sync_delay ? 0 : logged("MEDIA_SetAudioPlayDelay", media::set_audio_play_delay(0, 0));
}

// Each step is logged and the next one is taken regardless, so one refusal doesn't cost the
// account its other settings. Without settings the ports are skipped, and the loaders below report
// the lack themselves.
void hand_over_media_settings(uint32_t account) {
    logged(set_mos_time(account));
    if (const MediaSettings* settings = config::media_settings_of(account)) {
        const CALL_S_CFG_PORT_RANGE& audio = settings->audio_ports;
        const CALL_S_CFG_PORT_RANGE& video = settings->video.port_range;
        const CALL_S_CFG_PORT_RANGE& data = settings->data.port_range;
        logged("MprocSetRTPPortRange", engine::set_audio_ports(audio.min_port, audio.max_port));
        // The last argument tells the two port ranges apart: 0 for the main picture, 1 for the
        // presentation.
        logged("MprocSetVideoRTPPortRange", engine::set_video_ports(video.min_port, video.max_port, 0));
        logged("MprocSetVideoRTPPortRange", engine::set_video_ports(data.min_port, data.max_port, 1));
    }
    logged(load_extra_audio_capabilities(account));
    logged(load_extra_video_capabilities(account));
    follow_paging_groups();
}

// The engine comes first: if it refuses, no settings are changed and they still say what was in
// force before.
Result process_voice(uint32_t noise_reduction, uint32_t echo_cancelling, uint32_t gain_control) {
    if (const Result result = engine::set_anr_aec_agc(noise_reduction, echo_cancelling, gain_control)) return result;
    // Accounts without settings are passed over. The three values are captured by copy, so each
    // user gets the same ones.
    const auto keep = [=](UserSettings* user) {
        if (!user) return;
        user->media.anr = noise_reduction;
        user->media.aec = echo_cancelling;
        user->media.agc = gain_control;
    };
    keep(shared_settings());  // for users who come later
    for (uint32_t account = 0; account < account_count; ++account) keep(user_settings(account));
    return 0;
}

// Without settings the engine isn't called and the result is 1, like that of the loaders above.
Result set_mos_time(uint32_t account) {
    const MediaSettings* settings = config::media_settings_of(account);
    return settings ? logged("MEDIA_SetMosTime", media::set_mos_time(settings->mos_time)) : 1;
}

// Only the reporting of quality is filled in here; the address marking of the sound is handed over
// separately by load_extra_audio_capabilities.
Result set_qos_settings(uint32_t account) {
    const MediaSettings* settings = config::media_settings_of(account);
    if (!settings) return 1;
    const CALL_S_CFG_QOS_INFO& qos = settings->qos;
    media::Config config;
    // The values are matched by position: the switch, the interval, then the limits for MOS, loss,
    // jitter and delay. Any value but 0 turns the switch on.
    config.audio.qos = media::QosReporting{qos.bIsNotifyQos != 0, qos.ulQosTime,   qos.fMosVal,
                                           qos.ulLostVal,         qos.ulJitterVal, qos.ulDelayVal};
    return logged("MEDIA_Config", media::configure(config));
}

}  // namespace zan
