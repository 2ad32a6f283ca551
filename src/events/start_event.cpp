#include "events/start_event.h"

#include <mutex>
#include <optional>

#include "events/events.h"
#include "events/post_event.h"

namespace zan {

static std::mutex lock;
static std::optional<uint32_t> untold;

uint32_t CALL_NotifyCallInitFinish(uint32_t result) {
    std::lock_guard guard(lock);
    const uint32_t posted = post_event(CALL_E_EVT_CALL_INIT_FINISH, {result});
    untold.reset();
    if (posted != 0) untold = result;
    return posted;
}

void tell_late_start_result() {
    std::lock_guard guard(lock);
    if (untold && post_event(CALL_E_EVT_CALL_INIT_FINISH, {*untold}) == 0) untold.reset();
}

void forget_start_result() {
    std::lock_guard guard(lock);
    untold.reset();
}

}  // namespace zan
