// Do-not-disturb, absence, privacy and the like: nothing but the code is dialled.

#include "calls/feature_codes/features.h"
#include "common/account_of_call.h"
#include "common/protocol.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

Result services::switch_plain_feature(uint32_t account, Feature feature) {
    call_s_ipt_data data{};
    data.enIPTServiceType = as_number(feature);
    return switch_feature(account, data);
}

Result services::switch_on_registered_accounts(Feature feature) {
    uint32_t result = CALL_E_ERR_UNREGISTERED;
    for (uint32_t account = 0; account < account_count; ++account) {
        if (!is_registered(account)) continue;
        const uint32_t switched = switch_plain_feature(account, feature);
        // The first failure stays, but the remaining accounts are still switched: answers 0, 5, 0
        // give 5. If no account is registered, the initial CALL_E_ERR_UNREGISTERED is returned.
        if (result == CALL_E_ERR_UNREGISTERED || result == 0) result = switched;
    }
    return result;
}

}  // namespace zan
