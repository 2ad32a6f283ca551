// A server reports the features that it has switched, one at a time or many together.
#pragma once

#include <string_view>
#include <vector>

#include "zan_call/event_records.h"

namespace zan {

struct FeatureEvent {
    CALL_S_FEATURE_EVT_ATTR record{};     // as the client gets it
    CALL_S_PAGING_GROUP paging[10] = {};  // of CALL_E_FEATURE_EVT_PAGING
};

// The parts of a batch come before the batch itself. Empty: the text reports nothing that is known here.
std::vector<FeatureEvent> read_feature_events(std::string_view xml);

}  // namespace zan
