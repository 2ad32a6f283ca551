// Alice's telephone forwards calls by itself: the caller gets one answer, and no call is left behind.
#include "calls/exchange_test.h"
#include "common/calls_of_account.h"
#include "zan_call/service_rights.h"
#include "zan_call/telephone_services.h"

namespace zan::test {
namespace {

// Sets up Alice's client to send callers on to 2009 and plays them through Bob. A test picks the
// condition with forward(), lets Bob call, and expect_forwarded() then checks the 302 he gets and
// that the call's slot is free again. One test switches forwarding off at the exchange and expects
// the next call to ring as usual. Another keeps a talk going while a second caller is sent away.
class Forwarding : public Exchange {
protected:
    // Each value is added to CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL to find the
    // service right, so the order has to follow that of the rights: when_busy, being 1, picks the
    // one right after the unconditional.
    enum Kind : uint32_t { always, when_busy, without_answer };

    void forward(Kind kind) {
        alice.set(CALL_D_CFG_CALL_LOCAL_FORWARD_ENABLE, 1u);
        call_s_service_info right{};
        right.right = right.registered = 1;
        alice.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL + uint32_t{kind}),
                  right);
        call_s_service_param numbers{};
        // All three numbers are filled in whatever the kind is, so the right set above is what
        // tells the cases apart.
        for (char* number :
             {numbers.callforwardunconditionnum, numbers.callforwardonbusynum, numbers.callforwardnoreplynum})
            strcpy(number, "2009");
        alice.set(CALL_D_CFG_SERVPARAM, numbers);
    }

    // The caller's server is told why.
    void expect_forwarded(const char* reason) {
        const SipText answer = bob.expect("302");
        EXPECT_NE(answer.header("Contact").find("2009"), std::string::npos);
        EXPECT_TRUE(answer.header("Diversion").ends_with(reason)) << answer.header("Diversion");
        // A 486 after the 302 would be a second final answer to the same INVITE.
        EXPECT_TRUE(bob.hears_nothing_of("486", 100ms));
        uint32_t all_free = 0;
        // The lambda writes to a local that is read in the next line, so this relies on
        // on_call_thread returning only when it has run.
        on_call_thread([&] { all_free = all_calls_free(); });
        EXPECT_EQ(all_free, 1u);
    }
};

TEST_F(Forwarding, SendsEveryCallerOn) {
    forward(always);
    bob.begins_call(alice_uri(), alice.address);
    expect_forwarded("reason=unconditional");
    EXPECT_TRUE(alice.next(CALL_E_EVT_LOCAL_END_CALL_RESULT));
}

// Else the telephone would go on sending every caller away after the exchange has stopped.
TEST_F(Forwarding, EndsWhenItIsSwitchedOffAtTheExchange) {
    forward(always);
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALLFORWARDING_UNCONDITIONAL, "*57*", "#57#");
    ASSERT_EQ(zan_call_set_IPTservice(CALL_E_IPT_SERVICE_FORWARD_ALWAYS_OFF, ""), 0u);
    // Switching off is itself a call to the exchange, whose part Bob plays. Success is told after
    // that call is over.
    bob.takes_call().is_hung_up_on();
    ASSERT_TRUE(alice.next(CALL_E_EVT_SET_IPT_SERVICE_SUCCESS));
    bob.begins_call(alice_uri(), alice.address);
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_INCOMING));
}

TEST_F(Forwarding, SendsACallerOnWhomNobodyAnswers) {
    forward(without_answer);
    bob.begins_call(alice_uri(), alice.address);
    const uint32_t call = next_incoming_call();
    // The call has to be ringing at Alice's before the clock moves, hence the wait for it above.
    timers::advance(91s);
    expect_forwarded("reason=no-answer");
    EXPECT_EQ(rest_of(call), (std::vector<uint32_t>{CALL_E_EVT_CALL_ENDED, CALL_E_EVT_CALL_DESTROY}));
}

TEST_F(Forwarding, SendsASecondCallerOnWhileSheTalks) {
    alice.set(CALL_D_CFG_CALL_CALLWAIT_ENABLE, 1u);
    grant(CALL_E_SERVICE_RIGHT_TYPE_CALL_WAIT, "");
    forward(when_busy);
    SipLeg leg;
    const uint32_t talk = alice_reaches(leg);
    bob.begins_call(alice_uri(), alice.address);
    // expect_forwarded() can't be used here: it wants all calls to be free, and the talk is still
    // going on.
    EXPECT_NE(bob.expect("302").header("Contact").find("2009"), std::string::npos);
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 100ms));
    EXPECT_EQ(zan_call_end_call(talk), 0u);
    EXPECT_EQ(rest_of(talk), (std::vector<uint32_t>{CALL_E_EVT_CALL_ENDED, CALL_E_EVT_CALL_DESTROY}));
}

}  // namespace
}  // namespace zan::test
