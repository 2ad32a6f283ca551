// A feature that the server has switched shows in the account's rights, and the client hears of it.
#pragma once

#include <cstdint>
#include <span>

#include "common/result.h"
#include "service_rights/feature_event_reader.h"

namespace zan {

// 0 when at least one was taken.
Result take_feature_events(uint32_t account, std::span<const FeatureEvent> events);

void tell_feature_event(uint32_t account, const CALL_S_FEATURE_EVT_ATTR& record);

// The client reads all settings of its accounts again.
void tell_new_rights(uint32_t account);

}  // namespace zan
