// A call that only dials the code of a feature tells whether the feature was switched, and nothing else.
#pragma once

#include <cstdint>

namespace zan {

struct FeatureCode;

uint32_t end_cause_of(uint32_t detail);

// The telephone system has taken the code: the client hears of it and the call ends.
void feature_accepted(uint32_t call_id, const FeatureCode& feature);
void feature_refused(uint32_t call_id, const FeatureCode& feature);

}  // namespace zan
