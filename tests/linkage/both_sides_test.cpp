// What one telephone does concerns the other: the end of the pairing, calls that go elsewhere, do-not-disturb, and the
// calls that each has beside.
#include "linkage/desk.h"

namespace zan::test {
namespace {

// Acts on one telephone of a paired desk and looks at what the other makes of it. Most tests bring
// about a call with 1002, wait until both show it, take one step and compare the lists of calls
// again, or the events where the two should differ. The waiting in between matters, as the
// telephones learn of each other's calls by messages. Carol is 1003, the third party for diverted,
// transferred and second calls.
class BothSides : public Linkage {
protected:
    void SetUp() override {
        // A fatal failure or a skip in the base leaves only the base's SetUp, so both have to be
        // looked at here before carol is started.
        ASSERT_NO_FATAL_FAILURE(Linkage::SetUp());
        if (IsSkipped()) return;
        carol_.emplace("1003", server_, own_address(4));
        // She has to have her 200 OK before a test sends a call to 1003.
        ASSERT_TRUE(carol_->says("200 OK"));
    }

    std::optional<ForeignPhone> carol_;
};

TEST_F(BothSides, KnowWhenThePhoneEndsThePairing) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    phone.does("unpair");
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE));
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
    EXPECT_EQ(pc.does("calls"), "");
    // Unpairing takes the call from the PC's list only. The phone goes on with it, and bob still
    // hears the phone's own tone.
    EXPECT_EQ(phone.does("calls"), "talks 1002");
    EXPECT_TRUE(bob_hears(phone_tone));
    // The next call isn't the phone's affair.
    ASSERT_EQ(pc.does("call 1003"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_EQ(phone.does("calls"), "talks 1002");
}

TEST_F(BothSides, SeeACallGoElsewhereWhenThePcDivertsIt) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    bob_calls();
    EXPECT_TRUE(have_the_same_calls(pc, phone, "rings 1002"));
    EXPECT_EQ(pc.does("divert 1003"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_DIVERT));
    EXPECT_TRUE(have_the_same_calls(pc, phone, ""));
    EXPECT_TRUE(carol_->says("1002")) << "bob reaches her";
}

TEST_F(BothSides, KnowWhoTakesThePlaceOfTheFarEnd) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    // Bob hands his end over to carol. For the desk it remains one call, whose number changes from
    // 1002 to 1003.
    bob_->is_told("transfer", "sip:1003@" + server_);
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1003"));
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_REPLACECALL));
    EXPECT_EQ(pc.does("successor"), "1003");
}

TEST_F(BothSides, AreQuietWhenOneIs) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    // The lamp is read at the telephone that wasn't touched: on after the PC's "quiet 1", off
    // again at the PC after the phone's "quiet 2".
    pc.does("quiet 1");
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_SYNCIPTSERVICE));
    EXPECT_EQ(phone.does("lamp"), "on");
    phone.does("quiet 2");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_SYNCIPTSERVICE));
    EXPECT_EQ(pc.does("lamp"), "off");
}

TEST_F(BothSides, HaveBothCallsWhenThePcDialsASecondOne) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    ASSERT_EQ(pc.does("call 1003"), "0");
    // Dialling again puts the first call on hold by itself. Resuming below swaps the two: 1002
    // talks and 1003 is held, so one of them talks at a time.
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1002, talks 1003"));
    EXPECT_NE(pc.does("mix"), "0") << "the phone has their sound";
    EXPECT_EQ(pc.does("resume"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1003, talks 1002"));
}

TEST_F(BothSides, ShareTheSecondLineOfThePhone) {
    // Not a PairedDesk, since the phone needs the extra argument 1 for its second line. The PC
    // isn't told about the line.
    SecondUser phone(Kind::desk_phone, server_, phone_tone, 1);
    User pc(Kind::pc, server_, pc_tone);
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(pc.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_TRUE(bob_hears(phone_tone));
    phone.does("unpair");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE));
}

TEST_F(BothSides, KnowWhoTalksNow) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    // Nobody calls 1009: the phone is only given another name for who is speaking, and the PC has
    // to show it for the same call.
    phone.does("learns 1009");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1009"));
}

TEST_F(BothSides, TalkOnWhenTheFarEndHasNoPictures) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("show"), "0");
    // The result has to be in before the hold below, which checks that a refused change to video
    // doesn't block the next step.
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("hold"), "0") << "nothing is waited for any more";
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1002"));
}

// The call is made before the pairing and so belongs to the PC alone. From then on the lists
// differ, "talks 1003" at the phone and "talks 1002, talks 1003" at the PC, which is why they are
// read one by one and not with have_the_same_calls.
TEST_F(BothSides, KeepTheCallThatThePcHadBefore) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone);
    User pc(Kind::pc, server_, pc_tone);
    ASSERT_EQ(pc.does("call 1002"), "0");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_CALL_CONNECTED));
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(phone.does("call 1003"), "0");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    EXPECT_EQ(phone.does("calls"), "talks 1003");
    EXPECT_EQ(pc.does("calls"), "talks 1002, talks 1003");
    // Pairing doesn't move the sound of a call that was there before: bob still hears the PC.
    EXPECT_TRUE(bob_hears(pc_tone));
    EXPECT_EQ(phone.does("end"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ONHOOK));
    // The phone's call must be gone by now, so that "end" can only mean 1002.
    EXPECT_EQ(pc.does("end"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CALL_DESTROY));
    EXPECT_EQ(pc.does("calls"), "");
}

}  // namespace
}  // namespace zan::test
