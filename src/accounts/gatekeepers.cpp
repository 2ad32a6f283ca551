// The client hears which H.323 gatekeepers there are.

#include <algorithm>
#include <vector>

#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "events/accounts.h"
#include "zan_call/errors.h"

namespace zan {

static CALL_S_GK_ADDR address_of(const PA_S_IP_ADDR& from) {
    CALL_S_GK_ADDR to{from.enFamily, {}};
    std::ranges::copy(from.aucAddr, to.aucAddress);
    return to;
}

uint32_t CallAccountOnAltGKNotify(uint32_t count, const PA_S_IP_ADDR* gatekeepers) {
    if (!gatekeepers) return CALL_E_ERR_PARAM_ERROR;
    std::vector<CALL_S_GK_ADDR> addresses(count);
    std::transform(gatekeepers, gatekeepers + count, addresses.begin(), address_of);
    return tell(events::alternate_gatekeepers, count, addresses);
}

uint32_t CallAccountOnAutoGkNotify(const PA_S_IP_ADDR* gatekeeper) {
    if (!gatekeeper) return CALL_E_ERR_PARAM_ERROR;
    return tell(events::gatekeeper_found, address_of(*gatekeeper));
}

}  // namespace zan
