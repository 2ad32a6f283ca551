// What this side plays by itself: at most one tone, one ring and one test sound.
#pragma once

#include <cstdint>
#include <optional>

#include "common/result.h"

namespace zan {

struct Playing {
    uint32_t handle = 0;  // in the media engine; 0: nothing
    uint32_t sender = 0;  // who asked for it
};

struct PlayState {
    Playing tone;
    Playing ring;
    std::optional<uint16_t> volume_of_ring;  // 0 to 100; none was chosen: it is as loud as the voices
    Playing test;
};
PlayState& play_state();

// Also of one that is heard just now.
void set_volume_of_ring(uint32_t level);

// The engine's answer; forgotten only when it has ended.
Result end_playing(Playing& sound);

// A sound of ours has come to its end. False: it was none of ours.
bool forget_playing(uint32_t handle);

}  // namespace zan
