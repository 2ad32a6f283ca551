// A narrow line carries either a picture or good sound. Once the far end has said how narrow it is, the call changes
// over to codecs that need little, or gives up its picture.

#include <algorithm>
#include <utility>

#include "calls/changes/modify_call.h"
#include "calls/media/negotiation.h"
#include "calls/media/offered_sound.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

namespace {

uint32_t order_of(const MediaSettings& settings, const Format& format, BandwidthLevel level) {
    return format.codec->kind == CodecKind::sound ? settings.codecs[*format.codec].order[level] : not_offered;
}

bool has_any(const MediaSettings& settings, const std::vector<Format>& sound, BandwidthLevel level,
             uint32_t worst = not_offered - 1) {
    return std::ranges::any_of(sound, [&](const Format& format) { return order_of(settings, format, level) <= worst; });
}

void fit_sound_of_video_call(Call& call, const MediaSettings& settings, const std::vector<Format>& sound) {
    if (order_of(settings, sound.front(), bandwidth_lowest) != not_offered) return;
    if (!has_any(settings, sound, bandwidth_lowest)) {
        LOG_INFO("too narrow for a picture beside this sound, callID:0x%x", call.id);
        call.media.turned_to_audio = true;
        return change_soon(call, remove_video);
    }
    order_for_bandwidth(settings, settings.lowest_bandwidth, call.media.capabilities.sound_priorities);
    change_soon(call, modify_call);
}

// The picture is gone: its sound may take more again.
void fit_sound_of_sound_call(Call& call, const MediaSettings& settings, const std::vector<Format>& sound) {
    constexpr uint32_t second_best = 1;
    if (order_of(settings, sound.front(), bandwidth_lowest) == not_offered) return;
    if (!has_any(settings, sound, bandwidth_normal, second_best)) return;
    const bool is_best_anyway = std::ranges::any_of(settings.codecs, [](const CodecSetting& setting) {
        return setting.order[bandwidth_lowest] != not_offered && setting.order[bandwidth_normal] == 0;
    });
    if (is_best_anyway) return;
    order_for_bandwidth(settings, settings.lower_bandwidth + 1, call.media.capabilities.sound_priorities);
    change_soon(call, modify_call);
}

}  // namespace

void fit_to_low_bandwidth(Call& call, const StreamOffer& sound, uint32_t bandwidth) {
    const MediaSettings* settings = config::media_settings_of(call.account);
    if (!settings || !settings->low_bandwidth_ability || sound.formats.empty()) return;
    if (bandwidth == 0 || bandwidth > settings->lowest_bandwidth) return;
    // A far end that goes on choosing as before would be asked for ever.
    const auto fitted = std::pair(bandwidth, call.is_video());
    if (std::exchange(call.media.fitted_to, fitted) == fitted) return;
    call.is_video() ? fit_sound_of_video_call(call, *settings, sound.formats)
                    : fit_sound_of_sound_call(call, *settings, sound.formats);
}

}  // namespace zan
