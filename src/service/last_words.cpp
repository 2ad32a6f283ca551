#include "service/last_words.h"

#include <chrono>

#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/ending/end_many.h"
#include "conferences/conferences.h"
#include "linkage/pairing.h"
#include "platform/call_thread/call_queue.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Room for one repetition of what got lost on its way.
constexpr auto longest_wait = 1s;

}  // namespace

void say_last_words() {
    linkage::end_all_pairings();
    conferences::end_all();  // with its call the server would only lose the chairman
    end_operations_and_calls();
    log_out_everywhere();
    const auto end = std::chrono::steady_clock::now() + longest_wait;
    while (sip::waits_for_others() && std::chrono::steady_clock::now() < end) call_queue::run_next(5ms);
}

}  // namespace zan
