// What two sides of a call can do, in the form in which the service hears it.
#pragma once

#include "platform/h323/stack_media_records.h"

namespace zan::test {

h323::AbilitySet set_of(const h323::OwnAbilities& abilities);
h323::AbilitySet common_set(const h323::AbilitySet& own, const h323::AbilitySet& theirs);

// The best codec of what both can do; false: there is none.
bool choose(const h323::AbilitySet& common, h323::ChannelKind kind, h323::Channel& channel);

}  // namespace zan::test
