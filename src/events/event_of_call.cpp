#include "events/event_of_call.h"

namespace zan {

void tell(EventOfCall<> event, uint32_t call_id) { tell(event, call_id, account_of(call_id)); }

void tell(StateOfCall event, uint32_t call_id, const CALL_S_CALL_INFO& call) { tell(event, call_id, 1, call); }

}  // namespace zan
