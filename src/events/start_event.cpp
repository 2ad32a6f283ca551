#include "events/start_event.h"

#include <mutex>
#include <optional>

#include "events/client_names.h"
#include "events/service.h"
#include "messages/message_sending.h"
#include "zan_call/errors.h"

namespace zan {

static std::mutex lock;
static std::optional<uint32_t> untold;

// The target's name may outlive its registration.
static uint32_t tell_untold() {
    if (!untold || !messaging::is_open(event_target())) return ZAN_MSG_ERR_NO_RECEIVER;
    const uint32_t result = tell(events::call_init_finish, *untold);
    if (result == 0) untold.reset();
    return result;
}

uint32_t tell_start_result(uint32_t result) {
    std::lock_guard guard(lock);
    untold = result;
    return tell_untold();
}

void tell_late_start_result() {
    std::lock_guard guard(lock);
    tell_untold();
}

void forget_start_result() {
    std::lock_guard guard(lock);
    untold.reset();
}

}  // namespace zan
