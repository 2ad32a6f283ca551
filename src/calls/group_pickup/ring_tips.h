// Telephones of the user's pickup group that ring now. Each one is shown for a minute at most.
#pragma once

namespace zan {

void forget_ring_tips();

}  // namespace zan
