#include "calls/media/mutes.h"

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/find_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/telephone_system.h"
#include "platform/media/media_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The engine has one switch for all pictures that leave.
DuringRun<bool> camera_is_covered;

bool hides_user(const Call& call) {
    return call.media.mutes.camera && (call.media.is_open(media::main_video, media::send) ||
                                       call.media.is_open(media::main_video, media::receive));
}

// It may still be ringing: the user only knows the call that it is going to replace.
void tell_successor(const Call& replaced) {
    Call* next = first_call([&](const Call& call) { return call.is_replacing && call.replaced_call == replaced.id; });
    if (next) take_over_mutes(replaced, *next);
}

Result mute(bool Mutes::* what, Result (*set)(bool, uint32_t), bool on, Call& call) {
    const bool whole_device = config::telephone_system(call.account).has_one_call;
    if (const Result refused = set(on, whole_device ? 0 : call.media_session)) return refused;
    call.media.mutes.*what = on;
    tell_successor(call);
    return 0;
}

Result set_self_mute(bool on, uint32_t session) {
    const uint32_t refused = logged("MEDIA_SetSessionUpMix", media::set_mixed_upwards(session, !on));
    return refused ? uint32_t{CALL_E_ERR_MEDIA_ERROR} : 0;
}

Result mute_self(bool on, Call& call) {
    if (const Result refused = set_self_mute(on, call.media_session)) return refused;
    call.media.mutes.in_conference = on;
    tell_successor(call);
    return 0;
}

}  // namespace

Result mute_loudspeaker(bool on, Call& call) { return mute(&Mutes::loudspeaker, engine::mute_speaker, on, call); }
Result mute_microphone(bool on, Call& call) { return mute(&Mutes::microphone, engine::mute_microphone, on, call); }
Result mute_self_in_local_conference(Call& call) { return mute_self(true, call); }
Result unmute_self_in_local_conference(Call& call) { return mute_self(false, call); }

void unmute_all_microphones() {
    for (Call& call : all_calls()) call.media.mutes.microphone = false;
    logged(engine::mute_microphone(false, 0));
}

Result mute_video(bool on, Call& call) {
    call.media.mutes.camera = on;  // holds as soon as there is a picture
    tell_successor(call);
    return follow_camera_mutes();
}

Result send_microphone_mute_state(Call& call, bool is_muted) {
    const uint32_t result = signalling::tell_sound_channel_active(call.connection, call.protocol, !is_muted);
    if (result) LOG_ERROR("send mic mute state err[0x%x]", result);
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

void take_over_mutes(const Call& replaced, Call& call) {
    call.media.mutes = replaced.media.mutes;
    follow_sound_mutes(call);
}

void follow_sound_mutes(const Call& call) {
    if (call.media_session == no_id) return;
    const Mutes& mutes = call.media.mutes;
    logged(engine::mute_microphone(mutes.microphone, call.media_session));
    logged(engine::mute_speaker(mutes.loudspeaker, call.media_session));
    logged(set_self_mute(mutes.in_conference, call.media_session));
}

Result follow_camera_mutes() {
    const bool wanted = first_call(hides_user) != nullptr;
    if (wanted == *camera_is_covered) return 0;
    const uint32_t result = media::set_video_mute(wanted);
    if (result == 0) *camera_is_covered = wanted;
    return result;
}

}  // namespace zan
