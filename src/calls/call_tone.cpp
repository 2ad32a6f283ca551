/*
 * Plays one tone for all calls together and marks its owner with tone_playing: a start takes it
 * from whoever has it, and a stop for any other call leaves the sound alone.
 */
#include "calls/call_tone.h"

#include "adapters/media/signal_tone.h"
#include "calls/find_call.h"
#include "common/log.h"

namespace zan {

Result start_call_tone(Call& call, uint32_t tone) {
    for (Call& other : all_calls()) stop_call_tone(other);  // there is one tone for all of them
    if (const uint32_t result = play_call_tone(tone)) {
        LOG_ERROR("Play Signaltone Fail, callID:0x%x, ret:0x%x", call.id, result);
        return result;
    }
    call.tone_playing = true;
    return 0;
}

void stop_call_tone(Call& call) {
    if (call.tone_playing) stop_playing_tone();
    call.tone_playing = false;
}

}  // namespace zan
