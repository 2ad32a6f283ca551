// Somebody calls for help at a PC whose desk phone can be in any state: the call leaves, and only once.
#include "linkage/desk.h"
#include "support/sip_phone.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// Everybody whom the exchange doesn't know: those who send help, and somebody with a will of his own.
class Outside : public SipPhone {
public:
    using SipPhone::SipPhone;

    // The status for an INVITE that isn't for 112, such as the one that puts a call on hold: 200
    // accepts it with "recvonly", another number refuses it. It is read only while calls_for_help
    // runs.
    int answer_to_hold = 200;  // 0: none

    // Those for help that come until then, each once.
    int calls_for_help(std::chrono::milliseconds time) {
        int calls = 0;
        // The whole time is used even when a call has come, or a second one would go unnoticed.
        // Waiting in steps of 100 ms keeps the end from being missed by much when nothing arrives.
        const auto end = std::chrono::steady_clock::now() + time;
        while (std::chrono::steady_clock::now() < end) {
            const auto message = next(100ms);
            // Answers to an INVITE and other requests don't count.
            if (!message || message->method() != "INVITE" || !message->is_request()) continue;
            const bool is_for_help = message->uri().starts_with("sip:112@");
            calls += is_for_help;
            // It only rings and is never answered.
            if (is_for_help)
                reply(*message, 180, "Ringing");
            else if (answer_to_hold == 200)
                send_back(*message, answer_to(*message, 200).with_body("application/sdp", description("recvonly")));
            else if (answer_to_hold)
                reply(*message, answer_to_hold, "No");
        }
        return calls;
    }
};

// Here nobody's service runs: one more telephone can start at any time.
struct Desk {
    // In the initializers "server" is the parameter. The member of that name is declared after
    // phone and pc and doesn't exist yet when they are made.
    Desk(const std::string& server, const std::string& outside_host)
        : phone(Kind::desk_phone, server, phone_tone),
          pc(Kind::pc, server, pc_tone),
          server(server),
          outside(outside_host) {
        pc.does("pair");
        // EXPECT, because ASSERT can't be used in a constructor.
        EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_START));
    }

    // The way to answer a hold is set now but matters later, when the call for help makes the
    // phone put 0100 on hold.
    void talks(int answer_to_hold) {
        outside.answer_to_hold = answer_to_hold;
        ASSERT_EQ(phone.does("call 0100"), "0");
        outside.takes_call();
        EXPECT_TRUE(pc.hears(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    }

    SecondUser phone, pc;
    const std::string server;
    Outside outside;
    // Filled only by "ComesUp", where a second desk phone starts in place of the dead one.
    std::optional<SecondUser> successor;
};

// A state of the phone at the moment of the call for help. The name becomes part of the test's
// name; the function brings the state about and, where the PC isn't to know yet, returns without
// waiting.
struct PhoneState {
    const char* name;
    void (*bring_about)(Desk& desk);
};
// GoogleTest finds this by its name and prints the state's name rather than its bytes.
void PrintTo(const PhoneState& state, std::ostream* out) { *out << state.name; }

// The lambdas capture nothing, as they have to turn into plain function pointers. "IsDead" waits
// until the PC has noticed, "HasJustDied" doesn't, so there the PC still counts on its phone.
const PhoneState states[] = {
    {"IsIdle", [](Desk&) {}},
    {"Rings",
     [](Desk& desk) {
         desk.outside.begins_call("sip:1001@" + desk.server, desk.server);
         EXPECT_TRUE(desk.pc.hears(CALL_E_EVT_TO_UI_JOINT_RINGING));
     }},
    {"Talks", [](Desk& desk) { desk.talks(200); }},
    {"TalksToSomebodyWhoRefusesToWait", [](Desk& desk) { desk.talks(488); }},
    {"TalksToSomebodyWhoIgnoresThatHeIsToWait", [](Desk& desk) { desk.talks(0); }},
    {"IsDead",
     [](Desk& desk) {
         desk.phone.dies();
         desk.pc.does("quiet 1");  // nobody hears it
         EXPECT_TRUE(desk.pc.hears(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
     }},
    {"HasJustDied", [](Desk& desk) { desk.phone.dies(); }},
    {"HasDiedWithAnotherCallOfThePc",
     [](Desk& desk) {
         // Frozen first, so that the phone can't carry out what the PC asks. It dies with that
         // call still open, and the call for help comes on top.
         desk.phone.freezes();
         EXPECT_EQ(desk.pc.does("call 0100"), "0");
         desk.phone.dies();
     }},
    {"Sleeps", [](Desk& desk) { desk.phone.freezes(); }},
    {"ComesUp",
     [](Desk& desk) {
         desk.phone.dies();
         // Nobody waits for the new phone to be ready: the call for help is to fall into its
         // start.
         desk.successor.emplace(Kind::desk_phone, desk.server, phone_tone);
     }},
    {"IsBeingPaired",
     [](Desk& desk) {
         desk.pc.does("unpair");
         // The start of the pairing isn't awaited, so help is called in the middle of it.
         desk.pc.does("pair");
     }},
};

class CallForHelp : public testing::TestWithParam<PhoneState> {};

TEST_P(CallForHelp, LeavesWhileThePhone) {
    if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
    const std::string server = own_address(2), outside = own_address(5);
    const ForeignExchange kamailio(server, "MD5", "127.0.0.1", outside);
    Desk desk(server, outside);
    GetParam().bring_about(desk);

    EXPECT_EQ(desk.pc.does("help"), "0");
    // Exactly one: 0 means that the call was lost, 2 that both the phone and the PC placed it.
    EXPECT_EQ(desk.outside.calls_for_help(2s), 1);
    // A phone that slept may still find the PC's request waiting for it. It must not place the
    // call a second time.
    desk.phone.wakes();
    EXPECT_EQ(desk.outside.calls_for_help(2s), 0) << "one is enough";
}

// The names appear as in "Phone/CallForHelp.LeavesWhileThePhone/IsIdle", so they must be unique
// and free of spaces.
INSTANTIATE_TEST_SUITE_P(Phone, CallForHelp, testing::ValuesIn(states),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(Linkage, APhoneThatAnswersAtOnceMakesThePcsCallForHelp) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    const ForeignPhone helpers("112", server_, own_address(4));
    ASSERT_TRUE(helpers.says("200 OK"));
    ASSERT_EQ(phone.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    ASSERT_EQ(pc.does("help"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "holds 1002, talks 112"));
    // Gives the recording time to end with the new call's sound.
    std::this_thread::sleep_for(700ms);
    // The phone's tone, not the PC's: the phone has placed the call that the PC asked for.
    EXPECT_GT(tone_at_the_end(helpers.recording(), phone_tone), 500);
    // Once for each of the two calls.
    EXPECT_EQ(phone.does("end"), "0");
    EXPECT_EQ(phone.does("end"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, ""));
}

}  // namespace
}  // namespace zan::test
