// An intercom call is answered by itself: its caller is heard, and hears the user as soon as that one wants to speak.
#pragma once

#include "common/result.h"

namespace zan {

struct Call;

void on_intercom_modified(Call& call, uint32_t result);
void on_intercom_picked_up(Call& call);  // the user's own, by the far end

namespace services {
Result pick_up_intercom(Call& call);
}

}  // namespace zan
