#include "service_rights/waiting_rights.h"

#include <array>
#include <utility>

#include "common/log.h"
#include "common/protocol.h"
#include "service_rights/feature_events.h"
#include "service_rights/user_profile.h"

namespace zan {

namespace {

struct Waiting {
    std::string profile;
    std::vector<FeatureEvent> events;  // in the order in which they came
};
std::array<Waiting, account_count> waiting;

}  // namespace

void keep_until_login(uint32_t account, std::vector<FeatureEvent> events) {
    LOG_DEBUG("add to feature event list now [%u]", account);
    for (FeatureEvent& event : events) {
        std::erase_if(waiting[account].events,
                      [&event](const FeatureEvent& old) { return old.record.enType == event.record.enType; });
        waiting[account].events.push_back(std::move(event));
    }
}

void keep_until_login(uint32_t account, std::string profile) { waiting[account].profile = std::move(profile); }

void replay_waiting_rights() {
    for (uint32_t account = 0; account < account_count; ++account) {
        const Waiting kept = std::exchange(waiting[account], {});
        // A profile describes everything; events tell what has changed since.
        if (!kept.profile.empty()) take_user_profile(account, kept.profile);
        if (!kept.events.empty()) take_feature_events(account, kept.events);
    }
}

void forget_waiting_rights() { waiting = {}; }

}  // namespace zan
