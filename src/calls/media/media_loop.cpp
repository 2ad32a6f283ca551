#include "calls/media/media_loop.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "events/call_media.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

// As clients name them.
enum Loop : uint32_t { own_sound = 0, far_sound = 1, own_picture = 2, far_picture = 3 };

Result loop_own_sound(Call& call, bool on) {
    const uint32_t result = media::set_local_audio_loop(call.media_session, on);
    if (result)
        LOG_ERROR("MEDIA_SetLocalAudioLoop audio Error=%u", result);
    else
        call.media.loop = on ? MediaLoop::own_sound : MediaLoop::none;
    return result;
}

// The far end answers, and says when its loop has ended.
Result loop_at_far_end(const Call& call, uint32_t media_type, bool on) {
    if (call.protocol != Protocol::h323) {
        LOG_ERROR("Call ID(0x%x) sip not support rmt medialoop", call.id);
        return refused;
    }
    if (media_type == media::main_video) {
        logged(media::freeze_decoder(call.media_session, true));
        logged(signalling::request_key_frame(call.connection, call.protocol, media_type));
    }
    return on ? signalling::request_loop(call.connection, media_type) : signalling::end_loop(call.connection);
}

Result switch_loop(Call& call, uint32_t loop, bool on) {
    switch (loop) {
        case own_sound:
            return loop_own_sound(call, on);
        case far_sound:
            return loop_at_far_end(call, media::audio, on);
        case far_picture:
            return loop_at_far_end(call, media::main_video, on);
        default:  // the own picture: its preview shows it
            LOG_ERROR("Call ID(0x%x) can't loop %u", call.id, loop);
            return refused;
    }
}

CALL_S_LOOPBACK_INFO shown(const Call& call, uint32_t media_type, uint32_t direction) {
    return {call.id, media_type == media::audio ? far_sound : far_picture, direction == media::receive};
}

bool is_loop(uint32_t media_type, uint32_t direction) {
    return (media_type == media::audio || media_type == media::main_video) && direction <= media::send;
}

}  // namespace

Result test_loop(const CALL_S_LOOPBACK_REQUEST* request) {
    constexpr uint32_t start = 1;
    const FoundCall call = look_up(request->callid);
    if (!call) return call.error;
    const bool on = request->operate == start;
    if (on == (call->media.loop != MediaLoop::none)) return on ? refused : Result{0};
    return switch_loop(*call, request->type, on);
}

Result answer_loop_request(const CALL_S_LOOPBACK_ANSWER* answer) {
    const FoundCall call = look_up(answer->callid);
    if (!call) return call.error;
    if (call->protocol != Protocol::h323 || answer->type != far_sound) {
        LOG_ERROR("nobody has asked for loop %u of call 0x%x", answer->type, call->id);
        return refused;
    }
    return signalling::answer_loop(call->connection, media::audio, answer->operate != 0);
}

void on_loop_request(Call& call, uint32_t media_type, uint32_t direction) {
    // The media engine leads only sound back.
    if (media_type == media::audio && is_loop(media_type, direction))
        tell(events::loop_wanted, shown(call, media_type, direction));
    else
        signalling::answer_loop(call.connection, media_type, true);
}

void on_loop_answered(Call& call, uint32_t media_type, uint32_t direction, uint32_t was_refused) {
    if (!is_loop(media_type, direction)) return;
    if (was_refused) {
        call.media.loop = MediaLoop::none;
    } else if (direction == media::receive) {
        logged(media::set_remote_audio_loop(call.media_session, true));
        call.media.loop = MediaLoop::far_ends_sound_here;
    } else {
        call.media.loop = media_type == media::audio ? MediaLoop::sound_at_far_end : MediaLoop::picture_at_far_end;
    }
    tell(was_refused ? events::loop_refused : events::loop_started, shown(call, media_type, direction));
}

void on_loop_ended(Call& call, uint32_t media_type, uint32_t direction) {
    if (!is_loop(media_type, direction)) return;
    if (call.media.loop == MediaLoop::far_ends_sound_here)
        logged(media::set_remote_audio_loop(call.media_session, false));
    call.media.loop = MediaLoop::none;
    tell(events::loop_ended, shown(call, media_type, direction));
}

}  // namespace zan
