// The telephone system records a call or a conference.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan::services {

Result record_on(uint32_t id, bool is_conference);
Result record_off(uint32_t id, bool is_conference);

}  // namespace zan::services
