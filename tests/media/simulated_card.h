// A sound card without hardware: a microphone that hears claps over a steady hum, and a loudspeaker that notes when it
// plays them. Both keep the time of a real card, with the buffers that one has.
#pragma once

#include <chrono>
#include <vector>

namespace zan::media::simulated_card {

using Clock = std::chrono::steady_clock;

// Before the engine starts: it then finds these cards as it finds others.
void plug_in();

// Microphone and loudspeaker that a program has open
int in_use();

// The loudspeaker plays nothing for a while, as when a card wakes up; what it holds stays.
void stall(std::chrono::milliseconds time);

// Its sound server ends: both sides fail, and can't be opened until it is back.
void lose_server();
void regain_server();

// It answers nothing until it goes on: whoever asks for its cards, opens or closes one waits.
void stand_still(bool on);

struct Heard {
    std::vector<std::chrono::milliseconds> delays;  // from each clap to its sound
    std::chrono::milliseconds gaps{0};              // the hum was missing for so long
};
// Only what is played from now on.
Heard listen(std::chrono::milliseconds time);

}  // namespace zan::media::simulated_card
