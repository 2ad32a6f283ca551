// However a call ends, both sides know of it, and nobody's call stands in the way of another.
#include "calls/exchange_test.h"

namespace zan::test {
namespace {

using Story = std::vector<uint32_t>;
// Compared with all that rest_of() collects, so an end told twice, or anything told after it,
// fails the test.
const Story over{CALL_E_EVT_CALL_ENDED, CALL_E_EVT_CALL_DESTROY};

class Endings : public Exchange {
protected:
    // Fills leg for the caller's side and returns Alice's id of the call, or CALL_D_INVALID_ID if
    // it never rang. The caller may be Bob, her exchange, or a stranger.
    uint32_t rings_at_alice(SipPhone& caller, SipLeg& leg) {
        leg = caller.begins_call(alice_uri(), alice.address);
        return next_incoming_call();
    }
};

// A BYE must wait for the caller's ACK.
TEST_F(Endings, ACallThatWasJustAnsweredIsHungUp) {
    SipLeg leg;
    const uint32_t call = rings_at_alice(bob, leg);
    ASSERT_EQ(zan_call_accept_call(call, 0), 0u);
    const SipText answer = bob.expect("200");
    ASSERT_EQ(zan_call_end_call(call), 0u);
    // For the program the call is over at once, although Bob hasn't confirmed the answer and no
    // BYE has been sent.
    EXPECT_EQ(rest_of(call), over);
    EXPECT_TRUE(bob.hears_nothing_of("BYE", 100ms));
    // The ACK needs the tag and the address that came with the 200, so they are taken over first.
    // The BYE may follow only then.
    leg.remote = answer.header("To");
    leg.target = uri_in(answer.header("Contact"));
    leg.confirms(answer);
    leg.is_hung_up_on();
}

TEST_F(Endings, ACallThatIsDestroyedIsHungUp) {
    SipLeg leg;
    const uint32_t call = rings_at_alice(bob, leg);
    ASSERT_EQ(zan_call_ctd_destroy_call(call), 0u);
    // A call not yet answered is refused with 486, since there is nothing to hang up with a BYE.
    bob.expect("486");
    EXPECT_EQ(rest_of(call), over);
}

TEST_F(Endings, AllCallsAreEndedAlsoThoseThatRing) {
    SipLeg leg;
    const uint32_t call = rings_at_alice(bob, leg);
    ASSERT_EQ(zan_call_end_allcall(), 0u);
    bob.expect("486");
    EXPECT_EQ(rest_of(call), over);
}

TEST_F(Endings, AnotherNetworkEndsTheCallsOfTheOldOne) {
    SipLeg leg;
    const uint32_t call = rings_at_alice(bob, leg);
    // The client's own address changes while the call rings.
    alice.change_network(own_address(9));
    EXPECT_EQ(rest_of(call), over);
    bob.expect("486");
}

TEST_F(Endings, AStrangersCallThatRingsLeavesTheLineFree) {
    // Lets in calls that don't come through the exchange.
    alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    SipPhone stranger(own_address(5));
    SipLeg unwanted, leg;
    ASSERT_NE(rings_at_alice(stranger, unwanted), CALL_D_INVALID_ID);
    stranger.begins_call(alice_uri(), alice.address);  // one at a time
    stranger.expect("486");

    // The stranger still rings, yet Bob's call must ring too and be answered.
    const uint32_t call = rings_at_alice(bob, leg);
    ASSERT_EQ(zan_call_accept_call(call, 0), 0u);
    bob.is_answered(leg);
    EXPECT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
}

TEST_F(Endings, ALogoutEndsWhatCameThroughTheServer) {
    alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    SipPhone stranger(own_address(5));
    // The stranger's call survives the logout, so he hangs up himself and Alice logs in again.
    // Bob's turn then starts registered, and his call must end with the login.
    for (SipPhone* caller : {&stranger, &bob}) {
        SipLeg leg;
        ASSERT_EQ(zan_call_accept_call(rings_at_alice(*caller, leg), 0), 0u);
        caller->is_answered(leg);
        ASSERT_TRUE(alice.next(CALL_E_EVT_CALL_CONNECTED));
        ASSERT_EQ(zan_call_deregister("1001"), 0u);
        if (caller == &bob) {
            leg.is_hung_up_on();
            continue;
        }
        EXPECT_TRUE(stranger.hears_nothing_of("BYE", 300ms));
        leg.hangs_up();
        ASSERT_EQ(zan_call_register_for_account(0), 0u);
        ASSERT_TRUE(alice.registers());
    }
}

// There is one call at a time then.
TEST_F(Endings, WithSeveralUsersAStrangersCallGivesWay) {
    ASSERT_EQ(zan_call_set_enable_muti_used(1), 0u);
    alice.set(CALL_D_CFG_CALL_IPCALL_ENABLE, 1u);
    SipPhone stranger(own_address(5));
    SipLeg unwanted, leg;
    ASSERT_NE(rings_at_alice(stranger, unwanted), CALL_D_INVALID_ID);
    // Here Bob's call pushes out the ringing stranger instead of ringing beside him.
    EXPECT_NE(rings_at_alice(bob, leg), CALL_D_INVALID_ID);
    stranger.expect("486");
}

}  // namespace
}  // namespace zan::test
