#include "events/start_event.h"

#include <mutex>
#include <optional>

#include "events/client_names.h"
#include "events/service.h"
#include "messages/message_sending.h"

namespace zan {

static std::mutex lock;
static std::optional<uint32_t> last_result;
static bool is_told = false;

// The target's name may outlive its registration.
static void tell_untold() {
    if (!last_result || is_told || !messaging::is_open(event_target())) return;
    is_told = !try_to_tell(events::call_init_finish, *last_result);
}

void tell_start_result(uint32_t result) {
    std::lock_guard guard(lock);
    last_result = result;
    is_told = false;
    tell_untold();
}

void tell_start_result_again() {
    std::lock_guard guard(lock);
    is_told = false;
    tell_untold();
}

void tell_late_start_result() {
    std::lock_guard guard(lock);
    tell_untold();
}

void forget_start_result() {
    std::lock_guard guard(lock);
    last_result.reset();
}

}  // namespace zan
