#include "service_rights/waiting_rights.h"

#include <array>
#include <utility>

#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "service_rights/feature_events.h"
#include "service_rights/user_profile.h"

namespace zan {

namespace {

struct Waiting {
    std::string number;  // whom it is about
    std::string profile;
    std::vector<FeatureEvent> events;  // in the order in which they came
};
std::array<Waiting, account_count> waiting;

std::string number_of(uint32_t account) {
    const SipAccountSettings* own = config::sip_account(account);
    return own ? std::string(text_of(own->account.auth.number)) : "";
}

// Somebody else may have had the account before.
Waiting& waiting_for(uint32_t account) {
    Waiting& kept = waiting[account];
    if (const std::string number = number_of(account); kept.number != number) kept = {number, {}, {}};
    return kept;
}

}  // namespace

void keep_until_login(uint32_t account, const std::vector<FeatureEvent>& events) {
    LOG_DEBUG("add to feature event list now [%u]", account);
    std::vector<FeatureEvent>& kept = waiting_for(account).events;
    for (const FeatureEvent& event : events) {
        std::erase_if(kept, [&event](const FeatureEvent& old) { return old.record.enType == event.record.enType; });
        kept.push_back(event);
    }
}

void keep_until_login(uint32_t account, std::string profile) { waiting_for(account).profile = std::move(profile); }

void replay_waiting_rights() {
    for (uint32_t account = 0; account < account_count; ++account) {
        const Waiting kept = std::exchange(waiting_for(account), {});
        // A profile describes everything; events tell what has changed since.
        if (!kept.profile.empty()) logged(take_user_profile(account, kept.profile));
        if (!kept.events.empty()) logged(take_feature_events(account, kept.events));
    }
}

void forget_waiting_rights() { waiting = {}; }

}  // namespace zan
