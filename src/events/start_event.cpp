#include "events/start_event.h"

#include <mutex>
#include <optional>

#include "events/client_names.h"
#include "events/events.h"
#include "events/post_event.h"
#include "messages/message_sending.h"

namespace zan {

static std::mutex lock;
static std::optional<uint32_t> untold;

// The target's name may outlive its registration.
static uint32_t tell() {
    if (!untold || !messaging::is_open(event_target())) return ZAN_MSG_ERR_NO_RECEIVER;
    const uint32_t result = post_event(CALL_E_EVT_CALL_INIT_FINISH, {*untold});
    if (result == 0) untold.reset();
    return result;
}

uint32_t CALL_NotifyCallInitFinish(uint32_t result) {
    std::lock_guard guard(lock);
    untold = result;
    return tell();
}

void tell_late_start_result() {
    std::lock_guard guard(lock);
    tell();
}

void forget_start_result() {
    std::lock_guard guard(lock);
    untold.reset();
}

}  // namespace zan
