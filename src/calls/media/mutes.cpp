#include "calls/media/mutes.h"

#include "adapters/protocol/protocol_adapter.h"
#include "calls/conference/conference_record.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "config/telephone_system.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// It may still be ringing: the user only knows the call that it is going to replace.
void tell_successor(const Call& replaced) {
    Call* next = first_call([&](const Call& call) { return call.is_replacing && call.replaced_call == replaced.id; });
    if (next) take_over_mutes(replaced, *next);
}

void mute(bool Mutes::* what, bool on, Call& call) {
    call.media.mutes.*what = on;
    tell_successor(call);
}

void mute_sound(bool Mutes::* what, bool on, Call& call) {
    if (!config::telephone_system(call.account).has_one_call) return mute(what, on, call);
    for (Call& each : all_calls()) mute(what, on, each);
}

// From the moment when the user has mixed them: a telephone may take its time to come back from its hold.
bool are_in_one_conference(const Call& one, const Call& other) {
    LocalConference& conference = local_conference();
    return conference.find(one.id) && conference.find(other.id);
}

}  // namespace

void mute_loudspeaker(bool on, Call& call) { mute_sound(&Mutes::loudspeaker, on, call); }
void mute_microphone(bool on, Call& call) { mute_sound(&Mutes::microphone, on, call); }
void mute_self_in_local_conference(Call& call) { mute(&Mutes::in_conference, true, call); }
void unmute_self_in_local_conference(Call& call) { mute(&Mutes::in_conference, false, call); }

void unmute_all_microphones() {
    for (Call& call : all_calls()) call.media.mutes.microphone = false;
}

void mute_video(bool on, Call& call) {
    for (Call& each : all_calls()) {
        if (on) mute(&Mutes::camera_uncovered, false, each);  // there is one camera, and this is his last wish
        const bool is_meant = each.id == call.id || are_in_one_conference(each, call);
        const bool is_uncovered_along = !on && each.media.mutes.camera_follows;
        if (!is_meant && !is_uncovered_along) continue;
        mute(&Mutes::camera, on, each);
        mute(&Mutes::camera_follows, false, each);
        if (is_meant) mute(&Mutes::camera_uncovered, !on, each);
    }
}

void take_back_pictures(Call& call) { mute(&Mutes::unseen, true, call); }
void give_pictures_again(Call& call) { mute(&Mutes::unseen, false, call); }

Result send_microphone_mute_state(Call& call, bool is_muted) {
    const uint32_t result = signalling::tell_sound_channel_active(call.connection, call.protocol, !is_muted);
    if (result) LOG_ERROR("send mic mute state err[0x%x]", result);
    return result ? uint32_t{CALL_E_ERR_SIPC_EXECUTE_ERROR} : 0;
}

void take_over_mutes(const Call& replaced, Call& call) {
    call.media.mutes = replaced.media.mutes;
    call.conference.muted = replaced.conference.muted;
}

}  // namespace zan
