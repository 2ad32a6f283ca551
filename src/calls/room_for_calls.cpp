#include "calls/room_for_calls.h"

#include "calls/find_call.h"
#include "calls/policy/call_policy.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

// 1: it doesn't fit; `reason` tells why.
static Result check_call_resources(CallType type, bool exists, bool encrypted, uint32_t* reason, uint32_t account) {
    const CALL_S_CFG_MAX_CALL_NUM* limits = config::max_calls(account);
    if (!limits) {
        LOG_ERROR("pstMaxCallNum null");
        return CALL_E_ERR_PARAM_ERROR;
    }
    uint32_t with_video = 0, with_sound_only = 0;
    for (const Call& call : call_places()) {
        if (call.state == CallState::incoming) continue;
        const auto is_open = [&](media::MediaType type) {
            return call.media.is_open(type, media::receive) || call.media.is_open(type, media::send);
        };
        // A held call needs its place too, and so does one that still rings there.
        if (is_open(media::main_video))
            ++with_video;
        else if (call.busy() || is_open(media::audio))
            ++with_sound_only;
    }
    return call_fits({limits->video, limits->audio, limits->encrypted}, type != CallType::audio, with_video,
                     with_sound_only, exists, encrypted, reason);
}

Result refuse_without_room(uint32_t account, CallType* type) {
    constexpr uint32_t always = 2, unknown_shortage = 0x800215E;
    uint32_t reason = 0;
    if (check_call_resources(*type, false, config::srtp_mode(account) == always, &reason, account)) {
        LOG_ERROR("CallBasicCheckCallResouce fail, callType:%u", as_number(*type));
        return reason ? reason : unknown_shortage;
    }
    if (reason == CALL_E_ERR_SHOULD_DEGRADE_TO_AUDIO) *type = CallType::audio;
    return 0;
}

Result refuse_without_room_for_picture(uint32_t account) {
    uint32_t reason = 0;
    // Room for sound alone is a reason too.
    if (check_call_resources(CallType::video, true, false, &reason, account) == 0 && reason == 0) return 0;
    LOG_ERROR("no room for another call with video on account %u (0x%x)", account, reason);
    return CALL_E_ERR_LOCAL_RESOURCE_SHORT;
}

}  // namespace zan
