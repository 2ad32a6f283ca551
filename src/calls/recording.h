// The telephone system records a call or a conference.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceRecordOn(uint32_t id, uint32_t is_conference);
uint32_t CallServiceRecordOff(uint32_t id, uint32_t is_conference);

}  // namespace zan
