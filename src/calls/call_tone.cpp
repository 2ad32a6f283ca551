#include "calls/call_tone.h"

#include "adapters/media/signal_tone.h"
#include "common/log.h"

namespace zan {

Result start_call_tone(Call& call, uint32_t tone) {
    if (const uint32_t result = stop_call_tone(call)) return result;
    if (const uint32_t result = play_call_tone(tone, call.in_local_conference)) {
        LOG_ERROR("Play Signaltone Fail, callID:0x%x, ret:0x%x", call.id, result);
        return result;
    }
    call.tone_playing = true;
    return 0;
}

uint32_t stop_call_tone(Call& call) {
    if (!call.tone_playing) return 0;
    const uint32_t result = stop_playing_tone();
    if (!result) call.tone_playing = false;
    return result;
}

}  // namespace zan
