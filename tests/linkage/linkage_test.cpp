// A PC and a desk phone on one account, each in a process of its own, and telephones that others made.
#include <gtest/gtest.h>

#include "linkage/desk.h"
#include "platform/timers/timers.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// The PC only steers: the call is dialled there, but bob must hear the tone of the phone.
TEST_F(Linkage, ThePcDialsAndThePhoneSpeaks) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(pc.does("call 1002"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_TRUE(bob_hears(phone_tone));

    // The phone's user does nothing about this event, so the call stays an ordinary one and can be
    // held, resumed and ended below.
    pc.does("meet");
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UP_JOINT_TO_CONF)) << "its client makes a conference of the call";
    EXPECT_EQ(pc.does("hold"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1002"));
    EXPECT_EQ(phone.does("resume"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("end"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, ""));
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ONHOOK));
}

// Each telephone does one part, the phone answers and the PC holds, and both must list the same
// after each.
TEST_F(Linkage, ThePhoneTakesACallAndThePcHoldsIt) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    bob_calls();
    EXPECT_TRUE(have_the_same_calls(pc, phone, "rings 1002"));
    EXPECT_EQ(phone.does("answer"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("hold"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1002"));
}

// The phone has the call, while answering, the key and the transfer are asked for at the PC. Once
// bob is passed on to carol neither of the two has a call left.
TEST_F(Linkage, ThePcPassesThePhonesCallsOn) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    const ForeignPhone carol("1003", server_, own_address(4));
    ASSERT_TRUE(carol.says("200 OK"));
    bob_calls();
    EXPECT_TRUE(have_the_same_calls(pc, phone, "rings 1002"));
    EXPECT_EQ(pc.does("answer"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("key 5"), "0");
    EXPECT_EQ(pc.does("transfer 1003"), "0");
    EXPECT_TRUE(carol.says("1002")) << "bob has called her";
    EXPECT_TRUE(have_the_same_calls(pc, phone, ""));
}

// The roles are swapped against PairedDesk: the one that dies has to be in the other process, so
// here this is the PC. The phone is therefore made after it, and pairing waits until both exist.
TEST_F(Linkage, ThePhonesCallLivesOnWhenThePcIsGone) {
    SecondUser pc(Kind::pc, server_, pc_tone);
    User phone(Kind::desk_phone, server_, phone_tone);
    pc.does("pair");
    ASSERT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(phone, pc, "talks 1002"));
    pc.dies();
    EXPECT_TRUE(bob_hears(phone_tone));
    EXPECT_EQ(phone.does("hold"), "0");
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE)) << "the phone's client knows that it is alone";
    EXPECT_EQ(phone.does("calls"), "holds 1002");
}

TEST_F(Linkage, ThePcForgetsTheCallsOfAPhoneThatHasDied) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    phone.dies();
    // The PC runs in this process, so its timers can be moved on from here.
    timers::advance(15s);
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ONHOOK));
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
    EXPECT_EQ(pc.does("calls"), "");
    // From now on it dials itself.
    ASSERT_EQ(pc.does("call 1002"), "0");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_CALL_CONNECTED));
    // The PC's own tone shows that it now speaks itself instead of steering a phone.
    EXPECT_TRUE(bob_hears(pc_tone));
}

// A call that the phone had before the pairing stays unknown to the PC, and one begun after a new
// pairing is shown at both. Unpairing takes it from the PC's list only; the phone talks on.
TEST_F(Linkage, BeginsWithAnIdlePhoneAndLeavesItsCallsAlone) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone);
    User pc(Kind::pc, server_, pc_tone);
    ASSERT_EQ(phone.does("call 1002"), "0");
    ASSERT_TRUE(phone.hears(CALL_E_EVT_CALL_CONNECTED));
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    EXPECT_EQ(phone.does("end"), "0");
    // The second pairing must find the phone idle, so the end of the call is awaited. This also
    // drops the events noted before it, so the start awaited below can't be one left from the
    // first pairing.
    EXPECT_TRUE(phone.hears(CALL_E_EVT_CALL_DESTROY));
    EXPECT_EQ(pc.does("calls"), "") << "it was busy";

    pc.does("pair");
    ASSERT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    pc.does("unpair");
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE));
    EXPECT_EQ(phone.does("calls"), "talks 1002");
    EXPECT_EQ(pc.does("calls"), "");
}

TEST_F(Linkage, TheVoiceMovesToThePcAndBack) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    // The PC is set to take no second call of a number, and the call that moves over must ring
    // there all the same.
    pc.does("once");
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));

    pc.does("move");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_CALL_INCOMING));
    EXPECT_EQ(pc.does("answer"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PC));
    // The lists are read once, without waiting: when the PC reports the switch, the call must
    // already be here and gone from the phone.
    EXPECT_EQ(pc.does("calls"), "talks 1002");
    EXPECT_EQ(phone.does("calls"), "");
    EXPECT_TRUE(bob_hears(pc_tone));

    // The same word moves the voice the other way, since the PC has it now. This time the phone
    // rings and has to answer.
    pc.does("move");
    ASSERT_TRUE(phone.hears(CALL_E_EVT_CALL_INCOMING));
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_RINGING));
    EXPECT_EQ(phone.does("answer"), "0");
    // The order counts: hears drops all that came before the event it finds, so a switch reported
    // before this event would be lost to the next line.
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CHAN)) << "closes: the PC shows nothing of the call any more";
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_SWITCH_TO_PHONE));
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_TRUE(bob_hears(phone_tone));
}

// 200 steps are the default, with a comparison after every 25. Thousands are taken when ZAN_STEPS
// asks for them.
TEST_F(Linkage, BothCallsAreTheSameAfterThousandsOfSteps) {
    PairedDesk desk(server_);
    both_do_anything(desk, 200);
}

}  // namespace
}  // namespace zan::test
