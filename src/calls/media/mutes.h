// The user mutes himself, or the others. What he has muted stays so in a call that takes this one's place.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include "common/result.h"

namespace zan {

struct Call;

Result mute_loudspeaker(bool on, Call& call);
Result mute_microphone(bool on, Call& call);
void unmute_all_microphones();
// Towards one member of the local conference
Result mute_self_in_local_conference(Call& call);
Result unmute_self_in_local_conference(Call& call);
// The far end sees nothing while it is on.
Result mute_video(bool on, Call& call);

Result send_microphone_mute_state(Call& call, bool is_muted);  // shown to the far end

void take_over_mutes(const Call& replaced, Call& call);
// Its sound does what the call's mutes say; a new session knows nothing of them.
void follow_sound_mutes(const Call& call);
// One call with pictures whose user hides covers the camera for all.
Result follow_camera_mutes();

}  // namespace zan
