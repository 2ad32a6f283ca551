#include "support/h323_module/common_abilities.h"

#include <algorithm>
#include <cstring>
#include <iterator>

namespace zan::test {

using namespace h323;

namespace {

PictureSet set_of(const PictureAbility& ability, uint32_t rate) {
    PictureSet set;
    for (size_t i = 0; i < std::size(ability.h264); ++i) {
        const H264Ability& from = ability.h264[i];
        if (!from.exists) continue;
        H264Entry& to = set.h264[i];
        to.exists = 1;
        to.profile = from.profile;
        to.level = from.level;
        to.payload_type = from.payload_type;
        to.frame_rate = from.frame_rate;
        to.has_max_fs = from.has_max_fs;
        to.max_fs = from.max_fs;
        to.max_bit_rate = rate;
    }
    return set;
}

PictureSet common_set(const PictureSet& own, const PictureSet& theirs) {
    PictureSet common;
    size_t count = 0;
    for (const H264Entry& mine : own.h264)
        for (const H264Entry& other : theirs.h264) {
            if (!mine.exists || !other.exists || mine.profile != other.profile || count == std::size(common.h264))
                continue;
            common.h264[count] = mine;
            common.h264[count++].level = std::min(mine.level, other.level);
            break;
        }
    return common;
}

bool choose(const PictureSet& common, Channel& channel) {
    const auto* best = std::ranges::find(common.h264, 1, &H264Entry::exists);
    if (best == std::end(common.h264)) return false;
    channel.codec = 0;
    channel.payload_type = best->payload_type;
    channel.h264_profile = best->profile;
    channel.h264_level = best->level;
    channel.frame_rate = best->frame_rate;
    channel.bandwidth = channel.max_rate = 7680;
    channel.decoders[0] = {.codec = 0,
                           .payload_type = best->payload_type,
                           .profile = best->profile,
                           .level = best->level,
                           .width = 0,
                           .height = 0,
                           .frame_rate = best->frame_rate};
    channel.decoder_count = 1;
    return true;
}

}  // namespace

AbilitySet set_of(const OwnAbilities& abilities) {
    AbilitySet set;
    set.sound.codecs = uint32_t{abilities.g711a} << bit_g711a | uint32_t{abilities.g711u} << bit_g711u |
                       uint32_t{abilities.g722_64} << bit_g722_64 | uint32_t{abilities.digits_as_events} << bit_events;
    set.sound.event_payload_type = abilities.event_payload_type;
    set.picture = set_of(abilities.takes_picture, abilities.bandwidth);
    if (abilities.h239) set.presentation = set_of(abilities.takes_presentation, abilities.presentation_rate);
    return set;
}

AbilitySet common_set(const AbilitySet& own, const AbilitySet& theirs) {
    AbilitySet common = own;
    common.sound.codecs &= theirs.sound.codecs;
    common.picture = common_set(own.picture, theirs.picture);
    common.presentation = common_set(own.presentation, theirs.presentation);
    return common;
}

bool choose(const AbilitySet& common, ChannelKind kind, Channel& channel) {
    channel.kind = kind;
    if (kind != sound_channel) return choose(kind == picture_channel ? common.picture : common.presentation, channel);
    struct Sound {
        SoundBit bit;
        uint32_t codec, payload_type;  // the codec as clients number it
    };
    constexpr Sound sounds[] = {{bit_g722_64, 3, 9}, {bit_g711a, 6, 8}, {bit_g711u, 7, 0}};
    const auto* best =
        std::ranges::find_if(sounds, [&](const Sound& sound) { return common.sound.codecs >> sound.bit & 1; });
    if (best == std::end(sounds)) return false;
    channel.codec = best->codec;
    channel.payload_type = best->payload_type;
    channel.event_payload_type = common.sound.event_payload_type;
    channel.packet_time = 20;
    channel.bandwidth = 640;
    return true;
}

}  // namespace zan::test
