#include "service/last_words.h"

#include <chrono>

#include "accounts/registration.h"
#include "calls/ending/end_many.h"
#include "conferences/conferences.h"
#include "linkage/pairing.h"
#include "platform/call_thread/call_queue.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Room for one repetition of what got lost on its way.
constexpr auto usual_patience = 1s;
// For a server that takes its time to ask for the password: else it would send the next user this one's calls.
constexpr auto patience_with_farewells = 3s;

}  // namespace

void say_last_words() {
    linkage::end_all_pairings();
    conferences::end_all();  // with its call the server would only lose the chairman
    end_operations_and_calls();
    log_out_everywhere();
    sip::say_farewells_again();
    const auto begin = std::chrono::steady_clock::now();
    const auto is_patient = [begin] {
        const auto patience = sip::waits_for_farewells() ? patience_with_farewells : usual_patience;
        return std::chrono::steady_clock::now() < begin + patience;
    };
    while (sip::waits_for_others() && is_patient()) call_queue::run_next(5ms);
}

}  // namespace zan
