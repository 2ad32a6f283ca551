// Where the sound comes out, how loud it is there, and where it goes in.

#include <algorithm>
#include <charconv>
#include <cstring>
#include <string>

#include "adapters/media/equalizer.h"
#include "adapters/media/media_adapter.h"
#include "adapters/media/play_state.h"
#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

constexpr uint32_t direction_count = 10;
constexpr uint32_t ring_direction = 6;
constexpr uint32_t highest_level = 100;
constexpr uint32_t last_input = 5;

// The first directions belong to a route each; the ring comes out wherever the voices do.
constexpr uint32_t route_of_direction[] = {route_loudspeaker, route_bluetooth, route_earpiece,
                                           route_headset,     route_hdmi,      route_usb};

// Kept for clients; the engine has a scale of its own.
using VolumeMap = std::array<uint16_t, 101>;

VolumeMap initial_map(bool of_loudspeaker) {
    VolumeMap map{};
    for (uint16_t i = 0; i <= 30; ++i) {
        if (of_loudspeaker)
            map[i] = i <= 12 ? i * 50 : i == 13 ? 625 : i == 14 ? 650 : i == 15 ? 670 : 700 + (i - 16) * 25;
        else
            map[i] = i <= 16 ? i * 50 : 900 + (i - 17) * 100;
    }
    return map;
}
struct Volumes {
    uint32_t route = route_loudspeaker;
    std::array<uint32_t, direction_count> levels;
    std::array<VolumeMap, direction_count> maps;

    Volumes() {
        levels.fill(highest_level);
        maps.fill(initial_map(false));
        maps[0] = initial_map(true);
    }
};
DuringRun<Volumes> volumes_now;

bool is_direction(uint32_t direction) {
    if (direction < direction_count) return true;
    LOG_ERROR("bad enAudDirection=%u", direction);
    return false;
}

}  // namespace

Result set_volume(uint32_t direction, uint32_t level) {
    if (!is_direction(direction)) return 1;
    if (level > highest_level) {
        LOG_ERROR("invalid param, ulVolumeLevel = %u > %u", level, highest_level);
        return 1;
    }
    if (direction < std::size(route_of_direction) && route_of_direction[direction] == volumes_now->route) {
        if (const uint32_t result = media::set_speaker_volume(static_cast<uint16_t>(level)))
            LOG_ERROR("MEDIA_SetSpeakerVolume return fail, lRet = 0x%x", result);
    }
    if (direction == ring_direction) set_volume_of_ring(level);
    volumes_now->levels[direction] = level;
    return 0;
}

Result set_voice_value(const CALL_S_CFG_VOICE_VALUE* volumes) {
    std::ranges::copy(volumes->volumes, volumes_now->levels.begin());
    set_volume_of_ring(volumes_now->levels[ring_direction]);
    return 0;
}

Result set_output_direction(uint32_t route) {
    if (route >= audio_route_count) {
        LOG_ERROR("Invalid param, enAudDirection(%u) >= CALL_E_AUD_DEV_ROUTE_MAX(%u)", route, audio_route_count);
        return 1;
    }
    // Tones and ring move along with the voices.
    if (const uint32_t result = media::set_output_route(1U << route)) {
        LOG_ERROR("MEDIA_SetOutputRoute fail, lRet = 0x%x", result);
        return 1;
    }
    volumes_now->route = route;
    equalize_route(route);

    const auto direction = std::ranges::find(route_of_direction, route);
    if (direction == std::end(route_of_direction)) {
        LOG_ERROR("unknown enAudOutDirection = 0x%x", route);
        return 1;
    }
    const auto index = static_cast<uint32_t>(direction - std::begin(route_of_direction));
    return set_volume(index, std::min(volumes_now->levels[index], highest_level));
}

Result set_input_direction(uint32_t route) {
    if (route >= audio_route_count) return 1;
    const uint32_t result = media::set_input_route(route);
    if (result) LOG_ERROR("MEDIA_SetInputRoute fail, lRet = 0x%x", result);
    return result ? 1 : 0;
}

Result set_volume_map_text(uint32_t direction, const char* text) {
    if (!is_direction(direction)) return 1;
    VolumeMap map{};
    const char* end = text + std::strlen(text);
    for (uint16_t& entry : map) {
        const auto [rest, error] = std::from_chars(text, end, entry);
        if (error != std::errc() || rest == end || *rest != ',') break;
        text = rest + 1;
    }
    volumes_now->maps[direction] = map;
    return 0;
}

Result get_volume_map_text(uint32_t direction, char* text) {
    if (!is_direction(direction)) return 1;
    constexpr size_t room = 255;
    std::string all;
    for (const uint16_t entry : volumes_now->maps[direction]) {
        const std::string next = (all.empty() ? "" : ",") + std::to_string(entry);
        if (all.size() + next.size() > room) break;  // the text ends with a whole number
        all += next;
    }
    std::memcpy(text, all.c_str(), all.size() + 1);
    return 0;
}

Result set_input_volume(uint32_t input, uint32_t level) {
    if (input > last_input || level > highest_level) {
        LOG_ERROR("VolumeLevel set fail, ulVolumeLevel = %u > %u", level, highest_level);
        return 1;
    }
    return media::set_microphone_volume(static_cast<uint16_t>(level)) ? 1 : 0;
}

Result get_input_volume(uint32_t input, uint32_t* level) {
    if (input > last_input) return 1;
    return media::get_microphone_volume(level) ? 1 : 0;
}

}  // namespace zan::engine
