// Asks the media engine which devices there are and which codecs it can run.

#include <algorithm>
#include <string_view>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

void keep_devices(DeviceList& list, const std::vector<media::Device>& devices) {
    list.count = static_cast<uint32_t>(std::min(devices.size(), list.devices.size()));
    for (uint32_t i = 0; i < list.count; ++i) {
        list.devices[i] = {};
        list.devices[i].index = devices[i].index;
        list.devices[i].camera_orient = devices[i].orientation;
        copy_text(list.devices[i].name, devices[i].name);
    }
}

void keep_sound_codecs(CodecList& codecs, const std::vector<media::AudioCodecAbility>& abilities) {
    struct Known {
        std::string_view name;
        CodecIndex codec;
    };
    constexpr Known known[] = {{"PCMU", codec_pcmu}, {"PCMA", codec_pcma}, {"G729", codec_g729},
                               {"iLBC", codec_ilbc}, {"opus", codec_opus}, {"AAC_LD", codec_aac_ld}};

    for (uint32_t codec = 0; codec < audio_codec_count; ++codec) codecs[codec].supported = 0;
    for (const media::AudioCodecAbility& ability : abilities) {
        if (ability.name == "G722") {
            const bool slow = ability.bit_rate < 56, middle = ability.bit_rate < 64;
            CodecEntry& entry = codecs[slow ? codec_g722_48k : middle ? codec_g722_56k : codec_g722_64k];
            entry.supported = 1;
            entry.rate = slow ? 48 : middle ? 56 : 64;
        } else if (const auto* found = std::ranges::find(known, ability.name, &Known::name); found != std::end(known)) {
            CodecEntry& entry = codecs[found->codec];
            entry.supported = 1;
            if (found->codec == codec_opus) entry.rate = static_cast<uint8_t>(entry.sample_rate);
        }
    }
}

// Which picture codecs are offered follows the engine, until a client chooses them.
void keep_picture_codecs(MediaSettings& settings, const std::vector<media::VideoCodecAbility>& abilities,
                         bool main_video) {
    const bool follows_engine = !settings.codecs_chosen_by_client[main_video ? 0 : 1];
    CodecEntry& h264 = settings.codecs[main_video ? codec_video_h264 : codec_data_h264];
    CodecEntry& h263 = settings.codecs[main_video ? codec_video_h263 : codec_data_h263];
    for (const media::VideoCodecAbility& ability : abilities) {
        if (ability.name == "H264") {
            h264.supported = 1;
            if (follows_engine) h264.enabled = 1;
            if (main_video)
                settings.video.hd_accelerate = {ability.hardware_encoder != 0, ability.hardware_decoder != 0};
        } else if (ability.name == "H263") {
            h263.supported = 1;
            if (follows_engine && !main_video) h263.enabled = 0;
        } else {
            LOG_ERROR("Unsupport codec, codecName:%s", ability.name.c_str());
        }
    }
}

}  // namespace

uint32_t CallConfigSyncMediaAbility(uint32_t account) {
    UserSettings* own = user_settings(account);
    media::AudioAbilities sound;
    if (const uint32_t result = own ? MEDIA_GetAudioCaps(&sound) : 1; result != 0) {
        LOG_ERROR("get Audio ability Error=0x%x", result);
        return 1;
    }
    media::VideoAbilities video;
    if (const uint32_t result = MEDIA_GetVideoCaps(&video); result != 0) {
        LOG_ERROR("ZAN get Video ability Error=0x%x", result);
        video.codecs.clear();
    }
    media::SecondVideoAbilities presentation;
    if (const uint32_t result = MEDIA_GetSecondVideoCaps(&presentation); result != 0) {
        LOG_ERROR("ZAN get Data ability Error=0x%x", result);
        presentation.codecs.clear();
    }

    MediaSettings& settings = own->media;
    keep_devices(settings.microphones, sound.inputs);
    keep_devices(settings.speakers, sound.outputs);
    keep_devices(settings.cameras, video.cameras);
    keep_sound_codecs(settings.codecs, sound.codecs);
    keep_picture_codecs(settings, video.codecs, true);
    keep_picture_codecs(settings, presentation.codecs, false);
    return 0;
}

}  // namespace zan
