// PCs that want the same phone, start again, or are gone in the middle of what was asked; phones that are.
#include "linkage/desk.h"
#include "platform/timers/timers.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// A phone without calls goes to the PC that asked last, and the former one is told that it has
// lost it. Once the phone is busy, another PC's request doesn't take it away.
TEST_F(Linkage, ThePhoneWorksWithThePcThatAskedLast) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone), first(Kind::pc, server_, pc_tone);
    User second(Kind::pc, server_, pc_tone);
    first.does("pair");
    ASSERT_TRUE(first.hears(CALL_E_EVT_TO_UI_JOINT_START));
    second.does("pair");
    ASSERT_TRUE(second.hears(CALL_E_EVT_TO_UI_JOINT_START));
    EXPECT_TRUE(first.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE)) << "it has lost the phone";
    ASSERT_EQ(second.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(second, phone, "talks 1002"));

    first.does("pair");
    // The start is reported to this PC all the same, so the event alone doesn't tell who has the
    // phone. The empty list here and the hold that still works from the second PC do.
    EXPECT_TRUE(first.hears(CALL_E_EVT_TO_UI_JOINT_START)) << "a phone that is busy stays with its PC";
    EXPECT_EQ(first.does("calls"), "");
    EXPECT_EQ(second.does("hold"), "0");
    EXPECT_TRUE(have_the_same_calls(second, phone, "holds 1002"));
}

TEST_F(Linkage, APcThatStartsAgainGetsThePhoneWhenItIsFree) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone), pc(Kind::pc, server_, pc_tone);
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(pc.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    pc.dies();

    SecondUser again(Kind::pc, server_, pc_tone);
    again.does("pair");
    EXPECT_TRUE(again.hears(CALL_E_EVT_TO_UI_JOINT_START));
    // As the phone is still busy with the dead PC's call, the new PC is answered but doesn't see
    // the call.
    EXPECT_EQ(again.does("calls"), "") << "the phone is busy";
    EXPECT_TRUE(bob_hears(phone_tone));
    EXPECT_EQ(phone.does("end"), "0");
    // The phone is free only when the call is destroyed. Pairing before that would go as the first
    // time.
    EXPECT_TRUE(phone.hears(CALL_E_EVT_CALL_DESTROY));

    again.does("pair");
    ASSERT_TRUE(again.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(again, phone, "talks 1002")) << "nobody waits for the PC that is gone";
}

TEST_F(Linkage, ThePcKnowsThatItsPhoneHasStartedAgain) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone), pc(Kind::pc, server_, pc_tone);
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    phone.dies();
    // The PC isn't told by the dying phone; it first learns that the old one is gone, then that
    // one is there again. It has to ask for the pairing anew.
    SecondUser again(Kind::desk_phone, server_, phone_tone);
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ONLINE));
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(pc.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, again, "talks 1002"));
}

TEST_F(Linkage, TheVoiceStaysOnThePhoneWhenThePcDiesBeforeItHasIt) {
    SecondUser pc(Kind::pc, server_, pc_tone);
    User phone(Kind::desk_phone, server_, phone_tone);
    pc.does("pair");
    ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    pc.does("move");
    // The voice is on its way now: the PC rings but hasn't answered. Dying earlier or later would
    // be another case.
    ASSERT_TRUE(pc.hears(CALL_E_EVT_CALL_INCOMING));
    pc.dies();
    timers::advance(4s);  // it is asked whether it is still there
    // Timers are moved on by hand, but messages between processes need real time, hence the pause
    // between the two steps.
    std::this_thread::sleep_for(300ms);
    timers::advance(9s);
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE));
    timers::advance(4s);
    EXPECT_TRUE(phone.hears(CALL_E_EVT_CALL_BLD_TRANSFER_FAILED)) << "the call hasn't gone anywhere";
    // The move had put the call on hold, and it stays so after the failure until somebody resumes
    // it.
    EXPECT_EQ(phone.does("resume"), "0");
    // The phone stands in both places, as there is no PC left to compare it with.
    EXPECT_TRUE(have_the_same_calls(phone, phone, "talks 1002"));
}

// One step during which a telephone dies. In "Resuming" the call is held, the PC asks for "resume"
// and dies, and the phone then talks. goes_on is used only where the PC is the one that dies.
struct Moment {
    const char* name;
    const char* call;     // as it is when one of them dies
    const char* step;     // that the PC has just asked for
    const char* goes_on;  // the phone without the PC
};
void PrintTo(const Moment& moment, std::ostream* out) { *out << moment.name; }

// No phone for 1003 is started here, so the transfer leads nowhere and the call stays held at the
// phone.
constexpr Moment moments[] = {
    {"Dialling", "", "call 1002", "talks 1002"},
    {"Answering", "rings 1002", "answer", "talks 1002"},
    {"Diverting", "rings 1002", "divert 1003", ""},
    {"Holding", "talks 1002", "hold", "holds 1002"},
    {"Resuming", "holds 1002", "resume", "talks 1002"},
    {"TransferringToNobody", "talks 1002", "transfer 1003", "holds 1002"},
    {"MovingTheVoice", "talks 1002", "move", "holds 1002"},
    {"MakingAConference", "talks 1002", "meet", "talks 1002"},
    {"HangingUp", "talks 1002", "end", ""},
};

class InTheMiddle : public Linkage, public testing::WithParamInterface<Moment> {
protected:
    // A template because the tests swap the kinds: the one that is to die is a SecondUser, the one
    // that goes on a User.
    template <typename Pc, typename Phone>
    void bring_them_there(Pc& pc, Phone& phone) {
        const std::string call = GetParam().call;
        pc.does("pair");
        ASSERT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
        // The beginning of the text decides: "rings 1002" has bob call, "" needs nothing, and the
        // others begin with the phone calling 1002.
        if (call.starts_with("rings")) {
            bob_calls();
        } else if (!call.empty()) {
            ASSERT_EQ(phone.does("call 1002"), "0");
        }
        if (call.starts_with("holds")) {
            // Both must show the call as talking before it is held, or the hold could come too
            // early.
            EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
            ASSERT_EQ(phone.does("hold"), "0");
        }
        EXPECT_TRUE(have_the_same_calls(pc, phone, call));
    }
};

TEST_P(InTheMiddle, ThePhoneDiesAndThePcGoesOnAlone) {
    SecondUser phone(Kind::desk_phone, server_, phone_tone);
    User pc(Kind::pc, server_, pc_tone);
    bring_them_there(pc, phone);
    // Frozen before the step, so the PC's request is accepted here but the phone never carries it
    // out.
    phone.freezes();
    ASSERT_EQ(pc.does(GetParam().step), "0");
    phone.dies();
    timers::advance(9s);
    EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
    // Bob's unanswered call moves on to the PC, which answers it. In the other cases the call went
    // with the phone, and the PC shows that it can dial by itself.
    const bool rang = std::string(GetParam().call).starts_with("rings");
    EXPECT_EQ(pc.does("calls"), rang ? "rings 1002" : "") << "who rang there rings here now";
    EXPECT_EQ(pc.does(rang ? "answer" : "call 1002"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CALL_CONNECTED));
    EXPECT_EQ(pc.does("calls"), "talks 1002");
    EXPECT_TRUE(bob_hears(pc_tone));
}

TEST_P(InTheMiddle, ThePcDiesAndThePhoneGoesOnAlone) {
    SecondUser pc(Kind::pc, server_, pc_tone);
    User phone(Kind::desk_phone, server_, phone_tone);
    bring_them_there(pc, phone);
    ASSERT_EQ(pc.does(GetParam().step), "0");
    // Unlike the test above, the request is given time to reach the phone before the PC dies.
    std::this_thread::sleep_for(300ms);
    pc.dies();
    phone.does("calls");
    std::this_thread::sleep_for(500ms);
    timers::advance(9s);
    EXPECT_TRUE(have_the_same_calls(phone, phone, GetParam().goes_on));
    // Not checked, since after "Diverting" and "HangingUp" there is no call left to end.
    phone.does("end");
    timers::advance(9s);
    EXPECT_TRUE(phone.hears(CALL_E_EVT_TO_UI_JOINT_CLOSE)) << "it knows that it is alone";
}

INSTANTIATE_TEST_SUITE_P(Of, InTheMiddle, testing::ValuesIn(moments),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace zan::test
