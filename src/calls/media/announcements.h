// Announcements that a server sends to many telephones at once. The client is told, and says whether it is played.
#pragma once

#include "common/result.h"

namespace zan {

// What this telephone listens to has changed, or the network has.
void follow_paging_groups();

void on_announcement(uint32_t group, bool is_on_air);

Result play_announcement(uint32_t group);
Result end_announcement(uint32_t group);

}  // namespace zan
