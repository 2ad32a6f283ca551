// Each output has two equalizer records, and four presets fill them together.

#include "adapters/media/equalizer.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "adapters/media/equalizer_presets.h"
#include "adapters/media/media_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

enum Direction : uint32_t { loudspeaker = 0, earpiece = 2, headset = 3 };

struct Store {
    uint32_t direction;
    call_s_audio_eq_config records[2];  // by paramsdirection 1 and 2
};
Store stores[] = {
    {loudspeaker, {flat_record(1, 1, {8, 10, 10}), flat_record(2, 1, {6, 10, 10})}},
    {earpiece, {flat_record(1, 0, {0, 10, 0}), flat_record(2, 1, {10, 10, 10})}},
    {headset, {flat_record(1, 0, {10, 10, 10}), flat_record(2, 0, {10, 10, 10})}},
};

// Null: this output, or such a record of it, isn't tuned.
call_s_audio_eq_config* find_record(uint32_t direction, uint32_t number) {
    const auto store = std::ranges::find(stores, direction, &Store::direction);
    return store == std::end(stores) || number < 1 || number > 2 ? nullptr : &store->records[number - 1];
}

Result use(const call_s_audio_eq_config& record) {
    media::Equalizer equalizer;
    std::memcpy(static_cast<void*>(&equalizer), &record, sizeof(equalizer));
    const uint32_t result = media::set_equalizer(equalizer);
    if (result) LOG_ERROR("MEDIA_SetEQParams: 0x%x, dir=%u", result, record.paramsdirection);
    return result;
}

void keep(uint32_t direction, const call_s_audio_eq_config& equalizer) {
    if (call_s_audio_eq_config* record = find_record(direction, equalizer.paramsdirection)) *record = equalizer;
}

}  // namespace

void equalize_route(uint32_t route) {
    const uint32_t direction = route == engine::route_earpiece  ? earpiece
                               : route == engine::route_headset ? headset
                                                                : loudspeaker;
    call_s_audio_eq_config record = *find_record(direction, 2);
    if (direction == loudspeaker && route != engine::route_loudspeaker) record.mode = 0;
    logged(use(record));
}

// Each output has a microphone that is used with it; the last ones have none.
constexpr uint32_t microphone_of[] = {2, 4, 0, 1, 6, 5, 0, 0, 0, 0};

Result engine::set_equalizer(uint32_t direction, const call_s_audio_eq_config& equalizer) {
    uint32_t result = use(equalizer);
    if (result == 0) keep(direction, equalizer);
    const std::string steps(text_of(equalizer.volmap));
    if (const uint32_t refused = set_volume_map_text(direction, steps.c_str())) result = refused;
    if (direction < std::size(microphone_of))
        if (const uint32_t refused = set_input_volume(microphone_of[direction], equalizer.micvolume)) result = refused;
    return result;
}

Result engine::get_equalizer(uint32_t direction, uint32_t params_direction, call_s_audio_eq_config* equalizer) {
    *equalizer = {};
    media::Equalizer now;
    now.paramsdirection = params_direction;
    uint32_t result = media::get_equalizer(&now);
    std::memcpy(equalizer, &now, sizeof(now));
    if (const uint32_t refused = get_volume_map_text(direction, equalizer->volmap)) result = refused;
    if (direction < std::size(microphone_of))
        if (const uint32_t refused = get_input_volume(microphone_of[direction], &equalizer->micvolume))
            result = refused;
    return result;
}

Result engine::set_preset_equalizer(uint32_t type) {
    if (type >= equalizer_presets().size()) {
        LOG_ERROR("CALL_E_PRESET_EQ_TYPE err: %u", type);
        return 1;
    }
    const EqualizerPreset& preset = equalizer_presets()[type];
    for (size_t i = 0; i < 2; ++i) {
        keep(earpiece, equalizer_records()[preset.earpiece[i]]);
        keep(loudspeaker, equalizer_records()[preset.loudspeaker[i]]);
    }
    logged(use(*find_record(loudspeaker, 1)));
    logged(use(*find_record(loudspeaker, 2)));

    const auto microphone = [](const call_s_audio_eq_config& record) { return std::min(record.micvolume, 100U); };
    logged(set_input_volume(0, microphone(*find_record(earpiece, 1))));
    logged(set_input_volume(2, microphone(*find_record(loudspeaker, 1))));
    logged(set_volume_map_text(earpiece, find_record(earpiece, 2)->volmap));
    logged(set_volume_map_text(loudspeaker, find_record(loudspeaker, 2)->volmap));

    const uint32_t result = media::set_echo_canceller(preset.echo);
    if (result) LOG_ERROR("MEDIA_SetAecParams fail: 0x%x", result);
    return result;
}

}  // namespace zan
