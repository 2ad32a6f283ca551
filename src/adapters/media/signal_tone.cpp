// Dial tone, ringback, busy and call-waiting tone: one at a time for the whole service.

#include "adapters/media/signal_tone.h"

#include "adapters/media/media_adapter.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Keeps a client's tones and ring out of it.
constexpr uint32_t own_sender = 0xFFFFFFFF;

// By the numbers that calls use; 3 has no tone.
struct Tone {
    engine::SignalTone tone;
    bool repeats;
};
constexpr Tone tones[] = {
    {engine::tone_dial, true},  {engine::tone_ringback, true},      {engine::tone_busy, true},
    {engine::tone_none, false}, {engine::tone_call_waiting, false},
};

}  // namespace

Result play_call_tone(uint32_t type) {
    stop_playing_tone();
    if (type >= std::size(tones) || tones[type].tone == engine::tone_none) {
        LOG_ERROR("signal tone type is not correct, type: %u", type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    const uint32_t result = engine::play_tone(tones[type].tone, tones[type].repeats, own_sender, false);
    return result ? uint32_t{CALL_E_ERR_MEDIA_ERROR} : 0;
}

void stop_playing_tone() {
    (void)engine::stop_tone(own_sender);  // it may have ended by itself
}

}  // namespace zan
