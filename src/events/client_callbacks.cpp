#include "events/client_callbacks.h"

#include <mutex>

namespace zan {

static std::mutex lock;
static CALL_S_CALL_EVENT_PROC registered{};

CALL_S_CALL_EVENT_PROC client_callbacks() {
    const std::lock_guard guard(lock);
    return registered;
}

void set_client_callbacks(const CALL_S_CALL_EVENT_PROC& callbacks) {
    const std::lock_guard guard(lock);
    registered = callbacks;
}

}  // namespace zan
