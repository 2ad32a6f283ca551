// Adding the picture to a running call and taking it away, from either side.

#include "calls/call_record.h"
#include "calls/call_services.h"
#include "calls/engine/refusals.h"
#include "common/log.h"
#include "events/events.h"

namespace zan {

// The client was told when the far end asked.
uint32_t CallServiceOnBeAddVideoCallResult(uint32_t call_id) { return find_call(call_id) ? 0 : 1; }

}  // namespace zan
