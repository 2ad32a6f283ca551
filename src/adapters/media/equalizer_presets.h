// The equalizer records that come with the service.
#pragma once

#include <array>

#include "platform/media/media_settings.h"
#include "zan_call/media.h"

namespace zan {

// Records 0 to 9 of the presets.
const std::array<call_s_audio_eq_config, 10>& equalizer_records();

struct EqualizerPreset {
    std::array<uint8_t, 2> earpiece;  // records
    std::array<uint8_t, 2> loudspeaker;
    media::EchoCancellerParams echo;
};
const std::array<EqualizerPreset, 4>& equalizer_presets();

// What is in use until somebody sets another.
call_s_audio_eq_config flat_record(uint32_t direction, uint32_t mode, std::array<uint32_t, 3> bands);

}  // namespace zan
