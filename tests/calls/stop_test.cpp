// The service is stopped while people talk: everybody hears of it.
#include <future>

#include "calls/exchange_test.h"
#include "zan_call/notifications.h"

namespace zan::test {
namespace {

using Stop = Exchange;

TEST_F(Stop, HangsUpAndLogsOut) {
    SipLeg leg;
    alice_reaches(leg);
    EXPECT_EQ(zan_call_uninit(), 0u);
    bob.expect("BYE");
    // An empty contact means that the registration has been taken back at the server, not just
    // forgotten here.
    EXPECT_EQ(bob.binding("1001").contact, "");

    const auto told = alice.all_until(CALL_E_EVT_EXIT_UI_MSGQUEUE);
    ASSERT_GE(told.size(), 2u);
    EXPECT_EQ(told.back().id, uint32_t{CALL_E_EVT_EXIT_UI_MSGQUEUE});
    // The exit event has to be the very last, for a client stops reading there; whatever else it
    // should hear must come before.
    EXPECT_EQ(told[told.size() - 2].id, uint32_t{CALL_E_EVT_CALL_INIT_FINISH});
}

TEST_F(Stop, LogsOutOfAServerThatHasTooMuchToDoForAMoment) {
    bob.register_status = 503;
    auto stop = std::async(std::launch::async, zan_call_uninit);
    const int before = bob.binding("1001").accepted;
    // Goes on when the count at the server moves, or when the stop is through, so that it can't
    // hang if no further registration is counted. The wait of 10 ms is also the pause between two
    // looks.
    while (bob.binding("1001").accepted == before && stop.wait_for(10ms) != std::future_status::ready) {
    }
    std::this_thread::sleep_for(100ms);  // the refusal leaves
    bob.register_status = 200;
    EXPECT_EQ(stop.get(), 0u);
    EXPECT_EQ(bob.binding("1001").contact, "");
}

TEST_F(Stop, RefusesACallThatRings) {
    bob.begins_call(alice_uri(), alice.address);
    // The call is brought to ringing but not accepted, so it has to be refused with 486 and not
    // ended with BYE.
    ASSERT_EQ(zan_call_alerting_call(next_incoming_call()), 0u);
    EXPECT_EQ(zan_call_uninit(), 0u);
    bob.expect("486");
}

TEST_F(Stop, DoesntWaitLongForSomeoneWhoIsSilent) {
    bob.silent = true;
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(zan_call_uninit(), 0u);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 5s);
}

}  // namespace
}  // namespace zan::test
