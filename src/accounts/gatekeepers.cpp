// The client hears which H.323 gatekeepers there are.

#include <algorithm>
#include <vector>

#include "accounts/registration.h"
#include "events/accounts.h"

namespace zan {

static CALL_S_GK_ADDR address_of(const IpAddress& from) {
    CALL_S_GK_ADDR to{from.family, {}};
    std::ranges::copy(from.address, to.aucAddress);
    return to;
}

// A null list is dropped without an event, while a count of 0 with a valid pointer still reaches
// the client, as an empty list. The pointer must lead to at least count addresses.
void on_alternate_gatekeepers(uint32_t count, const IpAddress* gatekeepers) {
    if (!gatekeepers) return;
    std::vector<CALL_S_GK_ADDR> addresses(count);
    std::transform(gatekeepers, gatekeepers + count, addresses.begin(), address_of);
    tell(events::alternate_gatekeepers, count, addresses);
}

void on_gatekeeper_found(const IpAddress* gatekeeper) {
    if (!gatekeeper) return;
    tell(events::gatekeeper_found, address_of(*gatekeeper));
}

}  // namespace zan
