// The services that wait for something to happen to a call; engine/service_blocks.h has the blocks themselves.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceInit();
void CallServiceDeinit();
void CallServiceDestroyAllService();

// Tells the waiting services what has happened. The id is the call's, for 138, 139 and 147 the conference's.
void CallServiceDispatchCallEvt(uint32_t event, uint32_t id);

}  // namespace zan
