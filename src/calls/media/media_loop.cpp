#include "calls/media/media_loop.h"

#include "calls/find_call.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

constexpr uint32_t refused = 1;

// As clients name them. The far end loops only over H.323, and no such stack is loaded.
enum Loop : uint32_t { own_sound = 0, far_sound = 1, own_picture = 2, far_picture = 3 };

Result switch_loop(Call& call, uint32_t loop, bool on) {
    if (loop != own_sound) {
        LOG_ERROR("Call ID(0x%x) can't loop %u", call.id, loop);
        return refused;
    }
    const uint32_t result = media::set_local_audio_loop(call.media_session, on);
    if (result)
        LOG_ERROR("MEDIA_SetLocalAudioLoop audio Error=%u", result);
    else
        call.media.hears_itself = on;
    return result;
}

}  // namespace

Result test_loop(const CALL_S_LOOPBACK_REQUEST* request) {
    constexpr uint32_t start = 1;
    const FoundCall call = look_up(request->callid);
    if (!call) return call.error;
    const bool on = request->operate == start;
    if (on == call->media.hears_itself) return on ? refused : 0;
    return switch_loop(*call, request->type, on);
}

Result answer_loop_request(const CALL_S_LOOPBACK_ANSWER* answer) {
    const FoundCall call = look_up(answer->callid);
    if (!call) return call.error;
    LOG_ERROR("nobody has asked for a loop of call 0x%x", call->id);
    return refused;
}

}  // namespace zan
