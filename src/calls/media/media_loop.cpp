/*
 * Leads sound or picture back to its sender and keeps in call.media.loop which loop is running,
 * one at a time for each call. A client's test goes from test_loop to switch_loop, which either
 * turns a loop in the local engine at once or sends a request over H.323. In the second case the
 * loop counts as running only when on_loop_answered says so, and as over when on_loop_ended does.
 * A request from the far end takes the other way: on_loop_request passes it to the client, whose
 * decision comes back through answer_loop_request.
 */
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

// What this side's media engine leads back.
struct LoopHere {
    // What call.media.loop holds while this loop runs; it is also how the loop to be switched off
    // is found again.
    MediaLoop loop;
    // The engine function that switches this loop on and off for a session.
    Result (*turn)(uint32_t session, bool on);
    const char* name;
};
constexpr LoopHere own_sound_here{MediaLoop::own_sound, media::set_local_audio_loop, "MEDIA_SetLocalAudioLoop audio"},
    own_picture_here{MediaLoop::own_picture, media::set_local_video_loop, "MEDIA_SetLocalVideoLoop video"},
    far_sound_here{MediaLoop::far_ends_sound_here, media::set_remote_audio_loop, "MEDIA_SetRmtAudioLoop audio"},
    far_picture_here{MediaLoop::far_ends_picture_here, media::set_remote_video_loop, "MEDIA_SetRmtVideoLoop video"};

// Only the engine is switched here. Keeping call.media.loop in step is left to the callers.
Result turn(const Call& call, const LoopHere& here, bool on) {
    const Result error = here.turn(call.media_session, on);
    if (error) LOG_ERROR("%s Error=%u", here.name, error.code());
    return error;
}

Result loop_ourselves(Call& call, const LoopHere& here, bool on) {
    const Result error = turn(call, here, on);
    if (!error && on) call.media.loop = here.loop;
    // Cleared only if this very loop is the one recorded: switching off the sound while the
    // picture is looped leaves the record of the picture alone.
    if (!error && !on && call.media.loop == here.loop) call.media.loop = MediaLoop::none;
    return error;
}

// The far end answers, and says when its loop has ended.
Result loop_at_far_end(const Call& call, media::MediaType media_type, bool on) {
    // The loop requests used here exist in H.323 only, so a SIP call is refused before anything is
    // touched.
    if (call.protocol != Protocol::h323) {
        LOG_ERROR("Call ID(0x%x) sip not support rmt medialoop", call.id);
        return refused;
    }
    // Starting or ending the loop changes which picture arrives, and a decoder can't build on
    // frames of another stream, so a key frame is asked for. Failures here are logged but don't
    // stop the request.
    if (media_type == media::main_video) {
        logged(media::freeze_decoder(call.media_session, true));
        logged(signalling::request_key_frame(call.connection, call.protocol, media_type));
    }
    // Success means only that the request went out; call.media.loop is not changed here. Ending
    // names no media type.
    return on ? signalling::request_loop(call.connection, media_type) : signalling::end_loop(call.connection);
}

Result switch_loop(Call& call, uint32_t loop, bool on) {
    switch (loop) {
        case own_sound:
            return loop_ourselves(call, own_sound_here, on);
        case own_picture:
            return loop_ourselves(call, own_picture_here, on);
        case far_sound:
            return loop_at_far_end(call, media::audio, on);
        case far_picture:
            return loop_at_far_end(call, media::main_video, on);
        default:
            LOG_ERROR("unsupport media type: %u", loop);
            return refused;
    }
}

CALL_S_LOOPBACK_INFO shown(const Call& call, media::MediaType media_type, media::Direction direction) {
    return {call.id, media_type == media::audio ? far_sound : far_picture, direction == media::receive};
}

// Slides are never looped, and neither is a channel that goes both ways at once.
bool is_loop(media::MediaType media_type, media::Direction direction) {
    return (media_type == media::audio || media_type == media::main_video) && direction <= media::send;
}

}  // namespace

// The request is read without a test for null, so the caller must pass one.
Result test_loop(const CALL_S_LOOPBACK_REQUEST* request) {
    constexpr uint32_t start = 1;
    const FoundCall call = look_up(request->callid);
    if (!call) return call.error;
    const bool on = request->operate == start;
    // Starting while any loop runs is refused, whatever its kind. Stopping when none runs succeeds
    // without doing anything.
    if (on == (call->media.loop != MediaLoop::none)) return on ? refused : Result{0};
    return switch_loop(*call, request->type, on);
}

Result answer_loop_request(const CALL_S_LOOPBACK_ANSWER* answer) {
    const FoundCall call = look_up(answer->callid);
    if (!call) return call.error;
    // The far end can ask only for its own sound or picture, so the two kinds that concern this
    // side are turned down.
    if (call->protocol != Protocol::h323 || (answer->type != far_sound && answer->type != far_picture)) {
        LOG_ERROR("nobody has asked for loop %u of call 0x%x", answer->type, call->id);
        return refused;
    }
    const media::MediaType media_type = answer->type == far_sound ? media::audio : media::main_video;
    return signalling::answer_loop(call->connection, media_type, answer->operate != 0);
}

void on_loop_request(Call& call, media::MediaType media_type, media::Direction direction) {
    if (is_loop(media_type, direction))
        tell(events::loop_wanted, shown(call, media_type, direction));
    else
        signalling::answer_loop(call.connection, media_type, true);
}

void on_loop_answered(Call& call, media::MediaType media_type, media::Direction direction, uint32_t was_refused) {
    if (!is_loop(media_type, direction)) return;
    const bool is_sound = media_type == media::audio;
    // A refusal leaves call.media.loop as it was.
    if (was_refused) return tell(events::loop_refused, shown(call, media_type, direction));
    // With receive, the engine here has to lead the far end's media back. Otherwise the far end
    // does the work and only the record changes.
    if (direction == media::receive) {
        const LoopHere& here = is_sound ? far_sound_here : far_picture_here;
        logged(turn(call, here, true));
        call.media.loop = here.loop;
    } else {
        call.media.loop = is_sound ? MediaLoop::sound_at_far_end : MediaLoop::picture_at_far_end;
    }
    tell(events::loop_started, shown(call, media_type, direction));
}

void on_loop_ended(Call& call, media::MediaType media_type, media::Direction direction) {
    if (!is_loop(media_type, direction)) return;
    // The record tells which loop the engine has to end, so it must be cleared only afterwards. A
    // loop at the far end matches neither entry and needs nothing from the engine.
    for (const LoopHere* here : {&far_sound_here, &far_picture_here})
        if (call.media.loop == here->loop) logged(turn(call, *here, false));
    call.media.loop = MediaLoop::none;
    tell(events::loop_ended, shown(call, media_type, direction));
}

}  // namespace zan
