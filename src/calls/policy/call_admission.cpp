// How many calls, video calls and encrypted calls an account may have at once.

#include "calls/policy/call_policy.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

Result call_fits(const CallLimits& limits, bool wants_video, uint32_t video_calls, uint32_t audio_calls, bool exists,
                 bool encrypted, uint32_t* fail_reason) {
    const uint32_t calls = video_calls + audio_calls;
    const auto refuse = [&](uint32_t reason, uint32_t limit) {
        LOG_ERROR("no room for another call: %u with sound, %u with video, limit %u (0x%x)", audio_calls, video_calls,
                  limit, reason);
        *fail_reason = reason;
        return 1U;
    };

    // An existing call that adds video is already in the numbers, so only a new one is counted
    // against these limits.
    if (!exists) {
        if (calls + 1 > limits.calls) return refuse(CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT, limits.calls);
        if (encrypted && calls + 1 > limits.encrypted_calls)
            return refuse(CALL_E_ERR_ENCRYPT_CALL_UPPER_LIMIT, limits.encrypted_calls);
    }
    if (!wants_video || video_calls + 1 <= limits.video_calls) return 0;
    // This can refuse only an existing call; a new one has passed the stricter test of all calls
    // together.
    if (video_calls + 1 > limits.calls) return refuse(CALL_E_ERR_CALL_NUMBER_UPPER_LIMIT, limits.calls);

    // Success with a reason: at 2 video calls of 2 and room for 5 calls, the answer is 0, and the
    // caller has to read *fail_reason to learn that video is out.
    LOG_WARNING("room for sound only: %u video calls of %u", video_calls, limits.video_calls);
    *fail_reason = CALL_E_ERR_SHOULD_DEGRADE_TO_AUDIO;
    return 0;
}

}  // namespace zan
