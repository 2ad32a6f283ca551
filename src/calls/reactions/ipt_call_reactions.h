// A call that only dials the code of a feature tells whether the feature was switched, and nothing else.
#pragma once

#include <cstdint>

#include "calls/services/service_codes.h"

namespace zan {

uint32_t end_cause_of(uint32_t detail);

// The telephone system has taken the code: the client hears of it and the call ends.
void ipt_service_accepted(uint32_t call_id, const IptService& service);
void ipt_service_refused(uint32_t call_id, const IptService& service);

}  // namespace zan
