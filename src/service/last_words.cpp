#include "service/last_words.h"

#include <chrono>
#include <mutex>
#include <thread>

#include "accounts/accounts.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/ending/hang_up.h"
#include "messages/call_queue.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Room for one repetition of what got lost on its way.
constexpr auto longest_wait = 1s;

bool someone_owes_an_answer() {
    std::lock_guard one_at_a_time(call_queue::call_lock());
    return PA_WaitsForAnswers();
}

}  // namespace

void say_last_words() {
    {
        std::lock_guard one_at_a_time(call_queue::call_lock());
        CallServiceClearAll();
        log_out_everywhere();
    }
    const auto end = std::chrono::steady_clock::now() + longest_wait;
    while (someone_owes_an_answer() && std::chrono::steady_clock::now() < end) std::this_thread::sleep_for(5ms);
}

}  // namespace zan
