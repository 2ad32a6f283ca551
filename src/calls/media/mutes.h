// The user mutes himself, or the others. What he has muted stays so in a call that takes this one's place.
//
// For the call thread.
#pragma once

#include "common/result.h"

namespace zan {

struct Call;

void mute_loudspeaker(bool on, Call& call);
void mute_microphone(bool on, Call& call);
void unmute_all_microphones();
// Towards one member of the local conference
void mute_self_in_local_conference(Call& call);
void unmute_self_in_local_conference(Call& call);
// The far end sees nothing while it is on, nor do the other members of its local conference.
void mute_video(bool on, Call& call);
void take_back_pictures(Call& call);
void give_pictures_again(Call& call);

Result send_microphone_mute_state(Call& call, bool is_muted);  // shown to the far end

void take_over_mutes(const Call& replaced, Call& call);

}  // namespace zan
