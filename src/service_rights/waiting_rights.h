// What servers tell of rights before the login is over waits for its end.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "service_rights/feature_event_reader.h"

namespace zan {

// The newest event of each kind counts, and the newest profile.
void keep_until_login(uint32_t account, const std::vector<FeatureEvent>& events);
void keep_until_login(uint32_t account, std::string profile);

void replay_waiting_rights();
void forget_waiting_rights();

}  // namespace zan
