// A client that asks nothing: which calls there are, and who is in the conference, it knows from its events.
#pragma once

#include <map>
#include <set>

#include "support/client.h"

namespace zan::test {

struct WhatThereIs {
    std::map<uint32_t, uint32_t> calls;  // CALL_E_CALL_STATE, by their ids
    std::set<uint32_t> conference;       // the calls in the one that this side mixes
    bool conference_is_held = false;

    void hear(const Event& event);
    bool operator==(const WhatThereIs&) const = default;
};

// As the service has it at one moment. The client has heard all that led to it once it hears `mark` for this call.
constexpr uint32_t mark = CALL_E_EVT_CALL_ENDCALL_FAILED, marked_call = 0xABCD;
WhatThereIs what_there_is();

void PrintTo(const WhatThereIs& what, std::ostream* out);

}  // namespace zan::test
