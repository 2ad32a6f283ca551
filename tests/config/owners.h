// What a changed setting told the accounts, the stacks, the engine and the client.
#pragma once

#include <cstdint>
#include <string>

#include "common/protocol.h"
#include "platform/media/media_settings.h"

namespace zan::test {

// "sip::set_user_agent "x"; ..." in the order of the calls. Forgets them.
std::string heard();

// What a function answers from now on; all others answer 0.
void answer(const std::string& name, uint32_t result);

void set_registration(RegistrationState state);

// What the media engine reports.
extern media::AudioAbilities sound;
extern media::VideoAbilities video;

// Every test starts with accounts that aren't registered and functions that succeed.
void forget_answers();

}  // namespace zan::test
