// The telephone system records a call or a conference.
#pragma once

#include <cstdint>

namespace zan::services {

uint32_t record_on(uint32_t id, uint32_t is_conference);
uint32_t record_off(uint32_t id, uint32_t is_conference);

}  // namespace zan::services
