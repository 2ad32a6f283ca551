// Asks the media engine which devices there are and which codecs it can run.

#include <algorithm>

#include "common/as_number.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/media/media_api.h"

namespace zan::config {

namespace {

// Devices beyond the fixed slots of the list are dropped. Slots from count on keep their old
// contents, so readers must stop at count.
void keep_devices(DeviceList& list, const std::vector<media::Device>& devices) {
    list.count = static_cast<uint32_t>(std::min(devices.size(), list.devices.size()));
    for (uint32_t i = 0; i < list.count; ++i) {
        // Emptied first, so that nothing of the device that had this slot before is left in fields
        // not set below.
        list.devices[i] = {};
        list.devices[i].index = as_number(devices[i].number);
        list.devices[i].camera_orient = devices[i].orientation;
        copy_text(list.devices[i].name, devices[i].name);
    }
}

void keep_sound_codecs(CodecSettings& settings, const std::vector<const Codec*>& abilities) {
    // The marks are cleared first, so a codec that the engine no longer reports loses its mark.
    for (CodecSetting& setting : settings) setting.supported = false;
    for (const Codec* codec : abilities) settings[*codec].supported = true;
}

// Which picture codecs are offered follows the engine, until a client chooses them.
void keep_picture_codecs(VideoStreamSettings& stream, const std::vector<media::VideoCodecAbility>& abilities) {
    for (const media::VideoCodecAbility& ability : abilities) {
        CodecSetting& setting = stream.codecs[*ability.codec];
        setting.supported = true;
        if (ability.codec == &codec_named("H264") && !stream.codecs_chosen_by_client) setting.enabled = true;
    }
}

// Whether it codes pictures without the processor's help.
void keep_hardware(VideoStreamSettings& stream, const std::vector<media::VideoCodecAbility>& abilities) {
    for (const media::VideoCodecAbility& ability : abilities)
        if (ability.codec == &codec_named("H264"))
            stream.hd_accelerate = {ability.hardware_encoder, ability.hardware_decoder};
}

}  // namespace

// Asks the engine three times, then writes the answers into the account's media settings. Sound is
// indispensable: without it, or without settings for the account, the result is 1 and nothing is
// changed. A failed picture query is only logged, and its stream goes on with an empty list of
// codecs.
Result take_over_media_abilities(uint32_t account) {
    UserSettings* own = user_settings(account);
    media::AudioAbilities sound;
    // Without settings for the account the engine isn't asked; the 1 leads into the same error
    // branch.
    if (const uint32_t result = own ? media::get_audio_capabilities(&sound) : 1; result != 0) {
        LOG_ERROR("get Audio ability Error=0x%x", result);
        return 1;
    }
    media::VideoAbilities video;
    if (const uint32_t result = media::get_video_capabilities(&video); result != 0) {
        LOG_ERROR("ZAN get Video ability Error=0x%x", result);
        // Drops whatever codecs the failed query may have left, so none of them gets marked as
        // supported.
        video.codecs.clear();
    }
    media::SecondVideoAbilities presentation;
    if (const uint32_t result = media::get_second_video_capabilities(&presentation); result != 0) {
        LOG_ERROR("ZAN get Data ability Error=0x%x", result);
        presentation.codecs.clear();
    }

    // All queries are over before the first write, and own can't be null any more: the first check
    // has returned in that case.
    MediaSettings& settings = own->media;
    keep_devices(settings.microphones, sound.inputs);
    keep_devices(settings.speakers, sound.outputs);
    keep_devices(settings.cameras, video.cameras);
    keep_sound_codecs(settings.codecs, sound.codecs);
    keep_picture_codecs(settings.video, video.codecs);
    keep_picture_codecs(settings.data, presentation.codecs);
    keep_hardware(settings.video, video.codecs);
    return 0;
}

}  // namespace zan::config
