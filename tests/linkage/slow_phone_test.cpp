// A PC whose desk phone is slow, or has given it up, and who changes its network meanwhile. The test plays the phone.
#include <gtest/gtest.h>

#include "platform/timers/timers.h"
#include "support/client.h"
#include "support/sip_phone.h"
#include "zan_call/calls.h"
#include "zan_call/event_records.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

// One object, server_, is both the server where the PC logs in and the desk phone: it answers the
// PC's INFO requests and sends its own, marked from=desk. So a test decides when the phone
// answers, and what.
class SlowPhone : public testing::Test {
protected:
    void SetUp() override {
        pc_.set(CALL_D_CFG_ENV_PRODUCT_TYPE, 1U);
        ASSERT_TRUE(pc_.registers_at(server_, "1001"));
        zan_call_joint_setting(0, 1, "1001");
        // Starting sends "pair" to the phone, and the PC counts as paired only after the answer
        // that is_told gives.
        zan_call_joint_start();
        is_told("pair");
        ASSERT_TRUE(pc_.next(CALL_E_EVT_TO_UI_JOINT_START));
    }

    // Takes the PC's next INFO, checks its word and answers it. "0" agrees; any other answer is a
    // refusal, as in the test where the phone has given the PC up.
    void is_told(const std::string& word, const std::string& answer = "0") {
        const SipText info = server_.expect("INFO");
        EXPECT_NE(info.body.find("message=" + word + "\r\n"), info.body.npos) << info.body;
        server_.send_back(info, server_.answer_to(info, 200).with_body("application/paired-telephone",
                                                                       "answer=" + answer + "\r\nfrom=desk\r\n"));
    }
    // The lines come without a final line break, which is added here with the sender. Waiting for
    // the 200 makes sure that the PC has taken the message before the test goes on.
    void says(const std::string& lines) {
        SipText info = server_.request("INFO", server_.binding("1001").contact);
        info.set("From", "<sip:1001@" + server_.host + ">;tag=" + random_text());
        server_.send(info.with_body("application/paired-telephone", lines + "\r\nfrom=desk\r\n"), pc_.address);
        server_.expect("200");
    }
    void talks() {
        says("message=talking\r\ncall=7\r\nnumber=1002");
        EXPECT_TRUE(pc_.next(CALL_E_EVT_TO_UI_JOINT_ESTABLISHED));
    }

    SipPhone server_{own_address(2)};
    Client pc_;
};

TEST_F(SlowPhone, GoesOnTalkingWhenThePcHasAnotherNetwork) {
    talks();
    pc_.change_network(own_address(4));
    EXPECT_TRUE(server_.hears_nothing_of("INFO", 300ms)) << "nobody has hung up";
}

// After a minute the PC asks whether the phone is still there. The SIP answer is a 200 all the
// same; it is the 1 in its body that ends the pairing.
TEST_F(SlowPhone, ThatHasGivenUpASleepingPcIsntPairedWithIt) {
    timers::advance(60s);
    is_told("alive", "1");
    EXPECT_TRUE(pc_.next(CALL_E_EVT_TO_UI_JOINT_OFFLINE));
}

TEST_F(SlowPhone, KeepsItsCallsHereWhenThePcPairsAgain) {
    talks();
    zan_call_joint_start();
    // A PC that is still paired asks "alive" instead of "pair", and the call that it knows must
    // not be destroyed on the way to the new start.
    is_told("alive");
    for (const Event& event : pc_.all_until(CALL_E_EVT_TO_UI_JOINT_START)) EXPECT_NE(event.id, CALL_E_EVT_CALL_DESTROY);
}

TEST_F(SlowPhone, ThatRingsOnCanBeAskedToAnswerAgain) {
    says("message=ringing\r\ncall=7\r\nnumber=1002");
    const auto ringing = pc_.next(CALL_E_EVT_CALL_INCOMING);
    ASSERT_TRUE(ringing);
    // The phone agrees but never says that it talks, so the call still rings here and a second try
    // must be sent to it like the first.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(zan_call_accept_call(ringing->p1, 0), 0u);
        is_told("answer");
        EXPECT_TRUE(pc_.next(CALL_E_EVT_TO_UI_JOINT_ACCEPTCALL));
    }
}

// The call reaches the PC by itself and is also reported by the phone. The report must join the
// call that is already shown, not announce a second one.
TEST_F(SlowPhone, RingsOnceWithItsPc) {
    server_.begins_call(server_.binding("1001").contact, pc_.address);
    timers::advance(3s);
    ASSERT_TRUE(pc_.next(CALL_E_EVT_CALL_INCOMING));
    says("message=ringing\r\ncall=7\r\nnumber=peer");
    const std::vector<Event> heard = pc_.all_until(CALL_E_EVT_TO_UI_JOINT_RINGING);
    ASSERT_FALSE(heard.empty());
    for (const Event& event : heard) EXPECT_NE(event.id, CALL_E_EVT_CALL_INCOMING);
    // The id is that of the last event collected, and ending this call must go to the phone as a
    // wish to hang up.
    zan_call_end_call(heard.back().as<CALL_S_JOINT_CMD_INFO>().ulCallID);
    is_told("hang-up");
}

}  // namespace
}  // namespace zan::test
