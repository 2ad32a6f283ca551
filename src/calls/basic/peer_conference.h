// What conferences on a server want to know of this terminal.
#pragma once

namespace zan {

struct CALL_S_BASIC_CALL;

// Once a call, and only where presentations are shared.
void tell_conference_ability(CALL_S_BASIC_CALL& call);

}  // namespace zan
