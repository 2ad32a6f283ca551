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
static void tell_untold() {
    if (!untold || !messaging::is_open(event_target())) return;
    if (!try_to_tell(events::call_init_finish, *untold)) untold.reset();
}

void tell_start_result(uint32_t result) {
    std::lock_guard guard(lock);
    untold = result;
    tell_untold();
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
