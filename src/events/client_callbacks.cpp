#include "events/client_callbacks.h"

namespace zan {

static CALL_S_CALL_EVENT_PROC registered{};

const CALL_S_CALL_EVENT_PROC& client_callbacks() { return registered; }

void set_client_callbacks(const CALL_S_CALL_EVENT_PROC& callbacks) { registered = callbacks; }

}  // namespace zan
