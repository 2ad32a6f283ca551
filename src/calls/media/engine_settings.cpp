// What an account's settings mean for the media engine as a whole. Handed over at the start, with every new network
// and whenever the account's settings are loaded again.

#include "adapters/media/media_adapter.h"
#include "calls/media/engine.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s Error=0x%x", what, result);
    return result;
}

uint32_t sample_rate(const MediaSettings& settings) {
    if (settings.clock_rate) return settings.clock_rate;
    const uint32_t opus_rate = settings.codecs[codec_named("OPUS")].mode * 1000;
    return opus_rate == 24000 || opus_rate == 48000 ? opus_rate : 16000;
}

std::array<uint32_t, 6> ars_words(const CALL_S_CFG_ARS& ars) {
    return {ars.bArs,
            ars.bArsCtrlFec,
            ars.ulMaxFecProFac,
            ars.bArsCtrlBitRate,
            ars.bArsCtrlFrameRate,
            ars.bArsCtrlFrameSize};
}

media::VideoTransport transport_of(const VideoStreamSettings& stream) {
    media::VideoTransport transport;
    transport.hd_accelerate = {stream.hd_accelerate.hd_encoder, stream.hd_accelerate.hd_decoder};
    transport.ars = ars_words(stream.ars);
    return transport;
}

media::VideoWindow shown_as(uint32_t display_type) {
    media::VideoWindow window;
    window.display_type = static_cast<uint8_t>(display_type);
    return window;
}

}  // namespace

uint32_t CallBasicConfigMedia(uint32_t account) {
    CallBasicSetMOSTime(account);
    if (const MediaSettings* settings = CallConfigGetMediaCfg(account)) {
        const CALL_S_CFG_PORT_RANGE& audio = settings->audio_ports;
        const CALL_S_CFG_PORT_RANGE& video = settings->video.port_range;
        const CALL_S_CFG_PORT_RANGE& data = settings->data.port_range;
        logged("MprocSetRTPPortRange", MprocSetRTPPortRange(audio.min_port, audio.max_port));
        logged("MprocSetVideoRTPPortRange", MprocSetVideoRTPPortRange(video.min_port, video.max_port, 0));
        logged("MprocSetVideoRTPPortRange", MprocSetVideoRTPPortRange(data.min_port, data.max_port, 1));
    }
    CallBasicLoadAudioExCap(account);
    CallBasicLoadVideoExCap(account);
    MEDIA_EnableVideoNetAte(1);
    return 0;
}

uint32_t CallBasicLoadAudioExCap(uint32_t account) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    if (!settings) {
        LOG_ERROR("CallConfigGetMediaCfg error");
        return 1;
    }
    media::Config transport;
    transport.audio.dscp = settings->dscp_enabled ? settings->dscp_audio : 0;
    transport.audio.net_ate_level = settings->net_ate_level;
    logged("MEDIA_Config", MEDIA_Config(&transport));

    media::AudioCaps caps;
    caps.input_device = settings->audio_input_index;
    caps.output_device = settings->audio_output_index;
    caps.sample_rate = sample_rate(*settings);
    caps.processing = media::VoiceProcessing{settings->anr, settings->aec == 1, settings->agc == 1};
    caps.voice_activity_detection = settings->vad == 1;
    logged("MEDIA_SetAudioCaps", MEDIA_SetAudioCaps(&caps));

    const auto level = static_cast<uint16_t>(settings->anr);
    const media::ProcessingCommand noise_reduction{3, level, level};
    return logged("MEDIA_ExeCmdOperation", MEDIA_ExeCmdOperation(media::processing_command, &noise_reduction));
}

uint32_t CallBasicLoadVideoExCap(uint32_t account) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    if (!settings) {
        LOG_ERROR("CallConfigGetMediaCfg error");
        return 1;
    }
    media::Config transport;
    transport.video = transport_of(settings->video);
    transport.presentation = transport_of(settings->data);
    logged("MEDIA_Config", MEDIA_Config(&transport));

    media::VideoCaps caps;
    if (const std::string_view image = text_of(settings->default_image); !image.empty())
        caps.capture_file = image;
    else
        caps.camera = settings->video_index;
    caps.capture_rotation = static_cast<uint8_t>(settings->capture_rotation);
    caps.local_window = shown_as(settings->local_display);
    caps.remote_window = shown_as(settings->remote_display);
    if (const uint32_t result = logged("MEDIA_SetVideoCaps", MEDIA_SetVideoCaps(&caps))) return result;

    return settings->sync_delay ? 0 : logged("MEDIA_SetAudioPlayDelay", MEDIA_SetAudioPlayDelay(0));
}

uint32_t CallBasicSetMOSTime(uint32_t account) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    return settings ? logged("MEDIA_SetMosTime", MEDIA_SetMosTime(settings->mos_time)) : 1;
}

uint32_t CallBasicSetQosInfo(uint32_t account) {
    const MediaSettings* settings = CallConfigGetMediaCfg(account);
    if (!settings) return 1;
    const CALL_S_CFG_QOS_INFO& qos = settings->qos;
    media::Config config;
    config.audio.qos = media::QosReporting{qos.bIsNotifyQos, qos.ulQosTime,   qos.fMosVal,
                                           qos.ulLostVal,    qos.ulJitterVal, qos.ulDelayVal};
    return logged("MEDIA_Config", MEDIA_Config(&config));
}

}  // namespace zan
